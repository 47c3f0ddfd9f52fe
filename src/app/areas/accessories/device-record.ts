/** How a paired Bluetooth device is kept on the phone. */
import type { BluetoothServiceInfo } from '../../platform/platform';
import { isSet, listOf, numberOf, recordOf, textOf } from '../../core/values';
import { accessorTypes, type AccessorType, type BleAccessor } from './ble-accessors';
import type { StoredLogEntry } from './ble-log';
import { valueTypes } from './ble-values';
import type { BleData } from './find-position';

export interface BleDeviceRecord {
  name: string;
  deviceId: string;
  uuids: readonly string[];
  paired: boolean;
  rssi: number;
  /** The latest bytes of each characteristic, by service: what was measured before is no new reading. */
  results: Record<string, Record<string, readonly number[]>>;
  services: readonly BluetoothServiceInfo[];
  /** When it was stored. */
  _connected: boolean;
  logs: readonly StoredLogEntry[];
  accessor: Partial<Record<AccessorType, BleAccessor>>;
}

/** What a device needs to be known again. All else it tells when it is connected. */
export interface KnownDevice extends Pick<BleDeviceRecord, 'deviceId' | 'name' | 'uuids' | 'rssi'> {
  paired: boolean;
  logs: readonly unknown[];
  accessors: readonly BleAccessor[];
  results: readonly Required<BleData>[];
}

/** Nothing when the text is no record of a device. */
export function readDeviceRecord(text: unknown): KnownDevice | undefined {
  const stored = recordOf(parse(text));
  const deviceId = textOf(stored['deviceId']);
  if (!deviceId) return undefined;
  const accessors = recordOf(stored['accessor']);
  return {
    deviceId,
    name: textOf(stored['name']) ?? '',
    uuids: listOf(stored['uuids']).flatMap((uuid) => textOf(uuid) ?? []),
    paired: isSet(stored['paired']),
    rssi: numberOf(stored['rssi']) ?? 0,
    logs: listOf(stored['logs']),
    accessors: accessorTypes.flatMap((type) => readAccessor(type, accessors[type]) ?? []),
    results: Object.entries(recordOf(stored['results'])).flatMap(([service, characteristics]) =>
      Object.entries(recordOf(characteristics)).flatMap(([characteristic, value]) => {
        const bytes = listOf(value).flatMap((byte) => numberOf(byte) ?? []);
        const data = new DataView(Uint8Array.from(bytes).buffer);
        return bytes.length > 0 ? { service, characteristic, data } : [];
      }),
    ),
  };
}

function parse(text: unknown): unknown {
  try {
    return JSON.parse(String(text));
  } catch {
    return undefined;
  }
}

function readAccessor(accessorType: AccessorType, value: unknown): BleAccessor | undefined {
  const stored = recordOf(value);
  const [service, characteristics] = [textOf(stored['service']), textOf(stored['characteristics'])];
  const type = valueTypes.find((type) => type === stored['type']);
  if (!service || !characteristics || !type) return undefined;
  return {
    ...stored,
    accessorType,
    service,
    characteristics,
    byte: numberOf(stored['byte']) ?? 0,
    littleEndian: isSet(stored['littleEndian']),
    factor: numberOf(stored['factor']) || 1,
    type,
  };
}
