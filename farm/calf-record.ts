/** What a feeder knows of a calf, worked out from how the calf drinks. */
import { feedsConcentrate, isFirstGeneration } from './areas/feeders/feeders.ts';
import type { Clock } from './clock.ts';
import { dayOf, daySeconds, isIll, lifeBefore, pause, sumsOf, weightOn } from './drinking.ts';
import type { Life } from './drinking.ts';
import type { Calf } from './herd.ts';
import type { Message } from './wire.ts';

const alarm = (state: boolean, value: number | null) => ({ state: state ? 1 : 0, value });

export function alarmsOf(calf: Calf, { day, seconds }: Clock) {
  const today = dayOf(calf, day);
  const yesterday = dayOf(calf, day - 1);
  const [now, before] = [sumsOf(today, seconds), sumsOf(yesterday)];
  const missing = yesterday.amount
    ? 100 - Math.round((before.consumed / yesterday.amount) * 100)
    : 0;
  const speed = now.speed ? Math.round((now.speed / calf.pace) * 100) : null;
  const last = today.visits.findLast(({ end }) => end <= seconds);
  const hours = Math.floor((last ? seconds - last.end : seconds + 3 * 3600) / 3600);
  return {
    amount: alarm(missing > 30, missing),
    speed: alarm(speed !== null && speed < 75, speed),
    last_visit: alarm(hours >= 12 && today.amount > 0, hours),
    visits: alarm(false, now.visits),
    brk: alarm(now.aborted >= 3, now.aborted),
  };
}

export const isInAlarm = (calf: Calf, clock: Clock) =>
  Object.values(alarmsOf(calf, clock)).some(({ state }) => state === 1);

/** Milk that the calf would get now, and when its right begins or began. */
export function rightOf(calf: Calf, { day, seconds, midnight }: Clock) {
  const today = dayOf(calf, day);
  const { amount, portion } = today;
  const { consumed } = sumsOf(today, seconds);
  const last = today.visits.findLast((visit) => visit.consumed > 0 && visit.end <= seconds);
  const next = last ? last.end + pause(amount, portion) : 0;
  const open = Math.max(0, amount - consumed);
  const has = calf.forced === true || (next <= seconds && open >= 300);
  return { credit: has ? Math.min(portion, Math.max(open, 300)) : 0, next: midnight + next, has };
}

export const hasRight = (calf: Calf, clock: Clock) => rightOf(calf, clock).has;

/** The calf's whole stay, up to this moment. */
export function lifeUntil(calf: Calf, { day, seconds }: Clock): Life {
  const { daysTotal, daysConsuming, amount, consumed, alarmDays } = lifeBefore(calf, day);
  const today = dayOf(calf, day);
  const now = sumsOf(today, seconds);
  return {
    daysTotal: daysTotal + 1,
    daysConsuming: daysConsuming + (now.consumed > 0 ? 1 : 0),
    amount: amount + today.amount,
    consumed: consumed + now.consumed,
    alarmDays: today.amount > 0 && isIll(calf, today.age) ? [...alarmDays, today.age] : alarmDays,
  };
}

/** What the calf got in its whole stay, and what of it the feeder is fitted for. */
export function statsOf(calf: Calf, clock: Clock): Message {
  const { equipment } = calf.feeder;
  const { daysTotal, daysConsuming, consumed } = lifeUntil(calf, clock);
  const milk = equipment['EQUIPMENT_Milk'] === 1;
  const powder = Math.round(consumed * 0.15);
  return {
    days_total: daysTotal,
    days_consuming: daysConsuming,
    cons_amount: consumed,
    MAT_1: milk ? Math.round(powder / 2) : powder,
    ...(equipment['EQUIPMENT_MatExternal'] && { MAT_3: Math.round(powder / 4) }),
    ...(milk && { milk: Math.round(consumed / 2) }),
    ...(equipment['EQUIPMENT_Additive1'] && { ADDITIVE_1: Math.round(consumed / 500) }),
    ...(equipment['EQUIPMENT_Additive3'] && { ADDITIVE_3: Math.round(consumed / 800) }),
  };
}

