import { inject } from '@angular/core';
import { setCalfLom } from '../../../areas/calves/calf-commands';
import { calvesOfNumber } from '../../../areas/ear-tags/holders';
import { setPvn4LifeId } from '../../../areas/boxes/box-commands';
import { registerLifeId } from '../../../core/format/assignable-life-ids';
import { Converters } from '../../../core/format/converters';
import type { LabelKey } from '../../../core/format/label-keys';
import { LifeIdService } from '../../../core/format/life-id-service';
import { addresseeOf } from '../../../core/store/addressee';
import { DataHandler } from '../../../core/store/data-handler';
import { machineName } from '../../../core/store/device-names';
import { takesChanges } from '../../../core/store/device-versions';
import { DevicesService } from '../../../core/store/devices-service';
import { injectAsk, type Answer, type Command } from '../../../core/transport/ask';
import { missingServers } from '../../../core/transport/missing-server';
import type { CommandMessage } from '../../../core/transport/protocol';
import { WsHandler } from '../../../core/transport/ws-handler';
import { reasonOf } from '../../../shell/dialogs/save-outcomes';
import type { ImportTarget, LifeIdImportRow } from './csv-rows';

/** What came of a line. */
export interface ImportOutcome {
  /** "offline" also when the farm has nobody who could get the ear tag. */
  state: Answer['state'];
  /** The ear tag itself is, whatever came of the calf or box that was to have it. */
  isRegistered?: boolean;
  why?: string;
}

/**
 * Registers the ear tags of all rows with the farm, one after another, and gives them to the boxes or
 * calves that the rows name. Whoever stops it keeps what was sent, and sees what was not.
 */
export function injectImportRows() {
  const ask = injectAsk();
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const devices = inject(DevicesService);
  const lifeIds = inject(LifeIdService);
  const wsHandler = inject(WsHandler);

  /** Who does not answer: a server on the way, or the one that the command is for. */
  function silenceOf(message: CommandMessage): string {
    const server = wsHandler.getSilentServer();
    if (server) return converters.getLabel(missingServers[server].what);
    const machine = addresseeOf(message, devices);
    const name = machine
      ? machineName(machine, (key) => converters.getLabel(key))
      : converters.getLabel('farm_server');
    return converters.getExtLabel('not_answered', name);
  }

  async function send(command: Command): Promise<ImportOutcome> {
    const answer = await ask(command, { loading: '' });
    const { state } = answer;
    const isSilent = state === 'timeout' || state === 'offline';
    return { state, why: isSilent ? silenceOf(command.message) : reasonOf({ answer }, converters) };
  }

  /** `to`: the calf or box. */
  async function give(command: Command, to: string): Promise<ImportOutcome> {
    const { state, why = '' } = await send(command);
    if (state === 'done') return { state };
    const word = state === 'timeout' ? 'csv_perhaps_not_given' : 'csv_not_given';
    return { state, why: `${converters.getExtLabel(word, to)} ${why}` };
  }

  const impossible = (why: LabelKey, ...values: (number | string)[]): ImportOutcome => ({
    state: 'offline',
    why: converters.getExtLabel(why, ...values),
  });

  /** `given`: the ear tags of earlier rows by their calves, which the farm may not have told yet. */
  async function giveToCalf(
    life_id: string,
    number: number,
    { device_mac }: ImportTarget,
    given: Map<string | undefined, string>,
  ): Promise<ImportOutcome> {
    const [calf, other] = calvesOfNumber(dataHandler.getCalvesListIso(), device_mac, number);
    if (!calf) return impossible('csv_no_calf', number);
    if (other) return impossible('csv_several_calves', number);
    const worn = calf.CALF_lom ?? given.get(calf.CALF_iso);
    if (worn) return impossible('csv_calf_has_tag', number, lifeIds.displayLifeId(worn));
    if (!takesChanges(devices.getFeeder(calf.feeder))) return impossible('version_error');
    const name = `${converters.getLabel('calf')} ${number}`;
    const outcome = await give(setCalfLom(calf, life_id), name);
    // A feeder that does not answer may have given it all the same.
    if (outcome.state !== 'refused') given.set(calf.CALF_iso, life_id);
    return outcome;
  }

  const putIntoBox = (
    life_id: string,
    box_number: string,
    { device_mac, velmora }: ImportTarget,
  ): Promise<ImportOutcome> =>
    give(
      setPvn4LifeId({ taxi_id: device_mac, box_number, life_id }, velmora),
      `${converters.getLabel('box')} ${box_number}`,
    );

  /** Nothing when the row names no box or calf of the chosen device. */
  async function importRow(
    { life_id = '', box_number_or_calf }: LifeIdImportRow,
    target: ImportTarget | undefined,
    given: Map<string | undefined, string>,
  ): Promise<ImportOutcome | undefined> {
    const registration = registerLifeId({ LifeId: life_id, AvailableForAssignment: true });
    const registered = await send(registration);
    if (registered.state !== 'done' || !target) return registered;
    if (!box_number_or_calf) return undefined;
    const outcome =
      target.type === 'API'
        ? await giveToCalf(life_id, Number(box_number_or_calf), target, given)
        : await putIntoBox(life_id, box_number_or_calf, target);
    return { ...outcome, isRegistered: true };
  }

  return async (
    rows: readonly LifeIdImportRow[],
    target: ImportTarget | undefined,
    isStopped: () => boolean,
    note: (row: LifeIdImportRow, outcome: ImportOutcome | undefined) => void,
  ): Promise<void> => {
    const given = new Map<string | undefined, string>();
    for (const row of rows) {
      note(row, isStopped() ? { state: 'aborted' } : await importRow(row, target, given));
    }
  };
}
