/** One line of the file on its way to the farm. */
import { setCalfLom } from '../../../areas/calves/calf-commands';
import { findCalfByApiAndCalfNumber } from '../../../areas/calves/find-calf';
import { setPvn4LifeId } from '../../../areas/taxis/box-commands';
import { registerLifeId } from '../../../core/format/assignable-life-ids';
import type { DataHandler } from '../../../core/store/data-handler';
import type { Device } from '../../../core/store/device-records';
import { takesChanges } from '../../../core/store/device-versions';
import type { DevicesService } from '../../../core/store/devices-service';
import type { AskOne } from '../../../core/transport/ask';
import type { LifeIdImportRow } from './csv-rows';

/** A row whose ear tag was registered, but which names no box or calf of the chosen device, has no state. */
export type ImportState = 'SUCCESS' | 'FAILED' | 'ABORTED' | undefined;

interface Farm {
  dataHandler: DataHandler;
  devices: DevicesService;
  /** Calves that got an ear tag from an earlier row, which the farm may not have told yet. */
  served: Set<string | undefined>;
}

export async function importRow(
  { life_id = '', box_number_or_calf }: LifeIdImportRow,
  target: Device | undefined,
  ask: AskOne,
  farm: Farm,
): Promise<ImportState> {
  const stateOf = ({ state }: { state: string }) =>
    state === 'done' ? 'SUCCESS' : state === 'aborted' ? 'ABORTED' : 'FAILED';

  const registered = stateOf(
    await ask(registerLifeId({ LifeId: life_id, AvailableForAssignment: true })),
  );
  if (registered !== 'SUCCESS' || !target) return registered;
  if (!box_number_or_calf) return undefined;

  const { device_mac, velmora } = target;
  if (target.type === 'PVN4') {
    const data = { taxi_id: device_mac, box_number: box_number_or_calf, life_id };
    return stateOf(await ask(setPvn4LifeId(data, velmora)));
  }
  const { dataHandler, devices, served } = farm;
  const calf = findCalfByApiAndCalfNumber(dataHandler, device_mac, Number(box_number_or_calf));
  const isFree = calf && !calf.CALF_lom && !served.has(calf.CALF_iso);
  if (!isFree || !takesChanges(devices.getFeeder(calf.feeder))) return 'FAILED';
  // A feeder that does not answer may have given it all the same.
  served.add(calf.CALF_iso);
  return stateOf(await ask(setCalfLom(calf, life_id)));
}
