/** Where a Bluetooth accessory puts its reading, for those that the app knows. */

/** What is read; also its label key. */
export const accessorTypes = ['ble_temperature'] as const;
export type AccessorType = (typeof accessorTypes)[number];

/** How a value is written: text, floating point, or whole number with its bits. */
export type BleValueType = 'str' | 'f32' | 'f64' | 'i8' | 'i16' | 'i32' | 'ui8' | 'ui16' | 'ui32';

/** Kept with the device once it is paired. */
export interface BleAccessor {
  accessorType: AccessorType;
  service: string;
  /** The one whose data hold the value. */
  characteristics: string;
  /** Where the value begins in the data. */
  byte: number;
  littleEndian: boolean;
  /** The value is divided by it. */
  factor: number;
  type: BleValueType;
  /** What it was when it was found; of a preset the name. */
  value?: string;
  key?: string;
  /** Of a preset: its name in the list. */
  device?: string;
}

/** A device that the app knows, or the way to teach it another one. */
export type BlePreset =
  | (BleAccessor & { device: string; _CUSTOM_DEVICE?: never })
  | { device: string; _CUSTOM_DEVICE: true };

export const thermometerMeasurement = '00002a1c-0000-1000-8000-00805f9b34fb';

export const BleAccessorPresets: readonly BlePreset[] = [
  {
    device: 'A&D UT-201BLE-A',
    // The thermometer service and its measurement, as every such device has them.
    service: '00001809-0000-1000-8000-00805f9b34fb',
    characteristics: thermometerMeasurement,
    littleEndian: true,
    byte: 1,
    factor: 10,
    accessorType: 'ble_temperature',
    type: 'i16',
  },
  { device: 'Custom', _CUSTOM_DEVICE: true },
];
