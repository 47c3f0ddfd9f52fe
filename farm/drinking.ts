/**
 * How calves drink. Every day of a calf follows from its seed alone, so nothing is recorded: its
 * past, its visits today and those still to come are worked out when somebody asks.
 */
import { between, chance } from './chance.ts';

export const daySeconds = 86400;

/** What decides how a calf drinks. */
export interface Drinker {
  seed: string;
  /** Day of birth, in days since 1970. */
  born: number;
  /** Days on the feeder, first and (for calves that have left) last. */
  attached: number;
  detached?: number;
  /** Share of a normal day's milk that this calf likes to drink. */
  appetite: number;
  /** Millilitres a minute. */
  pace: number;
  /** Kilograms. */
  birthWeight: number;
  /** Grams a day. */
  gain: number;
  /** Age at which it falls ill for some days; a calf that never does has none. */
  ill?: { from: number; days: number };
  /** Feeding stations that it may use. */
  stations: number;
}

export type VisitType =
  /** The whole portion, part of it, no credit, credit not used, feeder not ready. */
  1 | 2 | 3 | 4 | 9;

export interface Visit {
  /** Counted from 1 within the day. */
  number: number;
  /** Seconds since midnight. */
  start: number;
  end: number;
  type: VisitType;
  offered: number;
  consumed: number;
  speed: number;
  station: number;
}

export interface Day {
  age: number;
  /** Millilitres that the feeding curve allows. */
  amount: number;
  portion: number;
  visits: Visit[];
}

/** Feeding curve of a suckling calf: millilitres by age, straight lines between the points. */
export const curve = [
  [0, 6000],
  [10, 8000],
  [42, 8000],
  [70, 2000],
  [71, 0],
] as const;

function curveAmount(age: number): number {
  const next = curve.findIndex(([day]) => day >= age);
  const [to, from] = [curve[next], curve[next - 1]];
  if (!to) return 0;
  if (!from) return to[1];
  const share = (age - from[0]) / (to[0] - from[0]);
  return Math.round((from[1] + share * (to[1] - from[1])) / 100) * 100;
}

/** Seconds between two portions of a calf that may drink `amount` a day. */
export const pause = (amount: number, portion: number) =>
  amount > 0 ? Math.round((daySeconds * portion * 0.6) / amount) : daySeconds;

export const isIll = ({ ill }: Drinker, age: number) =>
  ill !== undefined && age >= ill.from && age < ill.from + ill.days;

/** In kg, in the steps in which scales show it. */
export const weightOn = (calf: Drinker, age: number) =>
  Math.round((calf.birthWeight + (calf.gain * age) / 1000) * 5) / 5;

const recentDays = new WeakMap<Drinker, Map<number, Day>>();

/** `day` in days since 1970 on the farm's own calendar. The last days asked for are kept. */
export function dayOf(calf: Drinker, day: number): Day {
  let recent = recentDays.get(calf);
  if (!recent) recentDays.set(calf, (recent = new Map<number, Day>()));
  let found = recent.get(day);
  if (!found) {
    recent.set(day, (found = drinkThrough(calf, day)));
    const [oldest] = recent.keys();
    if (recent.size > 8 && oldest !== undefined) recent.delete(oldest);
  }
  return found;
}

