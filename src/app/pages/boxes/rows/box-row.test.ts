import { afterEach, expect, test, vi } from 'vitest';
import { readBoxDetail } from '../../../areas/boxes/box-detail';
import { testMeasures } from '../../../testing/test-measures';
import { createDayFilter } from '../../../widgets/filters/match-filter';
import { archivedBoxRow } from '../archive/archived-box-row';
import { boxRowOf } from './box-row';

afterEach(() => vi.unstubAllEnvs());

const view = {
  now: 0,
  measures: testMeasures(),
  displayLifeId: (lifeId = '') => `DE ${lifeId.slice(-10)}`,
  taxiName: () => 'North',
  taxis: ['North'],
};

test('a box is found by all that people know it by', () => {
  const box = {
    taxi_id: '80140012',
    box_number: 4,
    life_ids: [
      { life_id: '276000140000030', active: false },
      { life_id: '276000140000031', active: true },
    ],
  };
  const { search } = boxRowOf(box, view);
  const known = ['DE 0140000031', 'de 0140000030', '2760001400', 'North', 'north', 'Box 4', 'box4'];
  expect(known.filter((text) => !search.includes(text))).toEqual([]);
  // Whoever looks for a box 80 is not shown all boxes of a taxi whose id has these digits.
  expect(search).not.toContain('80');
  // Nor for a box 42 the box 4 with a tag that begins with a 2.
  expect(search.replace(/\s/g, '')).not.toContain('box42');
});

test('west of Greenwich calves are born on the same day in the list, its filters, details and archive', () => {
  vi.stubEnv('TZ', 'America/Chicago');
  const box = { taxi_id: 'A', box_number: 4, birth: Date.UTC(2026, 2, 10) / 1000 };
  const rows = [boxRowOf(box, view), archivedBoxRow(box, view)];
  expect(rows.map(({ birth_normalized }) => birth_normalized)).toEqual([20260210, 20260210]);
  const births = [...rows, readBoxDetail(box)].map(({ birth }) => createDayFilter(birth));
  expect(births).toEqual([20260210, 20260210, 20260210]);
});
