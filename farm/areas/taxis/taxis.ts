/** Milk taxis: the boxes they feed, the process that runs, and how they keep in step with the server. */
import { each, stateOf, stateOfEach } from '../../area.ts';
import type { Area, Commands, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance } from '../../chance.ts';
import { beginnings } from '../../clock.ts';
import type { Clock } from '../../clock.ts';
import { daySeconds } from '../../drinking.ts';
import type { Message } from '../../wire.ts';
import { machinesIn } from '../machines/devices.ts';
import { boxEvent, boxEvents, eventsEvery } from './box-events.ts';

export interface Box {
  box_id: number;
  box_number: number;
  /** Calves in it. */
  number: number;
  buckets: number;
  curve: number;
  /** Day of birth of its calves, in days since 1970. */
  born: number;
  life_ids: { life_id: string; active: boolean; time_added: number }[];
  appetite: number;
}

export interface Taxi {
  mac: string;
  velmora: string;
  /** Counted from 0; each taxi works a little later than the one before. */
  place: number;
  /** So many boxes it can feed in one round. */
  stops: number;
  boxes: Box[];
  /** Boxes that it does not feed: 0 is out of use, 1 is empty. */
  idle: { box_number: number; status: 0 | 1 }[];
}

const devicesOf = (barn: Barn) => machinesIn(barn).filter(({ type }) => type === 'PVN4');

/** It brings the boxes along that it feeds. */
function newTaxi(barn: Barn, mac: string, place: number): Taxi {
  const { seed, size, clock, when } = barn;
  const velmora = devicesOf(barn).find(({ device_mac }) => device_mac === mac)?.velmora ?? '';
  const [count, stride] = size === 'large' ? [300, 1000] : [14, 100];
  const draw = chance(seed, mac);
  const boxes = Array.from({ length: count }, (_, at): Box => {
    const number = at % 4 === 3 ? 2 : 1;
    const born = clock.day - between(draw, 2, 14);
    const life_ids = Array.from({ length: number }, (_, calf) => ({
      life_id: `276000${140000000 + (place * stride + at) * 10 + calf}`,
      active: true,
      time_added: when(born),
    }));
    const box_id = (place + 1) * stride + at + 1;
    const box = { box_id, box_number: at + 1, number, buckets: number, curve: 1 + (at % 2) };
    return { ...box, born, life_ids, appetite: 0.8 + draw() * 0.2 };
  });
  const idle = ([1, 1, 0] as const).map((status, at) => ({ box_number: count + at + 1, status }));
  return { mac, velmora, place, stops: count, boxes, idle };
}

const everOf = stateOfEach((barn) => devicesOf(barn).map(({ device_mac }) => device_mac), newTaxi);

/** Those that still belong to the farm. */
export const taxisOf = (barn: Barn): Taxi[] =>
  [...everOf(barn).values()].filter(({ mac, velmora }) => barn.devices[velmora]?.devices?.[mac]);

export const macsOf = (barn: Barn) => taxisOf(barn).map(({ mac }) => mac);

export const boxesOf = (barn: Barn) =>
  taxisOf(barn).flatMap((taxi) => taxi.boxes.map((box) => ({ taxi, box })));

/** The working day of a taxi: what, when and for how long, in minutes. */
const plan = [
  { type: 'Pasteurisieren', start: 300, length: 45, output: 0x228 },
  { type: 'Fuettern', start: 390, length: 60, output: 0x398 },
  { type: 'Reinigen', start: 480, length: 20, output: 0x2217 },
  { type: 'Kuehlen', start: 720, length: 40, output: 0x248 },
  { type: 'Heizen', start: 960, length: 40, output: 0x228 },
  { type: 'Fuettern', start: 1020, length: 60, output: 0x398 },
  { type: 'Reinigen', start: 1110, length: 20, output: 0x2217 },
] as const;
export type TaxiWork = (typeof plan)[number]['type'];

