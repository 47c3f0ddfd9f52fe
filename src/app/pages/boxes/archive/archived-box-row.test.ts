import { expect, test } from 'vitest';
import { testMeasures } from '../../../testing/test-measures';
import { archivedBoxRow } from './archived-box-row';

/** A farm that counts in gallons. */
const farm = { measures: testMeasures({ volume: 7 }) };
const lifeIds = { displayLifeId: (tag = '') => `DE ${tag.slice(-4)}` };

test('an archived box is found by its number and by both forms of its ear tags', () => {
  const row = archivedBoxRow(
    {
      box_archiv_filename: 'a.box',
      velmora: 'V',
      taxi_id: 'T',
      box_number: '21',
      life_ids: [{ life_id: '276000140001234' }],
      figures_by_label: { milk_is_sum: 480_000, target_perc: 84 },
    },
    farm,
    lifeIds,
  );
  expect(row).toMatchObject({
    search: '21',
    box_number: 21,
    milk_is_sum: 126.8,
    milk_avg: 0,
    target_perc: 84,
    life_id_search: ' 276000140001234 DE 1234',
  });
});

test('a box without figures leaves their cells empty', () => {
  const row = archivedBoxRow({ taxi_id: 'T', box_number: 3 }, farm, lifeIds);
  expect([row.milk_is_sum, row.milk_avg, row.target_perc, row.birth_normalized]).toEqual([
    ...[undefined, undefined, undefined, undefined],
  ]);
});
