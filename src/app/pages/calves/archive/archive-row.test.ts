import { expect, test } from 'vitest';
import { archiveRow } from './archive-row';

/** A farm that counts in other units than its machines. */
const convert = (_from: string, to: string, value?: number) =>
  value === undefined ? undefined : value * ({ volume: 0.25, weight: 2 }[to] ?? 1);

test('the sums of a stay come in the farm’s units, as whole numbers', () => {
  const summary = {
    TotalAmount: 480_000,
    TotalAmountConsumed: '400000',
    MilkConsumptionTotal: 123_456,
    MATConsumptionTotal: 29_900,
    StartWeight: 41.5,
  };
  const calf = { number: 12, lom: '276000123456789', api: 'A', summary };
  expect(archiveRow(calf, { convert })).toMatchObject({
    total_amount_consumed: 100,
    milk_consumption_total: 30,
    mat_consumption_total: 59,
    start_weight: 83,
    percentage_amount: '83.3',
    search: '12276000123456789',
  });
});

test('a calf without a summary has zeros and no ear tag', () => {
  expect(archiveRow({ number: 7 }, { convert })).toMatchObject({
    total_amount_consumed: 0,
    percentage_amount: '0.0',
    lom_search: '',
    KRV_number: undefined,
  });
});
