import { inject } from '@angular/core';
import { getPvn4Boxes } from '../../../areas/boxes/box-list-commands';
import type { Box } from '../../../areas/boxes/box-records';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { Config } from '../../../core/app/config';
import { reportSave } from '../../../core/editing/save-report';
import { catchUp } from '../../../core/store/changes';
import { injectAsk } from '../../../core/transport/ask';
import { injectBoxName } from '../rows/box-name';

/**
 * Boxes are saved whole, so what others have saved must be in them, also during an interruption. Gives
 * whether all of it is known; otherwise its user hears that nothing is saved.
 */
export function injectHearOthers() {
  const ask = injectAsk();
  const config = inject(Config);
  const boxes = inject(BoxesListService);
  const nameOf = injectBoxName();

  return async (box: Box): Promise<boolean> => {
    if (boxes.areOld(box.velmora)) {
      const answer = await ask(getPvn4Boxes(box.velmora), { tellSilence: false });
      const part = { name: nameOf(box), answer: { ...answer, isMissing: true } };
      if (!reportSave(config, [part])) return false;
    }
    catchUp();
    return true;
  };
}
