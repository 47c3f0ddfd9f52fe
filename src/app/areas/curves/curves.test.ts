// Curves between the feeder and the screen, in the forms of both generations.
import { expect, test } from 'vitest';
import type { Curve } from '../../controls/curve/curve';
import { kindsOf } from './curve-kinds';
import { generationOf, type CurveGeneration } from './generations';
import { goBack, standardOf, stepOf, type GroupSetupState } from './group-setup';
import { gapOf } from './mix-gap';
import { pointsToDays } from './points-to-days';

const curve = (...points: [day: number, value: number][]): Curve =>
  points.map(([day, value]) => ({ day, value }));

function generation(packet_version: number): CurveGeneration {
  const found = generationOf({ packet_version });
  if (!found) throw new Error(`No curves of ${packet_version}`);
  return found;
}
const older = generation(1_005_999);
const newer = generation(1_006_000);

/** All sixteen places, the named ones with these points. */
const slots = (points: Record<number, [day: unknown, value: unknown]>) =>
  Object.fromEntries(
    Array.from({ length: 16 }, (_, place) => points[place] ?? [0, 0]).flatMap(([x, y], place) => [
      [`X${place}`, x],
      [`Y${place}`, y],
    ]),
  );

test.each([
  { form: older, wire: slots({ 14: [10, 50], 15: [20, 80] }), points: [[0, 0], [10, 50], [20, 80]] },
  { form: older, wire: slots({ 13: [0, 30], 14: [10, 50] }), points: [[0, 30], [10, 50]] },
  { form: older, wire: slots({ 14: ['0', '6250'], 15: ['10', '0'] }), points: [[0, 6250], [10, 0]] },
  { form: older, wire: slots({}), points: [[0, 0]] },
  { form: older, wire: { X15: 4, Y15: 7, X3: 2 }, points: [[0, 0], [4, 7]] },
  { form: newer, wire: { 20: 80, 10: 50 }, points: [[0, 0], [10, 50], [20, 80]] },
  { form: newer, wire: [6250], points: [[0, 6250]] },
  { form: newer, wire: {}, points: [[0, 0]] },
] as { form: CurveGeneration; wire: unknown; points: [number, number][] }[])(
  'a feeder that has $wire is read as $points',
  ({ form, wire, points }) => {
    expect(form.read(wire)).toEqual(curve(...points));
  },
); // prettier-ignore

const full = curve(
  ...Array.from({ length: 16 }, (_, at): [number, number] => [at * 17, 6250 + at]),
);

test.each([
  { curve: curve([0, 0], [10, 6250], [255, 33.3]) },
  { curve: curve([0, 0]) },
  { curve: full },
])('$curve is read back as it was written', ({ curve }) => {
  for (const form of [older, newer]) expect(form.read(form.write(curve))).toEqual(curve);
  expect(Object.keys(older.write(curve))).toHaveLength(32);
  expect(older.write(curve)).toMatchObject({ X15: curve.at(-1)?.day, Y15: curve.at(-1)?.value });
});

test('the shares of a mix make 100 %', () => {
  const share = curve([0, 30], [10, 120]);
  expect(newer.companions(3, share)).toEqual([
    [4, curve([0, 0], [10, 0])],
    [5, curve([0, 70], [10, 0])],
  ]);
  expect([newer.companions(2, share), older.companions(3, share)]).toEqual([[], []]);
});

test.each([
  { parts: [curve([0, 100]), curve([0, 0]), curve([0, 0])], gap: undefined },
  { parts: [curve([0, 33.3], [9, 70]), curve([0, 66.7], [9, 30])], gap: undefined },
  // What a feeder has that took the new first share and refused the second one.
  { parts: [curve([0, 100], [10, 30]), curve([0, 0])], gap: { day: 10, shares: [30, 0] } },
  { parts: [curve([0, 50], [10, 50]), curve([0, 50], [5, 70], [10, 50])], gap: { day: 5, shares: [50, 70] } },
])('the parts of a mix make 100 % on each day, or there is a gap: $gap', ({ parts, gap }) => {
  expect(gapOf(parts)).toEqual(gap);
}); // prettier-ignore

