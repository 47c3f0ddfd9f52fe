import { expect, test } from 'vitest';
import { sumVisits } from '../../../core/format/visits';
import {
  kinds100,
  kinds110,
  kinds160,
  lastDayOf,
  oldPictureOf,
  pictureOf,
  type DayPicture,
} from './day-pictures';

const drawn = ({ bars }: DayPicture) => bars.map(({ color, height }) => `${color} ${height}`);
const visits = (...types: (number | string | undefined)[]) =>
  Object.fromEntries(types.map((type, at) => [at + 1, { ps: 0.5, pe: 0.5, type }]));

test.each([
  ['1.0', kinds100, ['#808080 10', '#ff4444 20', '#00ff00 30']],
  ['1.1', kinds110, ['#00ff00 30', '#FF0000 20', '#808080 10', '#808080 10', '#0000ff 20']],
  ['1.6', kinds160, ['#00ff00 30', '#FF0000 20', '#808080 20', '#ffff00 20', '#0000ff 20']],
])('visits to a feeder of interface %s', (_, kinds, bars) => {
  // A type may come as text; a visit without one is no visit.
  const day = { visits: visits(1, '2', 3, 4, 9, undefined) };
  expect(drawn(pictureOf(day, kinds))).toEqual(bars.map((bar) => bar.toLowerCase()));
});

test('each interface counts its visits in its own way, and what is missing is 0', () => {
  const day = { visits: visits(1, 2, 2, 3), cnt_drink: 3, cnt_brk: 1, cnt_total: 4 };
  const all = [kinds100, kinds110, kinds160].map((kinds) => pictureOf(day, kinds).counts);
  expect(all).toEqual([
    [3, 4],
    [1, 4],
    [0, 4],
  ]);
  const counted = { ...day, visits_by_type: { 2: { cnt: 2 } } };
  expect(pictureOf(counted, kinds160).counts).toEqual([2, 4]);
});

test('the first feeders send only times: a visit stands where it began, at whole percents', () => {
  const at = (percent: number, more: object) => ({ time_start: 864 * percent, ...more });
  const history = {
    visits: {
      1: at(12.99, { consumed: 500, speed: 400 }),
      2: at(50, { time_end: 43_300 }),
      3: at(60, { time_next_right: 80_000 }),
      4: at(120, { consumed: 1 }),
    },
  };
  const picture = oldPictureOf(sumVisits({ history }, 0, 86_400));
  expect(picture.bars.map(({ from, height }) => [from, height])).toEqual([
    [0.12, 30],
    [0.5, 20],
    [0.6, 10],
  ]);
  expect(picture).toMatchObject({ consumed: 501, speed: 399, counts: [2, 4] });
});

test.each([
  [9000, 0, [0, 0.25]],
  [9000, 1, [0.25, 1]],
  [9000, 2, undefined],
  // Three visits or less a day: the calf is fed by the calendar.
  [6000, 0, undefined],
  [6000, 1, [0, 1]],
])('with a day amount of %i ml, day %i counts %j', (CALF_day_amount, day, part) => {
  const calf = { time: 21_600, CALF_day_amount, CALF_visit_amount: 2000 };
  expect(lastDayOf(calf, day, 0)).toEqual(part);
});
