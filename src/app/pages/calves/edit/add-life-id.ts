import { inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { answerOf } from '../../../core/window/dialogs';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import type { EditCalf } from './edit-calf';

/** Lets the user choose an ear tag for a calf: a free one, or a new one. */
export function injectAddLifeIdToCalf() {
  const config = inject(Config);
  const dataHandler = inject(DataHandler);
  const lifeIds = inject(LifeIdService);

  return ({ CALF_iso, CALF_lom }: EditCalf): Promise<string | undefined> => {
    const life_id_array = lifeIds.getAssignableLifeIdsObject().map(({ LifeId }) => LifeId);
    return answerOf(config, {
      type: 'app-lom-dialog',
      life_id_array,
      selectable_life_ids: life_id_array.filter(
        (lifeId) => lifeId !== CALF_lom && !lifeIds.getLifeIdUsage(lifeId, 'CALVES')?.length,
      ),
      selection_type: 'CALVES',
      selection_calf_iso: CALF_iso,
      // The ear tag stands under the number that the calf has, not under the one just entered.
      selection_calf_number: dataHandler.getCalvesListIso()[CALF_iso]?.CALF_number,
      save_button_type: 'OK',
    });
  };
}