test('only feeders since 1.5 have curves to edit', () => {
  const found = [1_004_999, 1_005_000, 100_000_000, 100_000_001, undefined].map((packet_version) =>
    generationOf({ packet_version }),
  );
  expect(found).toEqual([undefined, older, newer, undefined, undefined]);
});

const milk = { EQUIPMENT_Milk: '1' };
const both = { EQUIPMENT_Milk: 1, EQUIPMENT_MatExternalRight: 1 };
const allOn = {
  GROUP_CURVE_MILK_enabled: '1',
  GROUP_CURVE_MILK_MAT1_enabled: 1,
};

test.each([
  { form: newer, equipment: undefined, options: allOn, listed: [0, 1, 17, 14] },
  { form: newer, equipment: milk, options: {}, listed: [0, 1, 17, 2, 14] },
  { form: newer, equipment: milk, options: allOn, listed: [0, 1, 17, 2, 6, 13, 14] },
  { form: newer, equipment: both, options: allOn, listed: [0, 1, 17, 2, 5, 6, 8, 13, 14, 16] },
  { form: older, equipment: undefined, options: allOn, listed: [] },
  { form: older, equipment: { EQUIPMENT_Milk: 0 }, options: allOn, listed: [0, 1, 3, 14] },
  { form: older, equipment: both, options: {}, listed: [0, 1, 2, 3, 5, 13, 14, 16] },
])('with $equipment and $options the list has $listed', ({ form, equipment, options, listed }) => {
  const list = (hasConcentrate: boolean) =>
    kindsOf(form.kinds, { equipment, hasConcentrate }, options).flatMap(({ display, graph_key }) =>
      display ? [graph_key] : [],
    );
  expect(list(false)).toEqual(listed);
  expect(list(true)).toEqual(form === newer ? [...listed, 18, 19] : listed);
});

test('between its points a curve rises evenly, from nothing where day 0 is missing', () => {
  const days = pointsToDays(curve([10, 2], [20, 4]));
  expect([0, 5, 10, 15, 20, 300].map((day) => days[day])).toEqual([0, 1, 2, 3, 4, 4]);
  expect(days).toHaveLength(301);
  expect(pointsToDays(curve([0, 7])).every((value) => value === 7)).toBe(true);
});

test.each<[milk: boolean, choices: GroupSetupState, step: string, asks: unknown]>([
  [false, { way: 'new' }, 'amount', undefined],
  [false, { way: 'new', amount: 'adlib' }, 'whole', ['adlib', 'mat', 'false']],
  [true, { way: 'new', amount: 'adlib' }, 'receipt', undefined],
  [
    true,
    { way: 'new', amount: 'metabolic', receipt: 'mat' },
    'whole',
    ['metabolic', 'mat', 'false'],
  ],
  [true, { way: 'new', amount: 'metabolic', receipt: 'vm' }, 'milk_mat', undefined],
  [
    true,
    { way: 'new', amount: 'restrictiv', receipt: 'vm_mat', milk_mat: 'true' },
    'milk_mat',
    ['restrictiv', 'vm_mat', 'true'],
  ],
])('whole milk %s, chosen %j: next is %s', (usesMilk, setup, step, asks) => {
  expect(stepOf(setup, usesMilk)).toBe(step);
  const standard = standardOf(setup, usesMilk);
  expect(standard && [standard.amount, standard.receipt, standard.milk_mat]).toEqual(asks);
});

test('the way back from the supplement leads to the feeding mode, then to the beginning', () => {
  const chosen = { way: 'new', amount: 'adlib', receipt: 'vm', milk_mat: 'true' } as const;
  const back = goBack(chosen);
  expect([stepOf(back, true), back.milk_mat]).toEqual(['amount', 'true']);
  expect(stepOf(goBack(back), true)).toBe('way');
});
