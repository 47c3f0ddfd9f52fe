import { expect, test } from 'vitest';
import { testMeasures } from '../../testing/test-measures';
import { pushOn, type CurveRules } from './curve';
import { axesFor, CurveHand, grownFor } from './curve-hand';

/** 4 px a day and 20 px a litre; day 0 without milk lies at the lower left. */
const plot = { left: 40, top: 220, placeWidth: 4, valueHeight: 20 };
const axes = { day: 80, value: 10 };
const spots = [0, 10, 14].map((day) => ({ day, value: 8 }));
const at = (x: number, y: number, time = 0) => ({ x, y, time });
const press = (x: number, y: number) => new CurveHand(at(x, y), spots, plot);

test('a finger holds the nearest point, which does not jump to it', () => {
  expect([press(62, 60), press(92, 70), press(200, 60)].map(({ index }) => index)).toEqual([
    1,
    2,
    undefined,
  ]);
  const hand = press(90, 70);
  expect(hand.drag(at(94, 72), plot)).toBeUndefined();
  expect(hand.drag(at(110, 90), plot)).toEqual({ day: 19, value: 7 });
  expect(press(200, 60).drag(at(260, 60), plot)).toBeUndefined();
});

test('only a short touch that holds still is a tap, and only where a point can be', () => {
  const tap = (x: number, y: number, dx: number, time: number) =>
    press(x, y).tap(at(x + dx, y, time), axes);
  expect(tap(200, 120, 3, 100)).toEqual({ day: 40.75, value: 5 });
  expect([tap(200, 120, 20, 100), tap(200, 120, 0, 900), tap(20, 120, 0, 100)]).toEqual([
    undefined,
    undefined,
    undefined,
  ]);
});

test('axes grow for a point at their end, which keeps its value under a still finger', () => {
  const rules: CurveRules = {
    measure: testMeasures().milk,
    mostValue: 50,
    spread: pushOn,
    reach: (day, value) => [day + 10, 1.1 * value],
    words: { day: 'days', action: 'action' },
  };
  const curve = spots.map(({ day, value }) => ({ day, value: 1000 * value }));
  expect(axesFor(curve, rules)).toEqual({ day: 25, value: 10 });
  expect(axesFor([{ day: 0, value: 0 }], rules)).toEqual({ day: 10, value: 5 });

  const hand = press(80, 60);
  const high = hand.drag(at(80, 24), plot) ?? spots[0];
  expect(high?.value).toBeCloseTo(9.8);
  const raised = curve.with(1, { day: 10, value: 9800 });
  expect(high && grownFor(high, axes, raised, rules)).toEqual({ day: 80, value: 12 });
  expect(grownFor({ day: 10, value: 9 }, axes, raised, rules)).toBe(axes);
  const lower = { ...plot, valueHeight: 200 / 12 };
  expect(hand.drag(at(80, 24), lower)?.value).toBeCloseTo(9.8);
});
