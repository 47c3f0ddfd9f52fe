import { inject } from '@angular/core';
import { faIgloo, type IconDefinition } from '@fortawesome/free-solid-svg-icons';
import { setCalfLom } from '../../areas/calves/calf-commands';
import { findBearer, injectHolderName, type CalfHolder } from '../../areas/ear-tags/holders';
import { injectTagInBoxes } from '../../areas/ear-tags/tag-in-boxes';
import type { IconName } from '../../controls/icon/icons';
import { Config } from '../../core/app/config';
import { reportSave, type SavedPart } from '../../core/editing/save-report';
import { registerLifeId } from '../../core/format/assignable-life-ids';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import { DataHandler } from '../../core/store/data-handler';
import { DevicesService } from '../../core/store/devices-service';
import { injectAsk } from '../../core/transport/ask';
import { answerOf } from '../../core/window/dialogs';
import type { Machines } from './ear-tag-columns';
import type { EarTagRow } from './ear-tag-row';

export interface EarTagAction {
  label: LabelKey;
  icon: IconName | IconDefinition;
  /** Stands at the icon. */
  sign?: 'plus' | 'minus';
  disabled?: boolean;
  run: () => unknown;
}

/** What can be done with an ear tag, in the order of its buttons. */
export function injectEarTagActions() {
  const ask = injectAsk();
  const holderName = injectHolderName();
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const devices = inject(DevicesService);
  const inBoxes = injectTagInBoxes();

  async function giveToCalf(row: EarTagRow): Promise<void> {
    const isGiven = await answerOf(config, { type: 'life_id_to_calf_modal', life_id_object: row });
    if (isGiven) await inBoxes.offerToTakeOut(row.LifeId);
  }

  const putIntoBox = (life_id: EarTagRow) =>
    config.openModal({ type: 'life_id_to_box_modal', life_id });

  async function removeFromCalf({ LifeId, calves }: EarTagRow): Promise<void> {
    const parts = await ask.together(
      async (ask) => {
        const parts: SavedPart[] = [];
        for (const holder of calves) {
          const calf = findBearer(dataHandler.getCalvesListIso(), LifeId, holder);
          parts.push({
            name: `${converters.getLabel('calf')} ${holderName(LifeId, holder)}`,
            // Its feeder has not told of this calf, so it cannot be named there.
            answer: calf ? await ask(setCalfLom(calf)) : { state: 'offline' },
          });
        }
        return parts;
      },
      { tellSilence: false },
    );
    reportSave(config, parts);
  }

  const deleteLifeId = ({ LifeId }: EarTagRow) =>
    ask(registerLifeId({ LifeId, AvailableForAssignment: false }), { tellRefusal: 'error_saving' });

  /** Calves of Vorda feeders are changed there only. */
  const isOnVorda = ({ api }: CalfHolder) =>
    devices.getVordaDevices().some(({ device_mac }) => device_mac === api);

  return (row: EarTagRow, { has_dvx, has_pvn }: Machines): EarTagAction[] => {
    const isDemo = config.is_demo_version();
    const onCalf = has_dvx && row.calves.length > 0;
    const isFixed = onCalf && row.calves.every(isOnVorda);
    const inBox = has_pvn && row.boxes.length > 0;
    const calfAction: EarTagAction = onCalf
      ? { label: 'remove_from_calf', icon: 'cow', sign: 'minus', run: () => removeFromCalf(row) }
      : {
          label: 'earmark_to_calf',
          icon: 'cow',
          sign: 'plus',
          run: () => giveToCalf(row),
        };
    const boxAction: EarTagAction = inBox
      ? { label: 'remove_from_box', icon: faIgloo, sign: 'minus', run: () => inBoxes.takeOut(row) }
      : { label: 'earmark_to_box', icon: faIgloo, sign: 'plus', run: () => putIntoBox(row) };
    const deletion: EarTagAction = {
      label: 'delete',
      icon: 'trash',
      disabled: isDemo,
      run: () => deleteLifeId(row),
    };
    return [
      ...(has_dvx && !isDemo && !isFixed ? [calfAction] : []),
      ...(has_pvn && !isDemo ? [boxAction] : []),
      ...(onCalf || inBox ? [] : [deletion]),
    ];
  };
}
