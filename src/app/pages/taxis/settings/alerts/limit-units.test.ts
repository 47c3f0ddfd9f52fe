import { expect, test } from 'vitest';
import { criterionOf } from '../../../../areas/taxis/alarm-rules';
import { furthestLimit } from './limit-units';

const taxis = [
  { settings: { tank_size: 200, max_taxi_temp_c: 65, max_taxi_temp_f: 149 } },
  { settings: { tank_size: '400', max_taxi_temp_c: 0 } },
  {},
];

test.each([
  ['volume', taxis, 13, 400],
  ['volume', [{}], 13, 5000],
  ['temperature', taxis, 13, 65],
  ['temperature', taxis, '11', 149],
  ['temperature', taxis, 99, 6000],
  ['duration', taxis, 13, 6000],
] as const)(
  'a limit of %s can be as far from zero as the taxis reach',
  (kind, taxis, unit, most) => {
    expect(furthestLimit(kind, taxis, unit)).toBe(most);
  },
);

test('the longest duration of a feeding is called otherwise than that of heating', () => {
  const named = (type: string) => criterionOf({ type, subtype: 'Maximum duration' })?.label;
  expect(named('Fuettern')).toBe('feeding_limit_max_duration');
  expect(named('Heizen')).toBe('maximum_duration');
});
