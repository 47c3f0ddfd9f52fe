import { inject } from '@angular/core';
import { setCalfLom, setCalfStatus, setCalfValues } from '../../../areas/calves/calf-commands';
import { Config } from '../../../core/app/config';
import { reportSave, type SavedPart } from '../../../core/app/save-report';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';
import { injectAsk } from '../../../core/transport/ask';
import { CalfListService } from '../columns/calf-list-service';
import { withNews, type EditCalf } from './edit-calf';

/**
 * Sends all that was entered for one calf, each part whatever came of the one before. When the feeder
 * has not taken everything, `keep` holds on to the entries before a dialog tells which it has not.
 */
export function injectSaveCalf() {
  const ask = injectAsk();
  const columns = inject(CalfListService);
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);

  const whyNot = ({ CALF_iso, feeder = '', CALF_number = 0 }: EditCalf) =>
    columns.calfNumberExistsTwice(CALF_iso, feeder, CALF_number)
      ? converters.getExtLabel('number_allready_used', CALF_number)
      : undefined;

  return async (edited: EditCalf, original: EditCalf, keep?: () => void): Promise<boolean> => {
    const record = dataHandler.getCalvesListIso()[edited.CALF_iso];
    const calf = withNews(edited, original, record);
    const { CALF_number, CALF_age, CALF_grp, CALF_lom } = calf;
    const parts = await ask.together(
      async (ask) => {
        const parts: SavedPart[] = [
          {
            name: converters.getLabel('calf_values'),
            answer: await ask(setCalfValues(calf, { CALF_number, CALF_age, CALF_grp })),
            why: whyNot(calf),
          },
          {
            name: converters.getLabel('eartag'),
            answer: await ask(setCalfLom(calf, CALF_lom)),
          },
        ];
        if (!calf.activate_has_right) return parts;
        const answer = await ask(setCalfStatus(calf));
        return [...parts, { name: converters.getLabel('NAV_HELP_credit'), answer }];
      },
      { tellSilence: false },
    );
    if (parts.some(({ answer }) => answer.state !== 'done')) keep?.();
    return reportSave(config, parts);
  };
}
