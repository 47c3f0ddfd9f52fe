/** Boxes keep the ear tag of a calf that has left them, until somebody takes it out. */
import { inject } from '@angular/core';
import { Config } from '../../core/app/config';
import { reportSave, type SavedPart } from '../../core/editing/save-report';
import type { AssignableLifeId } from '../../core/format/assignable-life-ids';
import { Converters } from '../../core/format/converters';
import { LifeIdService } from '../../core/format/life-id-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { injectAsk } from '../../core/transport/ask';
import { answerOf } from '../../core/window/dialogs';
import { deletePvn4LifeId } from '../boxes/box-commands';
import { injectHolderName } from './holders';

type BearingBoxes = Pick<AssignableLifeId, 'LifeId'> & Required<Pick<AssignableLifeId, 'boxes'>>;

export function injectTagInBoxes() {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const holderName = injectHolderName();
  const lifeIds = inject(LifeIdService);
  const permissions = inject(PermissionsService);

  async function takeOut({ LifeId: life_id, boxes }: BearingBoxes): Promise<void> {
    const parts = await ask.together(
      (ask) =>
        Promise.all(
          boxes.map(async (box): Promise<SavedPart> => {
            const { box_id, taxi_id, velmora } = box;
            return {
              name: `${converters.getLabel('box')} ${holderName(life_id, box)}`,
              answer: await ask(deletePvn4LifeId({ taxi_id, box_id, life_id }, velmora)),
            };
          }),
        ),
      { tellSilence: false },
    );
    reportSave(config, parts);
  }

  /** For an ear tag that a calf has just got. Nobody is asked about what he may not do. */
  async function offerToTakeOut(LifeId: string): Promise<void> {
    const boxes = lifeIds.getLifeIdUsage(LifeId, 'BOXES') ?? [];
    const mayTakeOut = permissions.getUserAccess('manage', 'life_ids', 'manage_life_ids');
    if (boxes.length === 0 || !mayTakeOut) return;
    const names = boxes.map((box) => holderName(LifeId, box)).join(', ');
    const isUnwanted = await answerOf(config, {
      type: 'text_dialog',
      header: 'caution',
      content_no_label: converters.getExtLabel(
        'eartag_still_in_box',
        lifeIds.displayLifeId(LifeId).replace(' ', '\u00a0'),
        names,
      ),
      ok_button: 'remove_from_box',
      cancel_button: 'leave_in_box',
    });
    if (isUnwanted) await takeOut({ LifeId, boxes });
  }

  return { takeOut, offerToTakeOut };
}
