/** Weighing stations: their weighings, and what they make of them. */
import type { Area, Commands, Request } from '../area.ts';
import type { Barn } from '../barn.ts';
import { daySeconds, weightOn } from '../drinking.ts';
import type { Calf } from '../herd.ts';
import { recordOf, textOf } from '../wire.ts';
import type { Message } from '../wire.ts';
import type { Device } from './devices.ts';

/** Days between two weighings of a calf, and ages at which its weight is looked at. */
const everyDays = 14;
const controlDays = [28, 56];
const clusters = [
  [40, 60],
  [60, 80],
  [80, 110],
];

const isCloudServed = (scale: Device) =>
  recordOf(scale.settings['v_internet_cloud'])['value'] === 1;

/**
 * The scales whose data are asked for: one by its MAC, or under "CLOUD" all those that keep their
 * weighings there.
 */
function scalesOf(barn: Barn, pj: string): Device[] {
  const scales = Object.values(barn.devices)
    .flatMap(({ devices }) => Object.values(devices ?? {}))
    .filter(({ type }) => type === 'PJ');
  return pj === 'CLOUD'
    ? scales.filter(isCloudServed)
    : scales.filter((scale) => scale.device_mac === pj && !isCloudServed(scale));
}

/** A scale weighs the calves of its own server, as far as they have an ear tag. */
const weighedBy = ({ calves }: Barn, { velmora }: Device) =>
  [...calves.values()].filter(
    (calf) => calf.CALF_lom && calf.feeder.address['velmora'] === velmora,
  );

interface Weighing {
  wNo: number;
  id: number;
  mac: string;
  /** Unix seconds. */
  time: number;
  /** Kilograms. */
  weight: number;
  age: number;
}

function weighingsOf(calf: Calf, { device_mac }: Device, today: number): Weighing[] {
  const count = Math.floor((today - calf.attached) / everyDays) + 1;
  return Array.from({ length: count }, (_, at) => {
    const day = calf.attached + at * everyDays;
    const age = day - calf.born;
    const time = day * daySeconds + 30000 + (calf.CALF_number % 200) * 60;
    const id = calf.CALF_number * 100 + at + 1;
    return { wNo: at + 1, id, mac: device_mac, time, weight: weightOn(calf, age), age };
  });
}

const gain = (from: Weighing, to: Weighing) =>
  Math.round(
    ((to.weight - from.weight) * 1000 * daySeconds) / Math.max(daySeconds, to.time - from.time),
  );

