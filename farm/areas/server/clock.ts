/** The clock of each server: its time zone, and who sets it. */
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { whenShown } from '../../clock.ts';
import { managed } from '../../rights.ts';
import { recordOf, sentInt, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { eachServer, isWhole, ofEachServer, tellOfServer } from './servers.ts';

interface ServerClock {
  timezone: string;
  ntp: number;
  /** Seconds by which it is ahead of the right time. */
  ahead: number;
}

const clocks = ofEachServer(({ timezone }): ServerClock => ({ timezone, ntp: 1, ahead: 0 }));

const zonesOf = ({ timezone }: Barn) => [
  ...new Set([timezone, 'America/Chicago', 'Europe/Berlin', 'Europe/Dublin', 'Pacific/Auckland']),
];

function recordFor(barn: Barn, { timezone, ntp, ahead }: ServerClock): Message {
  const timestamp = barn.now() + ahead;
  // The Swedish form is the ISO form.
  const datetime = new Date(timestamp * 1000).toLocaleString('sv-SE', { timeZone: timezone });
  return {
    datetime: { datetime, format: 'Y-m-d H:i:s' },
    timezone: { timezone, source: 'user' },
    timezones: zonesOf(barn),
    v_ntp: { value: ntp, pool: 'pool.example' },
    timestamp,
  };
}

function tell(barn: Barn, velmora: string): void {
  const own = clocks.all(barn).get(velmora);
  const data = own && recordFor(barn, own);
  if (data) tellOfServer(barn, velmora, { cmd: 'EVENT_DATE_TIME_SETTINGS', data });
}

export const clockArea: Area = {
  commands: [
    {
      GET_DATE_TIME_SETTINGS: clocks.answer((own, { barn }) => ({
        message: 'SUCCESS',
        data: recordFor(barn, own),
      })),
    },
    managed('settings/settings_date_time', {
      SET_DATE_TIME_SETTINGS: clocks.answer((own, { barn, command, velmora }) => {
        const known = recordFor(barn, own);
        const sent = recordOf(command['data']);
        const parts = ['datetime', 'timezone', 'v_ntp'];
        const arrived = parts.every((part) => isWhole(recordOf(known[part]), sent[part]));
        const timezone = sentText(recordOf(sent['timezone'])['timezone']);
        const datetime = sentText(recordOf(sent['datetime'])['datetime']);
        const wall = /^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/.test(datetime)
          ? Date.parse(`${datetime.replace(' ', 'T')}Z`) / 1000
          : Number.NaN;
        if (!arrived || !zonesOf(barn).includes(timezone) || Number.isNaN(wall)) {
          return { message: 'ERROR' };
        }
        const ntp = sentInt(recordOf(sent['v_ntp'])['value']);
        const time = whenShown(wall, timezone);
        Object.assign(own, { timezone, ntp, ahead: ntp ? 0 : time - barn.now() });
        tell(barn, velmora);
        return { message: 'SUCCESS' };
      }),
    }),
  ],
  repeats: [eachServer(tell)],
};