/** One piece of work of a taxi, by the time of the farm. */
export interface Run {
  taxi: Taxi;
  process_id: number;
  type: TaxiWork;
  /** Unix seconds. */
  start: number;
  end: number;
}

/** What a taxi does on one day. */
export function runsOn(taxi: Taxi, day: number, { when }: Barn): Run[] {
  return plan.map(({ type, start, length }, step) => {
    const began = when(day, (start + taxi.place * 10) * 60);
    return { taxi, process_id: day * 10 + step, type, start: began, end: began + length * 60 };
  });
}

const feedings = plan.filter(({ type }) => type === 'Fuettern');
/** Seconds. */
const feedingTime = 3600;
const minutes = ({ place }: Taxi, { seconds }: Clock) => seconds / 60 - place * 10;

const stepOf = (taxi: Taxi, clock: Clock) =>
  plan.findIndex(({ start, length }) => {
    const time = minutes(taxi, clock);
    return time >= start && time < start + length;
  });

/** Nothing while the taxi rests. The same step of another day is another process. */
function processIdOf(taxi: Taxi, clock: Clock): number | undefined {
  const step = stepOf(taxi, clock);
  return step < 0 ? undefined : clock.day * 10 + step;
}

export const isFeeding = (taxi: Taxi, clock: Clock): boolean =>
  plan[stepOf(taxi, clock)]?.type === 'Fuettern';

/** The process that runs on a taxi, with a reading for every minute so far. */
function processOf(taxi: Taxi, clock: Clock): Message | undefined {
  const step = plan[stepOf(taxi, clock)];
  if (!step) return undefined;
  const passed = Math.round((minutes(taxi, clock) - step.start) * 60);
  const start = clock.now - passed;
  return {
    process_id: processIdOf(taxi, clock),
    type: step.type,
    start,
    time_remaining: step.length * 60 - passed,
    process_data: Array.from({ length: Math.floor(passed / 60) + 1 }, (_, minute) => ({
      timestamp: start + minute * 60,
      ...tankAt(step.type, minute / step.length),
    })),
  };
}

/** Fill level and temperature after a part of a process. */
export function tankAt(type: string, part: number) {
  const pressure = type === 'Fuettern' ? Math.round(200 * (1 - part)) : 200;
  const [from, to] = { Pasteurisieren: [20, 63], Kuehlen: [38, 6], Heizen: [6, 40] }[type] ?? [
    39, 39,
  ];
  return {
    pressure,
    pot_c: Math.round(((from ?? 0) + ((to ?? 0) - (from ?? 0)) * part) * 10) / 10,
  };
}

/** A taxi's own report on its outputs, its radio link and its tank, as it was at the full minute. */
function reportOf(taxi: Taxi, clock: Clock): Message {
  const step = plan[stepOf(taxi, clock)];
  const part = step ? (Math.floor(minutes(taxi, clock)) - step.start) / step.length : 0;
  return {
    output: `0x${(step?.output ?? 0).toString(16).padStart(4, '0')}`,
    input: step?.type === 'Fuettern' ? '0x00' : '0x01',
    rssi: 72 - taxi.place * 31,
    lqi: 92 - taxi.place * 11,
    ...(step ? tankAt(step.type, part) : { pressure: 0, pot_c: 18 }),
  };
}

/** ml a day. Before its calves there were others in the box. */
export function targetOf({ number, born }: Box, day: number): number {
  const age = (((day - born) % 30) + 30) % 30;
  return number * Math.min(8000, 5000 + age * 300);
}

/** What somebody has found in the buckets after a feeding, in ml, by box and process. */
export const remaindersOf = stateOf(() => new Map<string, number>());
export const dosingKey = ({ box_id }: Box, process_id: number) => `${box_id}_${process_id}`;

