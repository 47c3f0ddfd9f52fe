/** Teaches the app an accessory that it does not know, by a value that its user reads off it. */
import type { AccessorType, BleAccessor } from './ble-accessors';
import { encodings, numberIn, textIn } from './ble-values';

/** The latest data of one characteristic. */
export interface BleData {
  service: string;
  characteristic: string;
  data?: DataView;
}

const factors = [1, 10, 100, 1000];

const lettersAndDigits = (text: string) => text.replace(/[^a-z\d]/gi, '');

/**
 * The first place where exactly this value stands. Devices send 36.5 as it is, or as 365 or 3650: the
 * least factor wins, whichever characteristic has it. Nothing when no data hold the value.
 */
export function findPosition(
  value: string,
  accessorType: AccessorType,
  results: readonly BleData[],
): BleAccessor | undefined {
  const number = numberIn(value);
  if (number === undefined) return undefined;
  for (const factor of factors) {
    for (const { service, characteristic: characteristics, data } of results) {
      if (!data?.byteLength) continue;
      const found =
        (factor === 1 && findText(value, number, data)) || findNumber(number * factor, data);
      if (found) return { accessorType, service, characteristics, factor, ...found };
    }
  }
  return undefined;
}

type Place = Pick<BleAccessor, 'byte' | 'littleEndian' | 'type' | 'value'>;

function findText(wanted: string, number: number, data: DataView): Place | undefined {
  const text = textIn(data);
  const value = lettersAndDigits(text);
  // Devices write 36.5 in several ways, but 365 and -36.5 are others.
  const isFound = value === lettersAndDigits(wanted) && numberIn(text) === number;
  return isFound ? { byte: 0, littleEndian: false, type: 'str', value } : undefined;
}

/** Fractions differ in their last places: 36.6 in four bytes is 36.599998, and 32.2 × 100 is no whole number. */
const isSame = (one: number, other: number) => Math.abs(one - other) <= 1e-7 * Math.abs(other);

function findNumber(wanted: number, data: DataView): Place | undefined {
  for (const { type, bytes, read } of encodings) {
    // A single byte has no order; each kind is kept with one all the same.
    const orders = bytes > 1 ? [true, false] : [type === 'i8'];
    for (let byte = 0; byte + bytes <= data.byteLength; byte++) {
      for (const littleEndian of orders) {
        const value = read(data, byte, littleEndian);
        if (isSame(value, wanted)) return { byte, littleEndian, type, value: String(value) };
      }
    }
  }
  return undefined;
}
