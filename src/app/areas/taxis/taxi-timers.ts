/** The timers of a milk taxi: when it begins by itself to heat or pasteurise, or is done with it. */
import type { LabelKey } from '../../core/format/label-keys';
import type { Device } from '../../core/store/device-records';
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import { intOf, listOf, recordOf, textOf } from '../../core/values';

export interface TaxiTimer {
  /** Hours and minutes. */
  time: string;
  /** The same in seconds since midnight. */
  utc_timestamp: number;
  /** 0: off, 1: begins then, 2: is done by then. */
  state: number;
  /** 2 heats; the others pasteurise, each by a programme of its own. */
  process?: number;
}

export function readTimers(data: unknown): TaxiTimer[] {
  return listOf(recordOf(data)['timer']).map((value) => {
    const { time, utc_timestamp, state, process } = recordOf(value);
    return {
      time: textOf(time) ?? '',
      utc_timestamp: intOf(utc_timestamp) ?? 0,
      state: intOf(state) ?? 0,
      process: intOf(process),
    };
  });
}

export const getTimers = ({
  taxi_id,
  velmora,
}: Pick<Device, 'taxi_id' | 'velmora'>): Command<TaxiTimer[]> => ({
  message: { cmd: 'GET_pvn4_timer', pvn4_taxi_id: taxi_id, velmora },
  isDone: saysNoError,
  read: readTimers,
});

export interface NextTimer extends TaxiTimer {
  /** Its time has passed today. */
  isTomorrow: boolean;
}

/** Those that are on, in the order in which they come. `now` is in seconds since midnight. */
export function nextTimers(timers: readonly TaxiTimer[], now: number): NextTimer[] {
  return timers
    .filter(({ state }) => state !== 0)
    .map((timer) => ({ ...timer, isTomorrow: timer.utc_timestamp < now }))
    .sort(
      (a, b) => Number(a.isTomorrow) - Number(b.isTomorrow) || a.utc_timestamp - b.utc_timestamp,
    );
}

/** Named by amount and temperature: in litres, and for those who count in another unit. */
const programmes: Partial<Record<number, readonly [litres: LabelKey, others: LabelKey]>> = {
  0: ['pa_63_35', 'pa_146_35'],
  1: ['wb_60_60', 'wb_140_60'],
  3: ['wb_60_70', 'wb_140_70'],
};

const litres = 9;

export function programmeOf(process: number, volume: unknown): LabelKey | undefined {
  return programmes[process]?.[intOf(volume) === litres ? 0 : 1];
}

/** All that a taxi can do by itself, each named by the unit in which the farm measures temperatures. */
export const workOf = (process: number, isFahrenheit: boolean): LabelKey | undefined =>
  process === 2 ? 'heizen' : programmes[process]?.[isFahrenheit ? 1 : 0];