/** Calves get a little more every day, and come for it every four hours. */
function concentrateOf(age: number, { midnight, seconds }: Clock): Message {
  const meal = 4 * 3600;
  const meals = Math.floor(seconds / meal);
  return {
    CALF_concentrate_day_amount: age * 20,
    CALF_concentrate_day_consumed: Math.round((age * 20 * meals) / 6),
    CALF_concentrate_prev_day_amount: (age - 1) * 20,
    CALF_concentrate_prev_day_consumed: (age - 1) * 18,
    CALF_concentrate_stomach_empty_time: midnight + (meals + 1) * meal,
    CALF_STATUS_HAS_CONCENTRATE_RIGHT: seconds - meals * meal > 3 * 3600 ? 1 : 0,
    // The first of a day ends the day before.
    last_visit: lastTimes(0, midnight + meals * meal),
  };
}

/** Feeders keep the times of the last visits by their kind, most of which the app does not read. */
const lastTimes = (milk: number, concentrate = 0) =>
  Array.from({ length: 12 }, (_, kind) => ({ 1: milk, 11: concentrate })[kind] ?? 0);

/** The calf's record as its feeder sends it. */
export function calfRecord(calf: Calf, clock: Clock): Message {
  const { feeder } = calf;
  const [today, yesterday] = [dayOf(calf, clock.day), dayOf(calf, clock.day - 1)];
  const [now, before] = [sumsOf(today, clock.seconds), sumsOf(yesterday)];
  const { has, next } = rightOf(calf, clock);
  const last =
    today.visits.findLast(({ end }) => end <= clock.seconds)?.end ??
    (yesterday.visits.at(-1)?.end ?? 0) - daySeconds;
  const lastVisit = clock.midnight + last;
  const mealsLeft = today.visits.filter(
    ({ offered, end }) => offered && end > clock.seconds,
  ).length;
  const impossible = today.amount - now.consumed - (mealsLeft + 1) * today.portion;
  const isFirst = isFirstGeneration(feeder);
  const flag = (state: boolean) => (isFirst ? (state ? '1' : '0') : state ? 1 : 0);
  return {
    CALF_iso: calf.CALF_iso,
    CALF_number: calf.CALF_number,
    ...(calf.CALF_lom && { CALF_lom: calf.CALF_lom }),
    CALF_birth: calf.born * daySeconds,
    CALF_age: today.age,
    CALF_grp: calf.group,
    CALF_pen: calf.pen,
    CALF_priority: 0,
    CALF_visit_amount: today.portion,
    CALF_day_amount: today.amount,
    CALF_day_consumed: now.consumed,
    CALF_impossible_amount: Math.max(0, impossible),
    CALF_day_speed: now.speed,
    CALF_prev_day_amount: yesterday.amount,
    CALF_prev_day_consumed: before.consumed,
    CALF_prev_day_speed: before.speed,
    CALF_next_right: next,
    ...(isFirst ? { last_visit: lastTimes(lastVisit) } : { CALF_last_visit_pj: lastVisit }),
    CALF_STATUS_HAS_RIGHT: flag(has),
    CALF_STATUS_FORCE_RIGHT: flag(calf.forced === true),
    CALF_STATUS_AGING: flag(true),
    ...(feeder.packet >= 1005000 && {
      CALF_weight: weightOn(calf, today.age),
      CALF_weight_start: calf.birthWeight,
      CALF_weight_dwg: calf.gain,
      CALF_amount_offset_weight_current: 0,
    }),
    ...(feeder.packet >= 1006000 && { CALF_sorvina: Math.max(0, 100 - today.age) }),
    ...(feedsConcentrate(feeder) && concentrateOf(today.age, clock)),
    alarm: {
      ...alarmsOf(calf, clock),
      alarm_days: lifeUntil(calf, clock).alarmDays,
    },
    stats: statsOf(calf, clock),
  };
}
