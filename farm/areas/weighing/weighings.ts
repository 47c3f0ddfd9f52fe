/** Weighings as scales keep them, and what scales make of them: gains, clusters and months. */
import type { Barn } from '../../barn.ts';
import { chance } from '../../chance.ts';
import { daySeconds, weightOn } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import type { Message } from '../../wire.ts';

export interface Weighing {
  /** Of the scale; the cloud counts on its own. */
  id: number;
  cloud_id?: number;
  mac: string;
  /** Unix seconds. */
  time: number;
  /** Kilograms, from some scales as text; none when the calf stepped down too soon. */
  weight?: number | string;
  container?: number;
  /** Ear tag as 15 digits, where the scale could read one. */
  lom?: string;
  id_unidentified?: string | number;
  id_data: Message;
}

/** Ages at which a calf's weight is looked at, and bounds of weight in kilograms. */
export const controlDays = [28, 56];
export const clusters = [
  [40, 60],
  [60, 80],
  [80, 110],
];

/** Who stands on the scale: mostly an ear tag, else what somebody typed or a colour of the day. */
function identityOf(
  calf: Calf,
  draw: number,
): Pick<Weighing, 'lom' | 'id_data'> & Partial<Weighing> {
  const number = `${calf.CALF_number}`;
  if (draw < 0.02)
    return { id_unidentified: 1, id_data: { id_mode: 'id_temporary', id_temporary: 2 } };
  if (draw < 0.04)
    return { id_unidentified: number, id_data: { id_mode: 'id_number', id_number: number } };
  if (draw < 0.06 || !calf.CALF_lom) {
    const { CALF_iso } = calf;
    return { id_unidentified: CALF_iso, id_data: { id_mode: 'id_iso', id_iso: CALF_iso } };
  }
  return { lom: calf.CALF_lom, id_data: { birth: calf.born * daySeconds } };
}

/** The weighings of a calf that fall between two moments; it comes every so many days. */
export function weighingsBetween(
  { seed }: Barn,
  mac: string,
  calf: Calf,
  everyDays: number,
  after: number,
  until: number,
): Omit<Weighing, 'id'>[] {
  const found: Omit<Weighing, 'id'>[] = [];
  const firstDay = Math.max(calf.attached, Math.floor(after / daySeconds) - everyDays);
  const first = Math.ceil((firstDay - calf.attached) / everyDays);
  for (let at = first; ; at++) {
    const day = calf.attached + at * everyDays;
    const time = day * daySeconds + ((calf.CALF_number * 37) % 1440) * 60;
    if (time > until) return found;
    if (time <= after) continue;
    const draw = chance(seed, mac, calf.seed, at);
    const weight = weightOn(calf, day - calf.born);
    found.push({
      mac,
      time,
      ...(draw() > 0.01 && { weight: draw() < 0.2 ? `${weight}` : weight }),
      ...(draw() < 0.1 && { container: calf.pen }),
      ...identityOf(calf, draw()),
    });
  }
}

interface Weighed {
  id: number;
  mac: string;
  time: number;
  weight: number;
  age: number;
  lom: string;
}

const gain = (from: Weighed, to: Weighed) =>
  Math.round(
    ((to.weight - from.weight) * 1000 * daySeconds) / Math.max(daySeconds, to.time - from.time),
  );

/** The weighings of each calf that was known by its ear tag, oldest first. */
export function byCalf(weighings: readonly Weighing[], births: ReadonlyMap<string, number>) {
  const calves = new Map<string, Weighed[]>();
  for (const { id, mac, time, weight, lom } of weighings.toSorted((a, b) => a.time - b.time)) {
    const born = lom === undefined ? undefined : births.get(lom);
    if (lom === undefined || born === undefined || weight === undefined) continue;
    const own = calves.get(lom) ?? [];
    calves.set(lom, own);
    const age = Math.floor(time / daySeconds) - born;
    own.push({ id, mac, time, weight: Number(weight), age, lom });
  }
  return calves;
}

export function analysed(weighings: readonly Weighed[], born: number): Message {
  const [first] = weighings;
  const last = weighings.at(-1);
  const at = (found: Weighed | undefined) =>
    found && first
      ? { time: found.time, weight: found.weight, dwg: found === first ? 0 : gain(first, found) }
      : { time: 0, weight: 0, dwg: 0 };
  return {
    birth: born * daySeconds,
    deleted: 0,
    weighings: weighings.map(({ id, mac, time, weight, age }, at) => ({
      wNo: at + 1,
      id,
      mac,
      time,
      weight,
      age,
    })),
    analyse: {
      dwg_total: first && last && last !== first ? gain(first, last) : 0,
      dwg_split: weighings.slice(1).map((weighing, place) => ({
        time: weighing.time,
        weight: weighing.weight,
        age: weighing.age,
        dwg: gain(weighings[place] ?? weighing, weighing),
      })),
      cluster: clusters.map(([low = 0, high = 0]) =>
        at(weighings.find(({ weight }) => weight >= low && weight < high)),
      ),
      control: Object.fromEntries(
        controlDays.map((day) => [day, at(weighings.find(({ age }) => Math.abs(age - day) < 7))]),
      ),
    },
  };
}

const mean = (values: readonly number[]) =>
  values.length ? Math.round((values.reduce((a, b) => a + b, 0) / values.length) * 10) / 10 : 0;

/** Means of all weighings, month by month, for the months in which calves were weighed. */
export function months(calves: Iterable<readonly Weighed[]>, now: number): Message {
  const weighings = [...calves].flatMap((own) =>
    own.map((weighing, at) => ({
      ...weighing,
      dwg: at > 0 ? gain(own[at - 1] ?? weighing, weighing) : 0,
    })),
  );
  const group = (members: typeof weighings) => {
    const gains = members.filter(({ dwg }) => dwg > 0).map(({ dwg }) => dwg);
    return {
      weight_avg: mean(members.map(({ weight }) => weight)),
      weight_cnt: members.length,
      dwg_avg: mean(gains),
      dwg_cnt: gains.length,
    };
  };
  const date = new Date(now * 1000);
  const begin = (back: number) => Date.UTC(date.getUTCFullYear(), date.getUTCMonth() - back) / 1000;
  const periods = [0, 1, 2, 3].flatMap((back) => {
    const [start, end] = [begin(back), begin(back - 1)];
    const own = weighings.filter(({ time }) => time >= start && time < end);
    if (own.length === 0) return [];
    const gains = own.filter(({ dwg }) => dwg > 0).map(({ dwg }) => dwg);
    const average = mean(gains);
    const weights = own.map(({ weight }) => weight).sort((a, b) => a - b);
    const analyse = {
      overview: { cnt: own.length, min: weights[0], max: weights.at(-1) },
      dwg_total: {
        avg: average,
        std: Math.round(Math.sqrt(mean(gains.map((dwg) => (dwg - average) ** 2)))),
      },
      cluster: clusters.map(([low = 0, high = 0]) =>
        group(own.filter(({ weight }) => weight >= low && weight < high)),
      ),
      control: Object.fromEntries(
        controlDays.map((day) => [day, group(own.filter(({ age }) => Math.abs(age - day) < 7))]),
      ),
    };
    return [[`${start}`, { start, end, analyse, data: { dwg_total: gains } }] as const];
  });
  return { cluster: clusters, overview_absolute: Object.fromEntries(periods) };
}