function analysed(calf: Calf, scale: Device, today: number): Message {
  const weighings = weighingsOf(calf, scale, today);
  const [first] = weighings;
  const last = weighings.at(-1);
  const at = (found: Weighing | undefined) =>
    found && first
      ? { time: found.time, weight: found.weight, dwg: found === first ? 0 : gain(first, found) }
      : { time: 0, weight: 0, dwg: 0 };
  return {
    birth: calf.born * daySeconds,
    deleted: 0,
    weighings,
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

/** Means of all weighings, month by month. */
function analysis(barn: Barn, scales: Device[]): Message {
  const today = barn.clock.day;
  const weighings = scales.flatMap((scale) =>
    weighedBy(barn, scale).flatMap((calf) => {
      const all = weighingsOf(calf, scale, today);
      return all.map((weighing, at) => ({
        ...weighing,
        dwg: at > 0 ? gain(all[at - 1] ?? weighing, weighing) : 0,
      }));
    }),
  );
  const mean = (values: number[]) =>
    values.length ? Math.round((values.reduce((a, b) => a + b) / values.length) * 10) / 10 : 0;
  const months = [0, 1, 2].map((back) => {
    const date = new Date(barn.now() * 1000);
    const [start, end] = [0, 1].map(
      (next) => Date.UTC(date.getUTCFullYear(), date.getUTCMonth() - back + next) / 1000,
    );
    const own = weighings.filter(({ time }) => time >= (start ?? 0) && time < (end ?? 0));
    const gains = own.filter(({ dwg }) => dwg > 0).map(({ dwg }) => dwg);
    const average = mean(gains);
    const group = (members: typeof own) => ({
      weight_avg: mean(members.map(({ weight }) => weight)),
      weight_cnt: members.length,
      dwg_avg: mean(members.filter(({ dwg }) => dwg > 0).map(({ dwg }) => dwg)),
      dwg_cnt: members.filter(({ dwg }) => dwg > 0).length,
    });
    const weights = own.map(({ weight }) => weight);
    const analyse = {
      overview: { cnt: own.length, min: Math.min(...weights), max: Math.max(...weights) },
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
    return [`${start}`, { start, end, analyse, data: { dwg_total: gains } }];
  });
  return { cluster: clusters, overview_absolute: Object.fromEntries(months) as Message };
}

const colours = ['#e30613', '#3C85C9', '#449f6f', '#fab459'];
const weighingConfig = {
  temporaryIds: colours.map((colour, at) => ({
    id: at + 1,
    name: `${at + 1}`,
    colour,
    active: true,
    current_usage: false,
  })),
};

/** Scales answer with `mqtt_return`: 0 is done. */
const fromScale =
  (answer: (scales: Device[], barn: Barn, pj: string, data: Message) => unknown) =>
  ({ barn, command }: Request): Message => {
    const pj = textOf(command['pj']);
    const data = answer(scalesOf(barn, pj), barn, pj, recordOf(command['data']));
    return { mqtt_return: 0, data };
  };

const commands: Commands = {
  'pj_api:list_weighing': fromScale((scales, barn) => {
    const list = scales.flatMap((scale) =>
      weighedBy(barn, scale).flatMap((calf) =>
        weighingsOf(calf, scale, barn.clock.day).map(({ id, mac, time, weight }) => ({
          id,
          ...(isCloudServed(scale) && { cloud_id: 100000 + id }),
          mac,
          time,
          weight,
          lom: calf.CALF_lom,
          id_data: { id_mode: 'id_number', id_number: `${calf.CALF_number}` },
        })),
      ),
    );
    return { action: 'replace', list: list.sort((a, b) => b.time - a.time) };
  }),

  'pj_api:weighing_config': fromScale((scales, _, pj) =>
    pj === 'CLOUD'
      ? Object.fromEntries(scales.map(({ device_mac }) => [device_mac, weighingConfig]))
      : weighingConfig,
  ),

  'pj_analyse:list_calves': fromScale((scales, barn) => ({
    list: scales.flatMap((scale) => weighedBy(barn, scale).map(({ CALF_lom }) => CALF_lom)),
  })),

  'pj_analyse:list_calves_analysed': fromScale((scales, barn, _, { list }) => {
    const wanted = Array.isArray(list) ? new Set<unknown>(list) : undefined;
    const calves = scales.flatMap((scale) =>
      weighedBy(barn, scale)
        .filter(({ CALF_lom }) => wanted?.has(CALF_lom) ?? true)
        .map((calf) => [calf.CALF_lom, analysed(calf, scale, barn.clock.day)]),
    );
    return { list: Object.fromEntries(calves) as Message };
  }),

  'pj_analyse:weighing_analyse': fromScale((scales, barn) => analysis(barn, scales)),

  'dataprovider:config': fromScale((scales, _, pj) => {
    const setting = (value: number) => ({ valid: 1, value });
    const control = controlDays.flatMap((age, at) => [
      [`v_Control${at + 1}_active`, setting(1)],
      [`v_Control${at + 1}_age`, setting(age)],
    ]);
    return {
      data: {
        // The cloud answers 1 when it serves a scale, a scale when the cloud serves it.
        v_internet_cloud: setting((pj === 'CLOUD') === scales.length > 0 ? 1 : 0),
        v_Cluster_active: setting(1),
        ...(Object.fromEntries(control) as Message),
      },
    };
  }),
};

export const scaleArea: Area = { commands: [commands] };
