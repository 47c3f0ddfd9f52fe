import { expect, test } from 'vitest';
import { thermometerMeasurement, type BleAccessor } from './ble-accessors';
import { readingOf } from './ble-values';
import { findPosition } from './find-position';

const bytes = (...values: number[]) => new DataView(Uint8Array.from(values).buffer);
const text = (value: string) => bytes(...new TextEncoder().encode(value));
const find = (value: string, ...data: (DataView | undefined)[]) =>
  findPosition(
    value,
    'ble_temperature',
    data.map((data, at) => ({ service: 's', characteristic: `c${at}`, data })),
  );

const thermometer = bytes(0x00, 0x6d, 0x01, 0x00, 0xff);

test.each([
  ['36.5', [thermometer], { type: 'i16', byte: 1, littleEndian: true, factor: 10, value: '365' }],
  ['36,5', [thermometer], { type: 'i16', byte: 1, factor: 10 }],
  ['36,5', [text('36.5')], { type: 'str', byte: 0, littleEndian: false, factor: 1, value: '365' }],
  ['-3', [bytes(0xfd)], { type: 'i8', byte: 0, littleEndian: true, factor: 1 }],
  ['200', [bytes(7, 200)], { type: 'ui8', byte: 1, littleEndian: false, factor: 1 }],
  ['300', [bytes(0x01, 0x2c)], { type: 'i16', byte: 0, littleEndian: false }],
  ['36.5', [bytes(0, 0x42, 0x12, 0, 0)], { type: 'f32', byte: 1, littleEndian: false, factor: 1 }],
  // Neither is exact in binary digits.
  ['32.2', [bytes(0x94, 0x0c)], { type: 'i16', byte: 0, littleEndian: true, factor: 100 }],
  [
    '36.6',
    [bytes(0x66, 0x66, 0x12, 0x42)],
    { type: 'f32', byte: 0, littleEndian: true, factor: 1 },
  ],
  // The least factor wins over the first characteristic.
  ['2.5', [undefined, bytes(25), text('2.5')], { characteristics: 'c2', type: 'str', factor: 1 }],
])('%s is found in its data', (value, data, place) => {
  const found = find(value, ...data);
  expect(found).toMatchObject({ accessorType: 'ble_temperature', service: 's', ...place });
  const last = data.findLast((data) => data);
  if (found && last) expect(readingOf(found, last)).toBeCloseTo(Number(value.replace(',', '.')), 5);
});

test.each([
  ['36', thermometer],
  ['', bytes(0)],
  ['-', text('-')],
  // Bits that are no number.
  ['hot', bytes(0, 0, 0xc0, 0x7f)],
  ['1', bytes()],
  // The same digits are another temperature.
  ['36.5', text('365')],
  ['-3', text('3')],
])('"%s" is not found where it does not stand', (value, data) => {
  expect(find(value, data)).toBeUndefined();
});

const accessor: BleAccessor = {
  accessorType: 'ble_temperature',
  service: 's',
  characteristics: thermometerMeasurement,
  byte: 1,
  littleEndian: true,
  factor: 10,
  type: 'i16',
};

test.each([
  ['°C', thermometer, {}, 36.5],
  ['°F, which it says itself', bytes(0x01, 0xf7, 0x03, 0x00, 0xff), {}, 38.61],
  ['a measurement that has failed', bytes(0x00, 0xff, 0xff, 0x7f, 0x00), {}, undefined],
  ['a text', text(' 36,5'), { type: 'str', characteristics: 'c' }, 36.5],
  ['a text without a number', text('LO'), { type: 'str', characteristics: 'c' }, undefined],
  ['no number', bytes(0, 0, 0xc0, 0x7f), { type: 'f32', byte: 0, characteristics: 'c' }, undefined],
] as const)('a reading in %s', (_, data, difference, reading) => {
  expect(readingOf({ ...accessor, ...difference }, data)).toBe(reading);
});
