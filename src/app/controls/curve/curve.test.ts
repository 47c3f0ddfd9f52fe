import { expect, test } from 'vitest';
import { testMeasures } from '../../testing/test-measures';
import { axesFor } from './curve-hand';
import {
  addBehind,
  addPoint,
  canAddBehind,
  canRemove,
  daysFor,
  dragPoint,
  findFree,
  pushOn,
  removePoint,
  typePoint,
  type Curve,
  type CurveRules,
} from './curve';

const feeder: CurveRules = {
  measure: testMeasures().milk,
  mostValue: 50,
  spread: pushOn,
  reach: (day, value) => [day, value],
  words: { day: 'age', action: 'edit' },
};
const taxi: CurveRules = { ...feeder, spread: findFree, isFirstFixed: true, canMeet: true };

/** A point every so many days, with 1000 ml more each time. */
const on = (...days: number[]): Curve => days.map((day, at) => ({ day, value: 1000 * (at + 1) }));
/** Days with the place that each point had before. */
const told = (curve: Curve) => curve.map(({ day, value }) => `${day}:${value / 1000}`).join(' ');
const daysOf = (curve: Curve) => curve.map(({ day }) => day);

test.each<[string, CurveRules, Curve, number, number, string]>([
  ['keeps the day of an earlier one', feeder, on(0, 10, 20, 40), 3, 10, '0:1 10:2 11:4 20:3'],
  ['pushes on all that stand close', feeder, on(0, 10, 11, 30), 3, 10, '0:1 10:2 11:4 12:3'],
  ['keeps its day before later ones', feeder, on(0, 5, 10, 11), 1, 10, '0:1 10:2 11:3 12:4'],
  ['leaves day 0 to the next one', feeder, on(0, 10, 20), 0, 30, '0:2 20:3 30:1'],
  ['is never pushed off the end', feeder, on(0, 100, 255), 1, 400, '0:1 254:2 255:3'],
  ['stays on day 0 in a taxi', taxi, on(0, 10, 20), 0, 30, '0:1 10:2 20:3'],
  ['takes the next free day in a taxi', taxi, on(0, 10, 11, 30), 3, 10, '0:1 10:2 11:3 12:4'],
  ['goes back from the end in a taxi', taxi, on(0, 240, 250), 2, 240, '0:1 239:3 240:2'],
])('a dragged point %s', (_, rules, curve, index, day, expected) => {
  const value = (curve[index]?.value ?? 0) / 1000;
  expect(told(dragPoint(curve, index, { day, value }, rules).curve)).toBe(expected);
});

test('three points on one day end on three days', () => {
  expect(daysOf(findFree(on(0, 7, 7, 7, 8)))).toEqual([0, 7, 8, 9, 10]);
});

test('a hand draws whole days and tenths, within what the machine takes', () => {
  const drawn = (day: number, value: number, rules = feeder) =>
    told(addPoint(on(0), { day, value }, rules));
  expect(drawn(12.5, 3.46)).toBe('0:1 13:3.5');
  expect(drawn(300, 60)).toBe('0:1 255:50');
  expect(drawn(-3, -1)).toBe('0:1 1:0');
  expect(drawn(5, 14.2, { ...feeder, snapDrawn: (value) => (value < 20 ? 20 : value) })).toBe(
    '0:1 5:20',
  );
  const full = on(...Array.from({ length: 16 }, (_, day) => 2 * day));
  expect(addPoint(full, { day: 99, value: 1 }, feeder)).toBe(full);
});

test('only what was touched gets a new value, also in other units', () => {
  const curve = [0, 10, 20].map((day) => ({ day, value: 6250 }));
  const valuesOf = (changed: Curve) => changed.map(({ value }) => value);
  // 6.3 l on screen
  expect(valuesOf(dragPoint(curve, 1, { day: 15, value: 6.3 }, feeder).curve)).toEqual([
    6250, 6250, 6250,
  ]);
  expect(valuesOf(typePoint(curve, 1, { value: 7 }, feeder))).toEqual([6250, 7000, 6250]);
  // 1.65 gallons: a hand that takes the point to another day leaves it as high as it is.
  const gallons = { ...feeder, measure: testMeasures({ volume: 7 }).milk };
  const dragged = (value: number) =>
    valuesOf(dragPoint(curve, 1, { day: 15, value }, gallons).curve);
  expect([dragged(1.66), dragged(1.71)]).toEqual([
    [6250, 6250, 6250],
    [6250, 6435.2, 6250],
  ]);
  expect(valuesOf(typePoint(curve, 2, { value: 2 }, gallons))).toEqual([6250, 6250, 7570.8]);
  expect(valuesOf(typePoint(curve, 2, { value: 1.65 }, gallons))).toEqual([6250, 6250, 6250]);
});

test('a point above the most keeps its amount until that is changed', () => {
  const curve = [0, 10].map((day) => ({ day, value: 60_000 }));
  const dragged = (value: number) => told(dragPoint(curve, 1, { day: 15, value }, feeder).curve);
  expect([dragged(60), dragged(58)]).toEqual(['0:60 15:60', '0:60 15:50']);
  expect(told(typePoint(curve, 1, { day: 15 }, feeder))).toBe('0:60 15:60');
  expect(axesFor(curve, feeder).value).toBe(60);
});

test('a typed day stays between its neighbours, and the table adds only where a day is free', () => {
  const curve = on(0, 10, 20, 21);
  expect(daysFor(curve, 1, feeder)).toEqual([1, 19]);
  expect(daysFor(curve, 3, feeder)).toEqual([21, 255]);
  expect(daysFor(curve, 1, taxi)).toEqual([0, 20]);
  expect(daysOf(typePoint(curve, 1, { day: 20 }, taxi))).toEqual([0, 20, 21, 22]);

  expect([0, 1, 2, 3].map((index) => canAddBehind(curve, index, feeder))).toEqual([
    true,
    true,
    false,
    true,
  ]);
  expect(canAddBehind(on(0, 255), 1, feeder)).toBe(false);
  expect(canAddBehind(curve, 0, { ...feeder, mostRows: 4 })).toBe(false);
  expect(told(addBehind(curve, 1, feeder))).toBe('0:1 10:2 11:2 20:3 21:4');
  // Whatever the machine had, it gets a curve that begins on day 0.
  expect(told(addBehind(on(5, 10), 1, taxi))).toBe('0:1 10:2 11:2');
});

test('the last point stays, and the one after a removed first takes day 0', () => {
  expect(told(removePoint(on(0, 10, 20), 0, feeder))).toBe('0:2 20:3');
  expect([canRemove(on(0), 0, feeder), canRemove(on(0, 9), 0, taxi)]).toEqual([false, false]);
});