function drinkThrough(calf: Drinker, day: number): Day {
  const age = day - calf.born;
  const here = day >= calf.attached && day <= (calf.detached ?? day);
  const amount = here ? curveAmount(age) : 0;
  const portion = Math.min(amount, age < 10 ? 1500 : 2000);
  const visits: Omit<Visit, 'number'>[] = [];
  if (amount > 0) {
    const draw = chance(calf.seed, day);
    const ill = isIll(calf, age);
    const wanted = amount * Math.min(1, calf.appetite * (0.94 + draw() * 0.12) * (ill ? 0.5 : 1));
    const meals = Math.ceil(amount / portion);
    const offered = Math.round(amount / meals / 10) * 10;
    const add = (at: number, seconds: number, rest: Partial<Visit> & { type: VisitType }) => {
      const start = Math.round(at * (daySeconds - 900));
      const station = between(draw, 1, calf.stations);
      visits.push({
        offered: 0,
        consumed: 0,
        speed: 0,
        start,
        end: start + seconds,
        station,
        ...rest,
      });
    };

    for (let meal = 0; meal < meals; meal++) {
      const at = (meal + 0.1 + draw() * 0.8) / meals;
      const share = (wanted / amount) * (0.9 + draw() * 0.2);
      const consumed = share > 0.95 ? offered : Math.round((offered * share) / 10) * 10;
      const speed = Math.round(calf.pace * (0.9 + draw() * 0.2) * (ill ? 0.65 : 1));
      if (draw() < 0.02) add(at, 25, { type: 9, offered });
      else if (ill && draw() < 0.25) add(at, between(draw, 20, 60), { type: 4, offered });
      else {
        const seconds = 20 + Math.round((consumed / speed) * 60);
        add(at, seconds, { type: share > 0.8 ? 1 : 2, offered, consumed, speed });
      }
    }
    for (let visit = between(draw, 1, ill ? 2 : 6); visit > 0; visit--) {
      add(draw(), between(draw, 10, 90), { type: 3 });
    }
  }
  visits.sort((a, b) => a.start - b.start);
  visits.forEach((visit, at) => {
    const late = (visits[at - 1]?.end ?? 0) + 30 - visit.start;
    if (late > 0) Object.assign(visit, { start: visit.start + late, end: visit.end + late });
  });
  const finished = visits.filter(({ end }) => end <= daySeconds);
  return {
    age,
    amount,
    portion,
    visits: finished.map((visit, at) => ({ number: at + 1, ...visit })),
  };
}

/** The visits that ended between two moments, each with its day. */
export function* visitsBetween(
  calf: Drinker,
  from: { day: number; seconds: number },
  to: { day: number; seconds: number },
): Generator<[number, Visit]> {
  for (let day = from.day; day <= to.day; day++) {
    const after = day === from.day ? from.seconds : -1;
    const until = day === to.day ? to.seconds : daySeconds;
    for (const visit of dayOf(calf, day).visits) {
      if (visit.end > after && visit.end <= until) yield [day, visit];
    }
  }
}

export interface Life {
  daysTotal: number;
  daysConsuming: number;
  amount: number;
  consumed: number;
  /** Ages in days at which the calf stood on the alarm list. */
  alarmDays: number[];
}

const lives = new WeakMap<Drinker, { day: number; life: Life }>();

/** What a calf has drunk on all days before `day`. */
export function lifeBefore(calf: Drinker, day: number): Life {
  const known = lives.get(calf);
  if (known?.day === day) return known.life;
  const life: Life = { daysTotal: 0, daysConsuming: 0, amount: 0, consumed: 0, alarmDays: [] };
  for (let past = calf.attached; past < Math.min(day, (calf.detached ?? day) + 1); past++) {
    const { age, amount, visits } = drinkThrough(calf, past);
    const consumed = visits.reduce((sum, visit) => sum + visit.consumed, 0);
    life.daysTotal++;
    if (consumed > 0) life.daysConsuming++;
    life.amount += amount;
    life.consumed += consumed;
    if (isIll(calf, age)) life.alarmDays.push(age);
  }
  lives.set(calf, { day, life });
  return life;
}

export interface Sums {
  consumed: number;
  /** Mean drinking speed, weighed by what was drunk. */
  speed: number;
  visits: number;
  withCredit: number;
  aborted: number;
}

/** What the visits come to that ended by `until`, in seconds since midnight. */
export function sumsOf({ visits }: Day, until = daySeconds): Sums {
  const sums: Sums = { consumed: 0, speed: 0, visits: 0, withCredit: 0, aborted: 0 };
  for (const { end, type, consumed, speed } of visits) {
    if (end > until) break;
    sums.visits++;
    sums.consumed += consumed;
    sums.speed += speed * consumed;
    if (type !== 3) sums.withCredit++;
    if (type === 2) sums.aborted++;
  }
  if (sums.consumed > 0) sums.speed = Math.round(sums.speed / sums.consumed);
  return sums;
}
