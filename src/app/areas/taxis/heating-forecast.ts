/** How warm the milk of a taxi will be at which time, as its farm server knows the tank. */
import { listOf, numberOf, recordOf } from '../../core/values';

/** Between two temperatures and two fill levels: how long it takes to cool by 1 °C. */
interface CoolingRow {
  /** °C. */
  from: number;
  to: number;
  /** Litres. */
  least: number;
  most: number;
  /** Seconds at temperature t: at² + bt + c. */
  factors: readonly [a: number, b: number, c: number];
}

export interface Tank {
  cooling: readonly CoolingRow[];
  /** A litre takes 1 / heating seconds for each °C. */
  heating: number;
}

export const readTanks = (data: unknown): Record<string, Tank> =>
  Object.fromEntries(
    Object.entries(recordOf(data)).map(([size, tank]) => {
      const { heat_table, delta_t } = recordOf(tank);
      const cooling = listOf(heat_table).map((row): CoolingRow => {
        const [from = NaN, to = NaN, , least = NaN, most = NaN, a = 0, b = 0, c = 0] =
          listOf(row).map(numberOf);
        return { from, to, least, most, factors: [a, b, c] };
      });
      return [size, { cooling, heating: numberOf(delta_t) ?? 0 }];
    }),
  );

/** What a taxi is to do. Temperatures in °C. */
export interface HeatingTask {
  process: number;
  /** What the milk is brought to. */
  target: number;
  /** What it has now. */
  start: number;
  litres: number;
}

/** Programmes that keep the milk at one temperature for some minutes, and then cool it. */
const programmes: Partial<Record<number, { heat: number; hold: number; warmestEnd: number }>> = {
  0: { heat: 63.4, hold: 35, warmestEnd: 63 },
  1: { heat: 60, hold: 60, warmestEnd: 60 },
  3: { heat: 60, hold: 70, warmestEnd: 60 },
};

export type HeatingMoment = 'start' | 'heated' | 'end_of_heating' | 'end';

export interface HeatingPoint {
  /** From 0 to 100; the programme runs from 5 to 95. */
  place: number;
  /** °C. */
  temperature: number;
  /** Nothing before and after the programme. */
  moment?: HeatingMoment;
  /** Since its start. */
  minutes: number;
}

const least = { litres: 20, temperature: 20 };

/** Nothing where the tank is not known, or where the taxi would not begin. */
export function forecastOf(task: HeatingTask, tank?: Tank): HeatingPoint[] | undefined {
  const { process, target, start, litres } = task;
  if (!tank || !(tank.heating > 0) || !(target > 0)) return undefined;
  if (!(litres >= least.litres && start >= least.temperature)) return undefined;

  const programme = programmes[process];
  const heat = programme?.heat ?? target;
  const end = Math.min(target, programme?.warmestEnd ?? target);
  const warming = Math.max(0, (litres * (heat - start)) / tank.heating) / 60;
  const held = warming + (programme?.hold ?? 0);
  const whole = held + secondsToCool(heat, end, litres, tank) / 60;
  const placeOf = (minutes: number) => 5 + Math.floor((90 / whole) * minutes);
  return [
    { place: 0, temperature: start, minutes: 0 },
    { place: 5, temperature: start, moment: 'start', minutes: 0 },
    ...(programme
      ? ([
          { place: placeOf(warming), temperature: heat, moment: 'heated', minutes: warming },
          { place: placeOf(held), temperature: heat, moment: 'end_of_heating', minutes: held },
        ] as const)
      : []),
    { place: 95, temperature: end, moment: 'end', minutes: whole },
    { place: 100, temperature: end, minutes: whole },
  ];
}

/** Degree by degree. Where rows overlap, each adds its part. */
function secondsToCool(heat: number, end: number, litres: number, { cooling }: Tank): number {
  let seconds = 0;
  for (let t = heat; t > end; t--) {
    for (const { from, to, least, most, factors } of cooling) {
      const [a, b, c] = factors;
      const fits = least <= litres && litres <= most && from <= t && t <= to;
      if (fits) seconds += a * t * t + b * t + c;
    }
  }
  return seconds;
}

/** A clock time, so many minutes later or earlier, on whichever day that is. */
export function clockAfter(time: string, minutes: number): string {
  const [hours = 0, minute = 0] = time.split(':').map(Number);
  const all = (((Math.trunc(minutes) + 60 * hours + minute) % 1440) + 1440) % 1440;
  return [Math.floor(all / 60), all % 60].map((part) => String(part).padStart(2, '0')).join(':');
}
