/** Reads values out of the bytes that a Bluetooth accessory sends. */
import { numberOf } from '../../core/values';
import { thermometerMeasurement, type BleAccessor, type BleValueType } from './ble-accessors';

interface Encoding {
  type: Exclude<BleValueType, 'str'>;
  bytes: number;
  read: (data: DataView, byte: number, littleEndian: boolean) => number;
}

/** In the order in which a value is looked for. */
export const encodings: readonly Encoding[] = [
  { type: 'f32', bytes: 4, read: (data, byte, little) => data.getFloat32(byte, little) },
  { type: 'f64', bytes: 8, read: (data, byte, little) => data.getFloat64(byte, little) },
  { type: 'i8', bytes: 1, read: (data, byte) => data.getInt8(byte) },
  { type: 'i16', bytes: 2, read: (data, byte, little) => data.getInt16(byte, little) },
  { type: 'i32', bytes: 4, read: (data, byte, little) => data.getInt32(byte, little) },
  { type: 'ui8', bytes: 1, read: (data, byte) => data.getUint8(byte) },
  { type: 'ui16', bytes: 2, read: (data, byte, little) => data.getUint16(byte, little) },
  { type: 'ui32', bytes: 4, read: (data, byte, little) => data.getUint32(byte, little) },
];

export const valueTypes: readonly BleValueType[] = ['str', ...encodings.map(({ type }) => type)];

export const textIn = (data: DataView): string => new TextDecoder().decode(data);

/** People and devices write a decimal comma too. */
export const numberIn = (text: string): number | undefined => numberOf(text.replace(',', '.'));

/**
 * The reading that stands at this place, in the unit in which the app keeps it. Nothing where the data
 * hold no number there. Fails when they are too short.
 */
export function readingOf(accessor: BleAccessor, data: DataView): number | undefined {
  const { byte, characteristics, factor, littleEndian, type } = accessor;
  const encoding = encodings.find((one) => one.type === type);
  const reading = encoding
    ? encoding.read(data, byte, littleEndian) / factor
    : numberIn(textIn(data));
  if (reading === undefined || !isPlain(reading)) return undefined;
  if (characteristics !== thermometerMeasurement) return reading;
  if (saysNothing(data)) return undefined;
  return data.getUint8(0) & 1 ? toCelsius(reading) : reading;
}

/** "No number", "not at this resolution" and both infinities, as thermometers write them. */
const reserved = new Set([0x7fffff, 0x800000, 0x800001, 0x7ffffe, 0x800002]);

/** A byte that tells the unit stands before the three of the number. */
const saysNothing = (data: DataView) =>
  data.byteLength > 4 && reserved.has(data.getUint32(1, true) & 0xffffff);

/** No device measures what takes an exponent to write. */
const isPlain = (reading: number) => /^-?\d+\.?\d*$/.test(String(reading));

/** To hundredths: a tenth of a degree Fahrenheit is less than one of Celsius. */
const toCelsius = (fahrenheit: number) => Math.round((fahrenheit - 32) / 0.018) / 100;
