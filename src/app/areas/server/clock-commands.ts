/** The clock of the farm server that the app speaks with. */
import type { Command } from '../../core/transport/ask';
import { saysNoError } from '../../core/transport/protocol';
import type { ServerAddress } from './addressing';
import { isSet, listOf, recordOf, textOf, type UnknownRecord } from '../../core/values';

/** The three records of the server go back with whatever else they hold. */
export interface ClockSettings extends ServerAddress {
  /** Local date and time: "2027-01-02 07:12:33". */
  readonly datetime: UnknownRecord;
  readonly timezone: UnknownRecord;
  /** Its `value` is 1 when date and time come from a time server. */
  readonly v_ntp: UnknownRecord;
  readonly timezones: readonly string[];
}

/** Through the cloud the reply names the server that was asked. */
export function readClock(data: unknown, { velmora }: ServerAddress): ClockSettings {
  const { datetime, timezone, v_ntp, timezones } = recordOf(data);
  return {
    velmora,
    datetime: recordOf(datetime),
    timezone: recordOf(timezone),
    v_ntp: recordOf(v_ntp),
    timezones: listOf(timezones).flatMap((zone) => textOf(zone) ?? []),
  };
}

export const getClock = (): Command<ClockSettings> => ({
  message: { cmd: 'GET_DATE_TIME_SETTINGS' },
  isDone: ({ data }) => isSet(data),
  read: readClock,
});

export const setClock = ({
  datetime,
  timezone,
  v_ntp,
}: Pick<ClockSettings, 'datetime' | 'timezone' | 'v_ntp'>): Command => ({
  message: { cmd: 'SET_DATE_TIME_SETTINGS', data: { datetime, timezone, v_ntp } },
  isDone: saysNoError,
});
