/** Thermometers around the farm, which its server reads every quarter of an hour. */
import { once } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { chance } from '../../chance.ts';
import { daySeconds } from '../../drinking.ts';
import { recordOf, sentInt } from '../../wire.ts';
import type { Message } from '../../wire.ts';

/** Seconds. */
const every = 900;

/** From -1 to 1 and back, `days` long. */
const wave = (time: number, days: number, from = 0) =>
  Math.sin(((time / daySeconds - from) / days) * 2 * Math.PI);

/** In °C, warmest in the early afternoon. Cold days with frost come every few weeks. */
const outside = (time: number) =>
  3.5 + 4 * wave(time, 13) + 2.5 * wave(time, 5.3) + (3 + wave(time, 7.7)) * wave(time, 1, 0.3);

/** Somebody has left the door open for an hour. */
const isDoorOpen = (time: number) => Math.floor(time / 3600) % 100 === 7;

/** Its battery was empty for two days. */
const isSilent = (time: number) => Math.floor(time / daySeconds) % 16 < 2;

/** What each of them tells; the last one not always. */
const sensors: readonly ((time: number) => number | undefined)[] = [
  outside,
  (time) => 8 + outside(time) * 0.5,
  (time) => 2.5 + outside(time - 3600) * 0.8,
  (time) => (isDoorOpen(time) ? 11 : 17 + 0.6 * wave(time, 1) + 0.5 * wave(time, 6)),
  (time) => (isSilent(time) ? undefined : 12 + 1.5 * wave(time, 11) + 0.8 * wave(time, 3.7)),
];

/** One farm has five, the next one two, and others have none. */
const counts: Readonly<Record<number, number>> = { 1: sensors.length, 2: 2 };

function readingAt({ seed, farm_id }: Barn, timestamp: number): Message {
  const draw = chance(seed, 'sensors', timestamp);
  const values = sensors.slice(0, counts[farm_id] ?? 0).flatMap((read, at) => {
    const value = read(timestamp);
    const shown = value !== undefined && Math.round((value + draw() * 0.4) * 10) / 10;
    return shown === false ? [] : [[`Sensor${at + 1}`, shown]];
  });
  return { timestamp, ...(Object.fromEntries(values) as Message) };
}

const lastTime = (now: number) => Math.floor(now / every) * every;

function tellLast(barn: Barn): void {
  const data = readingAt(barn, lastTime(barn.now()));
  if (barn.farm_id in counts) barn.tell({ event_type: 'EVENT_SHELLY_SENSOR_DATA', data });
}

export const sensorArea: Area = {
  commands: [
    {
      GET_SHELLY_SENSOR_DATA({ barn, command }) {
        const { StartDate, EndDate } = recordOf(command['data']);
        const data: Message[] = [];
        const end = Math.min(sentInt(EndDate), barn.now());
        for (let time = lastTime(sentInt(StartDate)) + every; time <= end; time += every) {
          if (barn.farm_id in counts) data.push(readingAt(barn, time));
        }
        return { answer: 'SUCCESS', data };
      },
    },
  ],
  live(barn, before) {
    if (lastTime(barn.now()) > before.now) tellLast(barn);
  },
  repeats: [once(tellLast)],
};