/** When a box gets its milk in a round that begins then. What happens to other boxes changes nothing. */
export function dosedAt({ mac, stops }: Taxi, box: Box, process_id: number, start: number): number {
  const pause = Math.floor((feedingTime - 120) / stops);
  const draw = chance('dosed at', mac, process_id, box.box_id);
  const stop = (box.box_number - 1) % stops;
  return start + 60 + stop * pause + between(draw, 0, Math.min(40, pause - 1));
}

/** What a box gets in one round, in ml, and what is found in it afterwards. */
export function portionOf(barn: Barn, box: Box, process_id: number) {
  const target = targetOf(box, Math.floor(process_id / 10)) / 2;
  const isShort = chance('portion', box.box_id, process_id)() < 0.1;
  const entered = remaindersOf(barn).get(dosingKey(box, process_id));
  return {
    target,
    given: Math.round(target * (isShort ? 0.6 : 1)),
    remaining: entered ?? Math.round((target * (1 - box.appetite)) / 10) * 10,
    isEntered: entered !== undefined,
  };
}

export const temperatureOf = ({ box_number }: Box) =>
  Math.round((41 - ((box_number - 1) % 14) * 0.15) * 10) / 10;

const sumOf = (values: readonly number[]) => values.reduce((sum, value) => sum + value, 0);

/** Those that feed, by their process. */
const roundsOn = (day: number, count = feedings.length) =>
  feedings.slice(0, count).map((step) => day * 10 + plan.indexOf(step));

/** A feeding counts as drunk until somebody enters what was left, or the next one is over. */
function milkOf(barn: Barn, box: Box, rounds: readonly number[], newest: number) {
  const portions = rounds.map((process_id) => portionOf(barn, box, process_id));
  const known = portions.filter(({ isEntered }, at) => isEntered || rounds[at] !== newest);
  return {
    target: sumOf(portions.map(({ target }) => target)),
    given: sumOf(portions.map(({ given }) => given)),
    validated: sumOf(known.map(({ given }) => given)),
    remaining: sumOf(known.map(({ remaining }) => remaining)),
  };
}

export function boxRecord(barn: Barn, taxi: Taxi, box: Box): Message {
  const { clock } = barn;
  const { box_id, box_number, number, buckets, curve, life_ids, born } = box;
  const time = minutes(taxi, clock);
  const over = feedings.filter(({ start, length }) => time >= start + length).length;
  const [ofToday, ofYesterday] = [roundsOn(clock.day, over), roundsOn(clock.day - 1)];
  const newest = ofToday.at(-1) ?? ofYesterday.at(-1) ?? 0;
  const days = clock.day - born;
  const earlier = Array.from({ length: Math.max(0, days - 1) }, (_, at) => roundsOn(born + 1 + at));
  const today = milkOf(barn, box, ofToday, newest);
  const yesterday = milkOf(barn, box, ofYesterday, newest);
  const sum = milkOf(barn, box, [...earlier.flat(), ...ofToday], newest);
  const consumed = sum.given - sum.remaining;
  const temperature = temperatureOf(box);
  const start = runsOn(taxi, Math.floor(newest / 10), barn)[newest % 10]?.start ?? 0;
  return {
    box_id,
    box_number,
    number,
    buckets,
    curve,
    life_ids,
    taxi_id: taxi.mac,
    age: days,
    birth: born * daySeconds,
    time_activate: barn.when(born + 1),
    last_action: dosedAt(taxi, box, newest, start),
    last_action_temp: temperature,
    amount_target: targetOf(box, clock.day),
    amount_consumed: today.given - today.validated,
    amount_consumed_validated: today.validated,
    amount_remaining: today.remaining,
    amount_target_yesterday: yesterday.target,
    amount_consumed_yesterday: yesterday.given - yesterday.validated,
    amount_consumed_validated_yesterday: yesterday.validated,
    amount_remaining_yesterday: yesterday.remaining,
    figures_by_label: {
      milk_target_sum: sum.target,
      milk_is_sum: sum.given,
      milk_consumed_sum: consumed,
      milk_avg: Math.round(consumed / Math.max(1, days)),
      target_perc: sum.target ? Math.round((consumed / sum.target) * 100) : 0,
      temperature_avg: temperature,
      temperature_min: temperature,
      temperature_max: temperature,
      number_of_dosings: earlier.length * 2 + over,
      days_consuming: days,
    },
  };
}

