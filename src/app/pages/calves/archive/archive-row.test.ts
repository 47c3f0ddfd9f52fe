import { expect, test } from 'vitest';
import { testMeasures } from '../../../testing/test-measures';
import { filterTest } from '../../../widgets/filters/match-filter';
import { archiveColumns } from './archive-columns';
import { archiveRow } from './archive-row';

/** A farm that counts in gallons and pounds. */
const farm = {
  measures: testMeasures({ volume: 7, weight: 3 }),
  displayLifeId: (tag: string) => `DE ${tag.slice(-10)}`,
};

test('the sums of a stay come in the farm’s units, as whole numbers', () => {
  const summary = {
    TotalAmount: 480_000,
    TotalAmountConsumed: '400000',
    MilkConsumptionTotal: 123_456,
    MATConsumptionTotal: 29_900,
    StartWeight: 41.5,
  };
  const calf = { number: 12, lom: '276000123456789', api: 'A', summary };
  expect(archiveRow(calf, farm)).toMatchObject({
    total_amount_consumed: 105,
    milk_consumption_total: 32,
    mat_consumption_total: 65,
    start_weight: 91.5,
    percentage_amount: '83.3',
    search: '12276000123456789 DE 0123456789',
    lom_search: '276000123456789 DE 0123456789',
  });
});

test('a calf without a summary has zeros and no ear tag', () => {
  expect(archiveRow({ number: 7 }, farm)).toMatchObject({
    total_amount_consumed: 0,
    percentage_amount: '0.0',
    lom_search: '',
    KRV_number: undefined,
  });
});

test.each(['276000123456789', 'DE 0123456789', 'de0123'])(
  '"%s" finds an ear tag',
  (filter_value) => {
    const { filter_key: key, filter_type: type } = archiveColumns.get('CALF_lom') ?? {};
    const selected_filter = { key, type, label: 'earmarkers', value: 'Ear tags' };
    const finds = filterTest([
      { selected_filter, selected_operator: { key: '=', value: '=' }, filter_value },
    ]);
    expect(finds(archiveRow({ number: 12, lom: '276000123456789' }, farm))).toBe(true);
    expect(finds(archiveRow({ number: 12, lom: '276000987654321' }, farm))).toBe(false);
  },
);
