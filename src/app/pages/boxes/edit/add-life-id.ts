import { inject } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/window/dialogs';
import { LifeIdService } from '../../../core/format/life-id-service';
import { activeTags } from './edit-box';

/** Lets the user choose an ear tag for a box: a free one, or a new one. */
export function injectAddLifeIdToBox() {
  const config = inject(Config);
  const lifeIds = inject(LifeIdService);

  return (box: Box): Promise<string | undefined> => {
    const life_id_array = lifeIds.getAssignableLifeIdsObject().map(({ LifeId }) => LifeId);
    const own = new Set(activeTags(box).map(({ life_id }) => life_id));
    return answerOf(config, {
      type: 'app-lom-dialog',
      life_id_array,
      selectable_life_ids: life_id_array.filter(
        (lifeId) => !own.has(lifeId) && !lifeIds.getLifeIdUsage(lifeId, 'BOXES')?.length,
      ),
      selection_type: 'BOXES',
      selection_taxi_id: box.taxi_id,
      selection_box_number: box.box_number,
      save_button_type: 'OK',
    });
  };
}
