/** The timers of the taxis: when one heats or pasteurises its milk by itself. */
import { each, stateOfEach } from '../../area.ts';
import type { Area, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { macsOf, taxisOf } from './taxis.ts';
import type { Taxi } from './taxis.ts';

/** `state`: 0 off, 1 starts then, 2 is done by then. `process`: 0 pasteurises, 2 heats. */
const timer = (
  taxi_id: string,
  timer_number: number,
  time: string,
  state: number,
  process: number,
) => ({
  timer_number,
  taxi_id,
  time,
  utc_timestamp: secondsOf(time),
  state,
  process,
  temp_c: 40,
  temp_f: 104,
  simulate_level: 100_000,
  simulate_start_temp: 32,
});

function secondsOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(sentInt);
  return hours * 3600 + minutes * 60;
}

const timersOf = stateOfEach(macsOf, (_, mac): Message[] => [
  timer(mac, 1, '05:30', 2, 0),
  timer(mac, 2, '16:30', 2, 2),
  timer(mac, 3, '20:00', 0, 0),
]);

/** How fast a tank of that size warms and cools. */
const tank_settings = {
  250: {
    heat_table: [
      [0, 40, 0, 0, 125, 0.02, -3, 130],
      [0, 40, 0, 125, 250, 0.03, -5, 220],
      [40, 75, 0, 0, 125, 0.01, -2, 100],
      [40, 75, 0, 125, 250, 0.02, -3, 180],
    ],
    delta_t: 2,
  },
};

function timersFor(barn: Barn, command: Message) {
  const pvn4_taxi_id = sentText(command['pvn4_taxi_id']);
  const timer = timersOf(barn).get(pvn4_taxi_id);
  return timer && { pvn4_taxi_id, velmora: command['velmora'], data: { timer, tank_settings } };
}

function tellTimers(barn: Barn, { mac, velmora }: Pick<Taxi, 'mac' | 'velmora'>): void {
  barn.tell({ cmd: 'EVENT_pvn4_timer', ...timersFor(barn, { pvn4_taxi_id: mac, velmora }) });
}

export const taxiTimerArea: Area = {
  commands: [
    {
      GET_pvn4_timer: ({ barn, command }: Request) => timersFor(barn, command),
    },
    managed('pvn/pvn_timer', {
      SET_pvn4_timer({ barn, command }) {
        const found = timersFor(barn, command);
        const wanted = recordOf(command['data']);
        const timer = found?.data.timer.find(
          (one) => one['timer_number'] === wanted['timer_number'],
        );
        if (!timer) return { message: 'ERROR' };
        Object.assign(timer, wanted, { utc_timestamp: secondsOf(sentText(wanted['time'])) });
        barn.tell({ cmd: 'EVENT_pvn4_timer', ...found });
        return { message: 'SUCCESS' };
      },
    }),
  ],
  repeats: [each(taxisOf, tellTimers)],
};
