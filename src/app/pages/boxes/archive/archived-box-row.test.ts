import { expect, test } from 'vitest';
import { testMeasures } from '../../../testing/test-measures';
import { archivedBoxRow } from './archived-box-row';

/** Of a farm that counts in gallons. */
const view = {
  measures: testMeasures({ volume: 7 }),
  displayLifeId: (tag = '') => `DE ${tag.slice(-4)}`,
  taxiName: () => 'North',
};

test('an archived box is found by its number, its taxi and both forms of its ear tags', () => {
  const row = archivedBoxRow(
    {
      box_archiv_filename: 'a.box',
      velmora: 'V',
      taxi_id: 'T',
      box_number: '21',
      life_ids: [{ life_id: '276000140001234' }],
      figures_by_label: { milk_is_sum: 480_000, target_perc: 84 },
    },
    view,
  );
  expect(row).toMatchObject({
    search: '21',
    taxi_identifier: 'North north',
    box_number: 21,
    milk_is_sum: 126.8,
    milk_avg: 0,
    target_perc: 84,
    life_id_search: ' 276000140001234 DE 1234',
  });
});

test('a box without figures leaves their cells empty', () => {
  const row = archivedBoxRow({ taxi_id: 'T', box_number: 3 }, view);
  expect([row.milk_is_sum, row.milk_avg, row.target_perc, row.birth_normalized]).toEqual([
    ...[undefined, undefined, undefined, undefined],
  ]);
});