/** Taxis belong to one on-farm server, which puts its id on every answer about them. */
export const ofServer =
  (data: (taxis: Taxi[], barn: Barn) => unknown) =>
  ({ barn, command }: Request): Message => {
    const velmora = command['velmora'] ?? taxisOf(barn)[0]?.velmora;
    const taxis = taxisOf(barn).filter((taxi) => taxi.velmora === velmora);
    // A server without taxis sends no data: an empty answer would wipe those of the others.
    return { message: 'SUCCESS', velmora, ...(taxis[0] && { data: data(taxis, barn) }) };
  };

const byTaxi = (taxis: Taxi[], value: (taxi: Taxi) => Message | undefined): Message =>
  Object.fromEntries(taxis.map((taxi) => [taxi.mac, value(taxi)]));

const commands: Commands = {
  GET_pvn4_boxes: ofServer((taxis, barn) =>
    taxis.flatMap((taxi) => taxi.boxes.map((box) => boxRecord(barn, taxi, box))),
  ),
  GET_pvn4_last_boxes_events: ofServer((taxis, barn) =>
    taxis.flatMap((taxi) => boxEvents(barn, taxi)),
  ),
  GET_pvn4_processes: ofServer((taxis, { clock }) =>
    byTaxi(taxis, (taxi) => processOf(taxi, clock)),
  ),
  GET_pvn4_swget: ofServer((taxis, { clock }) => byTaxi(taxis, (taxi) => reportOf(taxi, clock))),
};

export function tellOfBox(barn: Barn, taxi: Taxi, box: Box): void {
  const { velmora } = taxi;
  barn.tell({ cmd: 'EVENT_pvn4_box', velmora, data: boxRecord(barn, taxi, box) });
}

function tellReport(barn: Barn, taxi: Taxi): void {
  const data = reportOf(taxi, barn.clock);
  const event = { cmd: 'EVENT_pvn4_swget', velmora: taxi.velmora, pvn4_taxi_id: taxi.mac };
  barn.tell({ ...event, data });
}

/** Tells what changed on the taxis between two moments. */
function tellOfTaxis(barn: Barn, before: Clock): void {
  const { clock } = barn;
  for (const taxi of taxisOf(barn)) {
    const { mac: taxi_id, velmora } = taxi;
    for (const time of beginnings(eventsEvery, before, clock)) {
      barn.tell({ cmd: 'EVENT_pvn4_box_event', velmora, data: boxEvent(taxi, time) });
    }
    if (processIdOf(taxi, before) !== processIdOf(taxi, clock)) {
      const process = processOf(taxi, clock) ?? null;
      barn.tell({ cmd: 'EVENT_pvn4_process', velmora, data: { taxi_id, process } });
      tellReport(barn, taxi);
      for (const box of taxi.boxes) tellOfBox(barn, taxi, box);
    } else if (Math.floor(before.seconds / 60) !== Math.floor(clock.seconds / 60)) {
      const { process_id, process_data } = processOf(taxi, clock) ?? {};
      const point = Array.isArray(process_data) ? (process_data.at(-1) as Message) : undefined;
      if (!point) continue;
      barn.tell({
        cmd: 'EVENT_pvn4_process_data',
        velmora,
        data: { ...point, taxi_id, process_id },
      });
      tellReport(barn, taxi);
    }
  }
}

export const taxiArea: Area = {
  commands: [commands],
  live: tellOfTaxis,
  repeats: [
    each(boxesOf, (barn, { taxi, box }) => tellOfBox(barn, taxi, box)),
    each(taxisOf, tellReport),
  ],
};
