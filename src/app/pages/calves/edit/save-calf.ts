import { inject } from '@angular/core';
import { setCalfLom, setCalfStatus } from '../../../areas/calves/calf-commands';
import { injectTagInBoxes } from '../../../areas/ear-tags/tag-in-boxes';
import { Config } from '../../../core/app/config';
import { reportSave, type SavedPart } from '../../../core/editing/save-report';
import { Converters } from '../../../core/format/converters';
import { injectAsk } from '../../../core/transport/ask';
import { CalfListService } from '../columns/calf-list-service';
import { sendCalfValues, type CalfDraft } from './calf-draft';
import type { EditCalf } from './edit-calf';

/**
 * Sends all that can be entered for one calf, each part whatever came of the one before. A dialog
 * tells what its feeder has not taken, and that stays in the draft.
 */
export function injectSaveCalf() {
  const ask = injectAsk();
  const columns = inject(CalfListService);
  const config = inject(Config);
  const converters = inject(Converters);
  const inBoxes = injectTagInBoxes();

  const whyNot = ({ CALF_iso, feeder = '', CALF_number = 0 }: EditCalf) =>
    columns.calfNumberExistsTwice(CALF_iso, feeder, CALF_number)
      ? converters.getExtLabel('number_allready_used', CALF_number)
      : undefined;

  return async (draft: CalfDraft): Promise<boolean> => {
    const calf = await draft.toSave();
    if (!calf) return false;
    const { CALF_number, CALF_birth, born, CALF_grp } = calf;
    const entries = draft.entries();
    const chosen = entries.CALF_lom;
    let hasNewTag = false;
    const parts = await ask.together(
      async (ask, isGivenUp) => {
        const parts: SavedPart[] = [];
        const taken = await sendCalfValues(draft, calf, ask);
        parts.push({ name: converters.getLabel('calf_values'), answer: taken, why: whyNot(calf) });
        if (taken.state === 'done') draft.saved({ CALF_number, CALF_birth, born, CALF_grp });

        // Without an entry it is the one that the calf has by now: others may have given it meanwhile.
        const present = draft.value();
        const { CALF_lom } = present?.CALF_iso === calf.CALF_iso ? present : calf;
        // Without a tag the calf loses its own, which may be one that the app cannot read.
        if (CALF_lom || 'CALF_lom' in entries) {
          const tagged = await ask(setCalfLom(calf, CALF_lom));
          parts.push({ name: converters.getLabel('eartag'), answer: tagged });
          if (tagged.state === 'done') draft.saved({ CALF_lom });
          hasNewTag = tagged.state === 'done' && CALF_lom === chosen;
        }

        if (!calf.activate_has_right) return parts;
        const isSent = !isGivenUp();
        const granted = await ask(setCalfStatus(calf));
        parts.push({ name: converters.getLabel('NAV_HELP_credit'), answer: granted });
        // Sent again by the next save, it would be a second portion. Without an answer the feeder may
        // have given it.
        const isPerhapsGiven = isSent && !/refused|offline/.test(granted.state);
        if (isPerhapsGiven) draft.change({ activate_has_right: undefined });
        return parts;
      },
      { tellSilence: false },
    );
    const isSaved = reportSave(config, parts);
    if (chosen && hasNewTag) void inBoxes.offerToTakeOut(chosen);
    return isSaved;
  };
}
