import { expect, test } from 'vitest';
import type { CalfHistory, HistoryVisit } from '../../../../core/store/records';
import { sumVisits } from './visit-sums';

const midnight = 10 * 86_400;
const at = (day: number, end: number, more: HistoryVisit = {}): HistoryVisit => {
  const time_end = midnight - day * 86_400 + end;
  return { time_start: time_end - 60, time_end, ...more };
};
const history = (day: number, ...visits: HistoryVisit[]): CalfHistory => ({
  [day]: { visits: Object.fromEntries(visits.entries()) },
});

test.each([
  [14 * 60 + 59, 0],
  [15 * 60, 1],
  [23 * 3600 + 44 * 60 + 59, 47],
  [86_400, 47],
])('a visit that ends after %i s belongs to half hour %i', (end, slot) => {
  const [, yesterday] = sumVisits([history(1, at(1, end, { consumed: 1 }))], midnight);
  expect(yesterday).toEqual({ [slot]: { consumed: 1, without_consum: 0, without_credit: 0 } });
});

test('visits of all calves are summed, and compared with the greatest of four days', () => {
  const right = (difference: number) => ({ time_next_right: midnight + 3540 + difference });
  const [today, yesterday] = sumVisits(
    [
      history(1, at(1, 3600, { consumed: 2 })),
      history(1, at(1, 3600, { consumed: 3 })),
      history(
        0,
        at(0, 3600, { consumed: 1 }),
        at(0, 3600, { ...right(-1) }),
        at(0, 3600, { ...right(0) }),
        at(0, 3600),
      ),
    ],
    midnight,
  );
  expect(yesterday?.[2]).toMatchObject({ consumed: 1 });
  expect(today?.[2]).toEqual({ consumed: 0.2, without_consum: 0.5, without_credit: 1 });
});
