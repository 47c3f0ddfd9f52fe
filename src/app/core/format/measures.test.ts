import { expect, test } from 'vitest';
import { testMeasures } from '../../testing/test-measures';
import type { Settings } from '../store/records';
import { measuresOf, type Measures } from './measures';

const gallons: Settings = { volume: 7 };
const ounces: Settings = { volume: 7, smallweight: 16 };

test.each<[keyof Measures, Settings, stored: number, shown: number, typed: number, sent: number]>([
  ['milk', {}, 1250, 1.3, 1.4, 1400],
  // In binary a little less than 32300.
  ['milk', {}, 6250, 6.3, 32.3, 32_300],
  ['milk', gallons, 6250, 1.65, 2, 7570.8],
  ['taxiMilk', {}, 1250, 1.3, 32.3, 32_300],
  ['taxiMilk', gallons, 1500, 0.4, 2, 7571],
  ['taxiMilk', { volume: 19 }, 7949, 8.4, 2.7, 2555],
  ['feed', { weight: 3 }, 1250, 2.8, 3, 1360.8],
  ['temperature', { temp: 11 }, 65, 149, 150, 65.6],
  ['temperature', { temp: '11' }, 65, 149, 212, 100],
  ['smallWeightPerLitre', {}, 130, 130, 135, 135],
  ['smallWeightPerLitre', gallons, 130, 492, 500, 132],
  ['smallWeightPerLitre', { volume: 19 }, 150, 142, 21, 22],
  ['smallWeightPerLitre', { volume: 19, smallweight: 16 }, 10, 0.33, 0.5, 15],
  ['smallWeightPerLitre', ounces, 100, 13.35, 12, 90],
  ['percent', {}, 33.4, 33.4, 20.5, 20.5],
  // In binary a little more than 35.9.
  ['percent', {}, 100 - 64.1, 35.9, 20.5, 20.5],
])('%s on a farm with %j: %d reads as %d, and %d is stored as %d', (name, settings, ...figures) => {
  const measure = testMeasures(settings)[name];
  const [stored, shown, typed, sent] = figures;
  expect(measure.shown(stored)).toBe(shown);
  expect(measure.stored(shown, stored)).toBe(stored);
  expect(measure.stored(typed, stored)).toBe(sent);
  expect(measure.shown(sent)).toBeCloseTo(typed, 0);
});

test.each<[keyof Measures, Settings, stored: number, text: string, most: number]>([
  ['milk', {}, 250, '0.25', 0.25],
  ['milk', {}, 6000, '6', 6],
  ['milk', gallons, 50_000, '13.209', 13.208],
  ['taxiMilk', { volume: 19 }, 1, '0.001', 0.001],
  ['feed', { weight: 3 }, 250, '0.551', 0.551],
])('%s on a farm with %j: %d is fed as %s, and as a limit is %d', (name, settings, ...figures) => {
  const measure = testMeasures(settings)[name].upTo(3);
  const [stored, text, most] = figures;
  expect(measure.text(stored).split('\u00a0')[0]).toBe(text);
  expect(measure.atMost(stored)).toBe(most);
});

test('amounts are written as the farm’s language does, with its unit', () => {
  const { milk, smallWeightPerLitre } = testMeasures({ language: 'de' });
  expect([milk.text(1250), milk.text('5000'), milk.to(1).text(5000)]).toEqual([
    '1,3\u00a0l',
    '5\u00a0l',
    '5,0\u00a0l',
  ]);
  expect(smallWeightPerLitre.text(130)).toBe('130\u00a0g/l');
  expect([milk.text(undefined), milk.text('-'), milk.text(null)]).toEqual(['', '', '']);
});

test('nothing is stored while the farm’s units are unknown', () => {
  const { milk } = testMeasures({ volume: 99 });
  expect([milk.shown(1250), milk.stored(2, 1250)]).toEqual([undefined, undefined]);
});

test('feeders get whole grams, also where the farm server counts tenths of them', () => {
  const gram = { id: 15, einheiten_label: 'unit_g', calc: 1000, nachkomma: 1 };
  const { smallWeight, smallWeightPerLitre } = measuresOf({
    getSettings: () => ({ smallweight: 15 }),
    getUnits: () => ({ 15: { ...gram, context: 'smallweight' } }),
  });
  expect([smallWeight.stored(12.5), smallWeightPerLitre.stored(12.48)]).toEqual([13, 12]);
});

test('taxis get the tenths that were typed, also where the farm server rounds to whole litres', () => {
  const litre = { id: 9, einheiten_label: 'unit_l', calc: 1, nachkomma: 0 };
  const { taxiMilk } = measuresOf({
    getSettings: () => ({ volume: 9 }),
    getUnits: () => ({ 9: { ...litre, context: 'volumen' } }),
  });
  expect(taxiMilk.to(1).stored(1.5)).toBe(1500);
});
