/** How the limits of alarm rules are read and typed. */
import type { Criterion } from '../../../../areas/taxis/alarm-rules';
import type { Converters } from '../../../../core/format/converters';
import type { Measures } from '../../../../core/format/measures';
import { baseUnits, isFahrenheit } from '../../../../core/format/units';
import type { Device } from '../../../../core/store/device-records';
import type { Settings } from '../../../../core/store/records';
import { numberOf } from '../../../../core/values';

export interface LimitUnit {
  /** Empty for a count: the criterion says of what. */
  unit: string;
  /** Whole numbers are typed. */
  shown: (number: number) => number;
  /** What was not changed stays as exact as it is. */
  stored: (typed: number, before: number) => number;
}

type Words = Pick<Converters, 'getLabel' | 'measures' | 'writeDecimals'>;

export function limitUnit(kind: Criterion['kind'], converters: Words): LimitUnit {
  if (kind === 'duration' || kind === 'count') {
    const unit = kind === 'duration' ? converters.getLabel('unit_s') : '';
    return { unit, shown: (number) => number, stored: (typed) => typed };
  }
  const measure = converters.measures[kind].to(0);
  return {
    unit: measure.unit,
    shown: (number) => measure.shown(number) ?? number,
    stored: (typed, before) => measure.stored(typed, before) ?? before,
  };
}

/** In the list long times are minutes. */
export function limitText(kind: Criterion['kind'], number: number, converters: Words): string {
  const write = (value: number, unit: string) =>
    `${converters.writeDecimals(Number(value.toFixed(2)))}\u00a0${unit}`;
  if (kind === 'duration') return write(number / 60, converters.getLabel('unit_min'));
  if (kind === 'count') return converters.writeDecimals(number);
  const measure = converters.measures[kind];
  // Whoever has typed 101 °F reads that, and not the 100.9 that come back from 38.3 °C.
  const whole = measure.to(0).shown(number) ?? NaN;
  const value = measure.to(0).stored(whole) === number ? whole : measure.shown(number);
  return value === undefined ? '' : write(value, measure.unit);
}

const mostSeconds = 6000;

/** What the taxis of the farm can reach, in its units: no limit lies further from zero. */
export function furthestLimit(
  kind: Criterion['kind'],
  taxis: readonly Pick<Device, 'settings'>[],
  { temp }: Settings,
  { volume }: Pick<Measures, 'volume'>,
): number {
  const largest = (name: string) =>
    Math.max(0, ...taxis.map(({ settings }) => numberOf(settings?.[name]) ?? 0)) || 5000;
  if (kind === 'volume') return Math.floor(volume.shown(largest('tank_size')) ?? NaN);
  if (kind !== 'temperature') return mostSeconds;
  if (isFahrenheit({ temp })) return largest('max_taxi_temp_f');
  return Number(temp) === baseUnits.temp ? largest('max_taxi_temp_c') : 6000;
}
