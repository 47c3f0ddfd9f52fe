/** Where a Bluetooth sensor puts its reading, for those that the app knows. */

/** What is read; also its label key. */
export type AccessorType = 'ble_temperature';

/** How a value is written: text, floating point, or whole number with its bits. */
export type BleValueType = 'str' | 'f32' | 'f64' | 'i8' | 'i16' | 'i32' | 'ui8' | 'ui16' | 'ui32';

/** Kept with the device once it is paired. */
export interface BleAccessor {
  /** The name of the device in the list. */
  device: string;
  service?: string;
  characteristics?: string;
  littleEndian?: boolean;
  /** Where the value begins in the characteristic's data. */
  byte?: number;
  /** The value is divided by it. */
  factor?: number;
  accessorType?: AccessorType;
  type?: BleValueType;
  /** The app learns from a value that the user reads off the device. */
  _CUSTOM_DEVICE?: true;
}

export const BleAccessorPresets: readonly BleAccessor[] = [
  {
    device: 'A&D UT-201BLE-A',
    // The thermometer service and its measurement, as every such device has them.
    service: '00001809-0000-1000-8000-00805f9b34fb',
    characteristics: '00002a1c-0000-1000-8000-00805f9b34fb',
    littleEndian: true,
    byte: 1,
    factor: 10,
    accessorType: 'ble_temperature',
    type: 'i16',
  },
  { device: 'Custom', _CUSTOM_DEVICE: true },
];
