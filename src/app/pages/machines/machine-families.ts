/** What the list of machines shows of each family, and how one of its machines is removed. */
import type { Removal } from '../../areas/machines/machine-commands';
import type { LabelKey } from '../../core/format/label-keys';
import type { Device, Feeder } from '../../core/store/device-records';
import type { DevicesService } from '../../core/store/devices-service';
import { isSet, recordOf } from '../../core/values';
import { machinePictures, type Picture } from '../../widgets/machines/machine-pictures';

/** One of the columns around the state, which stands in the same place in every family. */
type Place = 'first' | 'second' | 'third' | 'fourth';

export interface Fact {
  readonly place: Place;
  readonly label: LabelKey;
  readonly text: string;
  readonly icon?: Picture;
  /** Written in the colour of the state. */
  readonly isColoured?: boolean;
}

export interface MachineRow {
  readonly id: string;
  /** Whose name it bears: a feeder has that of its controller. */
  readonly device: Device;
  readonly name: string;
  readonly facts: readonly Fact[];
  readonly isOnline: boolean;
  readonly removal: Removal;
  /** A milk taxi or a hub: on the farm network its server renames it while it is silent. */
  readonly isPaired: boolean;
}

export interface MachineFamily {
  readonly label: LabelKey;
  readonly icon: Picture;
  readonly rows: readonly MachineRow[];
}

interface Reader {
  readonly devices: DevicesService;
  readonly isDeveloper: boolean;
  readonly writeTime: (seconds: number) => string;
}

const { feeder: feederIcon, taxi, scale, hub, server } = machinePictures;

const fact = (place: Place, label: LabelKey, text: unknown, icon?: Picture): Fact => ({
  place,
  label,
  text: isSet(text) ? String(text) : '-',
  icon,
});

function rowOf(device: Device, removal: Removal, facts: readonly Fact[]): MachineRow {
  const { device_mac, device_name, last_state, type, velmora } = device;
  return {
    id: device_mac,
    device,
    name: device_name || '-',
    facts,
    isOnline: last_state === 'ONLINE',
    removal: { type, velmora, ...removal },
    isPaired: type === 'PVN4' || type === 'LM',
  };
}

const pairedRow = (device: Device, removal: Removal, label: LabelKey) =>
  rowOf(device, removal, [
    fact('first', label, device.device_mac, taxi),
    fact('second', 'version', device.version),
  ]);

const feederRow = (device: Device, feeder: Feeder, removal: Removal, more: readonly Fact[]) => ({
  ...rowOf(device, removal, [fact('first', 'KRV_number', feeder.KRV_number, feederIcon), ...more]),
  id: feeder.feeder_mac,
  isOnline: feeder.last_state === 'ONLINE',
});

/** Those that the farm has, in the order of the page. */
export function familiesOf({ devices, isDeveloper, writeTime }: Reader): MachineFamily[] {
  const family = (
    label: LabelKey,
    icon: Picture,
    machines: readonly Device[],
    rowsOf: (device: Device) => MachineRow | MachineRow[],
  ): MachineFamily[] =>
    machines.length > 0 ? [{ label, icon, rows: machines.flatMap(rowsOf) }] : [];
  const address = (label: LabelKey, ...macs: string[]): Fact[] =>
    isDeveloper ? [{ ...fact('third', label, macs.join(' / ')), isColoured: true }] : [];

  return [
    ...family('lumora', hub, isDeveloper ? devices.getLumoraDevices() : [], (device) =>
      pairedRow(device, { lumora_id: device.device_mac }, 'lumora'),
    ),
    ...family('Pelvano', taxi, devices.getPvn4Devices(), (device) =>
      pairedRow(device, { pvn4_taxi_id: device.device_mac }, 'Pelvano'),
    ),
    ...family('dv_', feederIcon, devices.getDvxDevices(), (device) =>
      Object.values(device.feeder ?? {}).map((feeder) => {
        const [api_mac, feeder_mac] = [device.device_mac, feeder.feeder_mac];
        const facts = address('ur_feeder', api_mac, feeder_mac);
        return feederRow(device, feeder, { feeder_mac, api_mac }, facts);
      }),
    ),
    ...family('vorda_', feederIcon, devices.getVordaDevices(), (device) =>
      (device.feeder_as_array ?? []).map((feeder) => {
        const { device_mac: vorda_api, vorda_last_online_timestamp: time } = device;
        const vorda_feeder = feeder.feeder_mac;
        return feederRow(device, feeder, { vorda_feeder, vorda_api }, [
          ...address('ur_feeder', vorda_api, vorda_feeder),
          fact('fourth', 'last_seen', time && writeTime(time)),
        ]);
      }),
    ),
    ...family('scalora', scale, devices.getScaloraDevices(), (device) => {
      const serial = recordOf(device.settings?.['v_SN'])['value'];
      const text = [serial, device.device_mac].filter(isSet).join(' / ');
      return rowOf(device, { pj: device.device_mac }, [fact('first', 'mac', text, scale)]);
    }),
    ...family('Velmora', server, devices.getVelmoraDevices(), (device) =>
      rowOf(device, { velmora: device.device_mac }, address('mac', device.device_mac)),
    ),
  ];
}
