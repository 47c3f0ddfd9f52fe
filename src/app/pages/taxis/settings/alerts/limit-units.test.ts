import { expect, test } from 'vitest';
import { criterionOf } from '../../../../areas/taxis/alarm-rules';
import { testMeasures } from '../../../../testing/test-measures';
import units from '../../../../../../labels/en/units.json';
import { furthestLimit, limitText, limitUnit } from './limit-units';

const taxis = [
  { settings: { tank_size: 200, max_taxi_temp_c: 65, max_taxi_temp_f: 149 } },
  { settings: { tank_size: '400', max_taxi_temp_c: 0 } },
  {},
];

test.each([
  ['volume', taxis, {}, 400],
  ['volume', taxis, { volume: 7 }, 105],
  ['volume', [{}], {}, 5000],
  ['temperature', taxis, { temp: 13 }, 65],
  ['temperature', taxis, { temp: '11' }, 149],
  ['temperature', taxis, { temp: 99 }, 6000],
  ['duration', taxis, {}, 6000],
] as const)(
  'a limit of %s can be as far from zero as the taxis reach',
  (kind, taxis, settings, most) => {
    expect(furthestLimit(kind, taxis, settings, testMeasures(settings))).toBe(most);
  },
);

test('the longest duration of a feeding is called otherwise than that of heating', () => {
  const named = (type: string) => criterionOf({ type, subtype: 'Maximum duration' })?.label;
  expect(named('Fuettern')).toBe('feeding_limit_max_duration');
  expect(named('Heizen')).toBe('maximum_duration');
});

test.each([
  ['temperature', 101, '101 °F'],
  ['volume', 45, '45 gal'],
  ['duration', 60, '1 min'],
  ['count', 1, '1'],
  // Nobody has typed it here.
  ['temperature', undefined, '100.4 °F'],
] as const)('a limit of %s that was typed as %s reads "%s"', (kind, typed, text) => {
  const converters = {
    measures: testMeasures({ temp: 11, volume: 7 }),
    getLabel: (key: string) => units[key as keyof typeof units],
    writeDecimals: String,
  };
  const number = typed === undefined ? 38 : limitUnit(kind, converters).stored(typed, 0);
  expect(limitText(kind, number, converters).replace('\u00a0', ' ')).toBe(text);
});
