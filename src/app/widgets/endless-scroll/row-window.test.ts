/*
 * Checks the geometry of a list by numbers alone, with no element drawn. Each case builds a window
 * of rows, moves it by steps, jumps or new heights, and reads back which rows exist, which range
 * is reported and how far a row stands from the upper edge. Offsets are compared rather than plain
 * tops, since a jump or a long way may shift the origin.
 */
import { describe, expect, it, test } from 'vitest';
import { reach, RowWindow } from './row-window';

/** A list of so many rows of 50 px, seen through 600 px. */
function listOf(length: number, area = 600): RowWindow {
  const list = new RowWindow(50);
  list.show(0, { length, area });
  return list;
}

const drawn = ({ rows }: RowWindow) => [rows[0]?.index, rows.at(-1)?.index];
/**
 * Counted from 1, whereas the indexes in `drawn` count from 0.
 */
const range = ({ range: { first, last } }: RowWindow) => `${first} - ${last}`;
/** Where a row stands below the upper edge. */
const offsetOf = (list: RowWindow, index: number) => {
  const row = list.rows.find((placed) => placed.index === index);
  return row && row.top - list.scrolled;
};
/**
 * One move per row, as a single long move would not exercise the exchange of rows at each step.
 */
const go = (list: RowWindow, steps: number) => {
  for (let step = 0; step < Math.abs(steps); step++) list.move(50 * Math.sign(steps));
};

describe('a thousand rows', () => {
  it('exist only where they are seen, and around', () => {
    const list = listOf(1000);
    // 600 / 50 gives 12 rows, and 12 + 2 + 3 spare is rounded up to an even 18. Row 12 begins
    // exactly at the lower edge, so it counts as the 13th in view.
    expect([drawn(list), range(list)]).toEqual([[0, 17], '1 - 13']);
    go(list, 4);
    expect([drawn(list), range(list)]).toEqual([[0, 17], '5 - 17']);
    // Those that have left make room together.
    go(list, 1);
    // At 250 px no row begins below 850 any more, so rows 0 to 2 go at once; row 3 stays as the
    // one spare above.
    expect([drawn(list), range(list)]).toEqual([[3, 20], '6 - 18']);
    go(list, -5);
    expect([drawn(list)[0], range(list), offsetOf(list, 0)]).toEqual([0, '1 - 13', 0]);
  });

  it('end at the lower edge, and begin at the upper one', () => {
    const list = listOf(1000);
    list.show(990);
    // Row 990 cannot reach the upper edge: only ten rows follow from there, 500 px of 600, so the
    // view goes back by 100 px to row 988.
    expect([drawn(list), range(list)]).toEqual([[982, 999], '989 - 1000']);
    go(list, 2);
    expect(offsetOf(list, 999)).toBe(550);
    list.show(2);
    go(list, -5);
    expect([offsetOf(list, 0), list.scrolled]).toEqual([0, list.rows[0]?.top]);
  });

  it('keep those out of view when the list stays where it is', () => {
    const list = listOf(1000);
    go(list, 17);
    const before = drawn(list);
    list.show(17, { length: 1001 });
    expect([drawn(list), range(list), offsetOf(list, 17)]).toEqual([before, '18 - 30', 0]);
  });

  it('leave no gap on any way through them', () => {
    const list = listOf(1000, 620);
    // The last two ways overrun the lower and the upper end, so the clamping is covered too.
    for (const steps of [40, -17, 300, -290, 990, -1100]) {
      for (let step = 0; step < Math.abs(steps); step++) {
        go(list, Math.sign(steps));
        const [first] = list.rows;
        const last = list.rows.at(-1);
        expect((first?.top ?? NaN) - list.scrolled).toBeLessThanOrEqual(0);
        expect((last?.top ?? NaN) + 50 - list.scrolled).toBeGreaterThanOrEqual(620);
        expect(list.rows.length).toBeLessThanOrEqual(18);
      }
    }
    expect(offsetOf(list, 0)).toBe(0);
  });
});

test('no way is too long for what a browser can scroll', () => {
  const list = listOf(100_000);
  // 30,000 steps make 1,500,000 px, more than `reach`, so the origin must have been moved on the
  // way.
  go(list, 30_000);
  expect([offsetOf(list, 30_000), range(list)]).toEqual([0, '30001 - 30013']);
  expect(Math.abs(list.scrolled)).toBeLessThan(reach);
});

test.each([
  [0, '0 - 0'],
  [5, '1 - 5'],
  [12, '1 - 12'],
])('%i rows fit: nothing moves them, and the range reads %s', (length, expected) => {
  const list = listOf(1000);
  list.show(300);
  // The list shrinks while it stands far down, so the old index has to be clamped to the new
  // length.
  list.show(300, { length });
  go(list, 1);
  go(list, -1);
  expect([range(list), list.fits, offsetOf(list, 0) ?? 0]).toEqual([expected, true, 0]);
});

describe('rows higher than the least', () => {
  const highRows = (high: Record<number, number>) => (index: number) => high[index] ?? 50;

  it('push only those after the one that is read', () => {
    const list = listOf(1000);
    list.show(20, { offset: -10 });
    list.resize(highRows({ 19: 90, 21: 200 }));
    // Row 20 is the goal and keeps its -10; row 19 grows upwards to -100, and row 21 pushes row 22
    // to 40 + 200.
    expect([19, 20, 21, 22].map((index) => offsetOf(list, index))).toEqual([-100, -10, 40, 240]);
    go(list, 1);
    list.resize(highRows({ 19: 90, 20: 70, 21: 200 }));
    // The step dropped the goal, so row 21, now crossing the edge, is the one held at -10.
    expect([20, 21].map((index) => offsetOf(list, index))).toEqual([-80, -10]);
  });

  it('do not lead away from the end that was asked for', () => {
    const list = listOf(1000);
    list.show(999);
    list.resize(() => 80);
    expect(offsetOf(list, 999)).toBe(520);
  });

  it('are measured before one knows that they do not fit', () => {
    const list = listOf(10);
    expect(list.fits).toBe(true);
    list.resize(() => 80);
    go(list, 1);
    expect([list.fits, offsetOf(list, 0)]).toEqual([false, -50]);
  });
});

test.each([
  ['above', 3, 3, 0],
  ['partly above', 20, 20, 0],
  ['in view', 25, 20, -20],
  ['partly below', 32, 32, 550],
  ['far below', 700, 700, 550],
])('a row %s comes into view as a whole', (_place, wanted, seen, offset) => {
  const list = listOf(1000);
  list.show(20, { offset: -20 });
  list.reveal(wanted);
  expect(offsetOf(list, seen)).toBe(offset);
});
