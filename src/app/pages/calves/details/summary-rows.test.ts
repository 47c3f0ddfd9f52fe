import { expect, test } from 'vitest';
import { testServices } from '../../../testing/test-services';
import { summaryRows } from './summary-rows';

test('sums are divided, converted and written as the farm writes them', () => {
  const services = testServices();
  const { converters, dataHandler } = services;
  converters.initClasses(services);
  const summary_settings = {
    amount: { label: 'SUM_milk', unit: 9, unit_type: 'volume', divider: 1000 },
    days: { label: 'age', unit_label: 'days', divider: 10 },
    born: { label: 'birth', unit_type: 'dateformat' },
    missing: { label: 'weight' },
  };
  const settings = { language: 'de', dateformat: 'd.m.y', volume: 9, summary_settings };
  dataHandler.setSettings(settings);
  dataHandler.setUnits({
    9: { id: 9, calc: 1, nachkomma: 1, einheiten_label: 'litre', context: 'volumen' },
  });
  const summary = {
    amount: '1500',
    days: 15,
    born: '2024-03-07T10:00:00',
    missing: null,
    other: 1,
  };
  const rows = () => summaryRows(summary, dataHandler.getSettings(), converters);
  expect(rows().map(({ value }) => value)).toEqual(['1,5', '1,5', '07.03.2024']);
  expect(rows()).toEqual(rows());
});
