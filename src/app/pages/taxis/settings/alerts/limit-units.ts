/** How the limits of alarm rules are read and typed. */
import type { Criterion } from '../../../../areas/taxis/alarm-rules';
import type { Converters } from '../../../../core/format/converters';
import { baseUnits, isFahrenheit } from '../../../../core/format/units';
import type { Device } from '../../../../core/store/device-records';
import type { Settings } from '../../../../core/store/records';
import { numberOf } from '../../../../core/values';

export interface LimitUnit {
  unit: string;
  /** Whole numbers are typed. */
  shown: (number: number) => number;
  /** What was not changed stays as exact as it is. */
  stored: (typed: number, before: number) => number;
}

export function limitUnit(kind: Criterion['kind'], converters: Converters): LimitUnit {
  if (kind === 'duration' || kind === 'count') {
    const unit = converters.getLabel(kind === 'duration' ? 'second' : 'ur_dosings');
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
export function limitText(kind: Criterion['kind'], number: number, converters: Converters): string {
  const write = (value: number, unit: string) =>
    `${converters.writeDecimals(Number(value.toFixed(2)))}\u00a0${unit}`;
  if (kind === 'duration') return write(number / 60, converters.getLabel('minutes'));
  if (kind === 'count') return write(number, converters.getLabel('ur_dosings'));
  const measure = converters.measures[kind];
  const value = measure.shown(number);
  return value === undefined ? '' : write(value, measure.unit);
}

const mostSeconds = 6000;

/** What the taxis of the farm can reach: no limit lies further from zero. */
export function furthestLimit(
  kind: Criterion['kind'],
  taxis: readonly Pick<Device, 'settings'>[],
  unit: Settings['temp'],
): number {
  const largest = (name: string) =>
    Math.max(0, ...taxis.map(({ settings }) => numberOf(settings?.[name]) ?? 0)) || 5000;
  if (kind === 'volume') return largest('tank_size');
  if (kind !== 'temperature') return mostSeconds;
  if (isFahrenheit({ temp: unit })) return largest('max_taxi_temp_f');
  return Number(unit) === baseUnits.temp ? largest('max_taxi_temp_c') : 6000;
}
