/** What a feeder tells about its calves, and what users may change. */
import type { Area, Commands } from '../area.ts';
import type { Barn } from '../barn.ts';
import { chance, pick } from '../chance.ts';
import { beginnings } from '../clock.ts';
import type { Clock } from '../clock.ts';
import { archiveOf } from './archive.ts';
import { groupsInUse } from './curves.ts';
import { tellOfVisit } from './history.ts';
import { calfNews, notify } from './notifications.ts';
import {
  dayOf,
  daySeconds,
  isIll,
  lifeBefore,
  pause,
  sumsOf,
  visitsBetween,
  weightOn,
} from '../drinking.ts';
import { acknowledged, feederCommands, refused } from './feeders.ts';
import type { Feeder } from './feeders.ts';
import type { Calf } from '../herd.ts';
import { managed } from '../rights.ts';
import { intOf, recordOf, textOf } from '../wire.ts';
import type { Message } from '../wire.ts';

/**
 * The flag is stored as 1 or 0, and isInAlarm tests for exactly 1. The value travels along even
 * when there is no alarm, and is null when there was nothing to measure.
 */
const alarm = (state: boolean, value: number | null) => ({ state: state ? 1 : 0, value });

/**
 * Judges the calf at the clock it is given, not at the barn's current one. That lets drink call it
 * for an earlier and a later moment and compare the two. Today is summed up to that clock,
 * yesterday as a whole.
 */
function alarmsOf(calf: Calf, { day, seconds }: Clock) {
  const today = dayOf(calf, day);
  const yesterday = dayOf(calf, day - 1);
  const [now, before] = [sumsOf(today, seconds), sumsOf(yesterday)];
  // Percentage of yesterday's milk that was left: 4000 drunk of 6000 gives 100 - 67 = 33, which is
  // above 30 and an alarm. Exactly 30 is not. A day without any amount counts as nothing missing,
  // which also avoids dividing by zero.
  const missing = yesterday.amount
    ? 100 - Math.round((before.consumed / yesterday.amount) * 100)
    : 0;
  // Compared with the calf's own pace: 280 against a pace of 400 gives 70 and an alarm, 300 gives
  // 75 and none. A speed of zero becomes null, so it raises no alarm.
  const speed = now.speed ? Math.round((now.speed / calf.pace) * 100) : null;
  // The day's visits include those still to come, hence the test on their end. Taking the last
  // match relies on the visits being in order of time. A visit without milk counts here too.
  const last = today.visits.findLast(({ end }) => end <= seconds);
  // With no finished visit today, the last one is taken to have ended three hours before midnight.
  // At 32400 seconds into the day that makes 43200 / 3600 = 12 hours, just enough for the alarm.
  const hours = Math.floor((last ? seconds - last.end : seconds + 3 * 3600) / 3600);
  // The number of visits is only reported and never raises an alarm by itself.
  return {
    amount: alarm(missing > 30, missing),
    speed: alarm(speed !== null && speed < 75, speed),
    last_visit: alarm(hours >= 12, hours),
    visits: alarm(false, now.visits),
    brk: alarm(now.aborted >= 3, now.aborted),
  };
}

export const isInAlarm = (calf: Calf, clock: Clock) =>
  Object.values(alarmsOf(calf, clock)).some(({ state }) => state === 1);

/** Milk that the calf would get now, and when its right begins or began. */
function rightOf(calf: Calf, { day, seconds, midnight }: Clock) {
  const today = dayOf(calf, day);
  const { amount, portion } = today;
  const { consumed } = sumsOf(today, seconds);
  // Unlike the last visit in alarmsOf, only a finished visit at which milk was drunk starts the
  // pause.
  const last = today.visits.findLast((visit) => visit.consumed > 0 && visit.end <= seconds);
  // Counted in seconds since midnight. Without a meal today it is 0, so the right opens at
  // midnight and yesterday's last meal plays no part.
  const next = last ? last.end + pause(amount, portion) : 0;
  const open = Math.max(0, amount - consumed);
  // A forced right overrides both conditions. Otherwise the pause must be over and at least 300
  // must be left of the day's amount.
  const has = calf.forced === true || (next <= seconds && open >= 300);
  // With 6000 a day, 5000 drunk and portions of 2000, the credit is the remaining 1000. A forced
  // calf with nothing left still gets 300, or its portion if that is smaller. Adding midnight
  // turns the start into an absolute time, which may already have passed.
  return { credit: has ? Math.min(portion, Math.max(open, 300)) : 0, next: midnight + next, has };
}

const hasRight = (calf: Calf, clock: Clock) => rightOf(calf, clock).has;

/** The calf's record as its feeder sends it. */
export function calfRecord(calf: Calf, clock: Clock): Message {
  const { feeder } = calf;
  const [today, yesterday] = [dayOf(calf, clock.day), dayOf(calf, clock.day - 1)];
  const [now, before] = [sumsOf(today, clock.seconds), sumsOf(yesterday)];
  const life = lifeBefore(calf, clock.day);
  // The earlier days and today are summed apart, because today's part grows with the clock.
  const consumed = life.consumed + now.consumed;
  const { has, next } = rightOf(calf, clock);
  // Seconds relative to today's midnight, so a visit of yesterday comes out negative: an end at
  // 75600 becomes 75600 - 86400 = -10800. Without a visit on either day it points to the start of
  // yesterday.
  const last =
    today.visits.findLast(({ end }) => end <= clock.seconds)?.end ??
    (yesterday.visits.at(-1)?.end ?? 0) - daySeconds;
  // A meal in progress still counts as left, since its end lies ahead.
  const mealsLeft = today.visits.filter(
    ({ offered, end }) => offered && end > clock.seconds,
  ).length;
  // What the calf can no longer drink today, allowing one portion beyond the meals left. With 8000
  // a day, 2000 drunk, one meal left and portions of 2000, that is 8000 - 2000 - 4000 = 2000. It
  // can fall below zero, so the record cuts it off there.
  const impossible = today.amount - now.consumed - (mealsLeft + 1) * today.portion;
  const milk = feeder.equipment['EQUIPMENT_Milk'] === 1;
  const external = feeder.equipment['EQUIPMENT_MatExternal'] === 1;
  // Powder is 15 percent of what was drunk: 10000 gives 1500. On a feeder with milk the record
  // halves that to 750 and lists 5000 as milk.
  const powder = Math.round(consumed * 0.15);
  const weight = weightOn(calf, today.age);
  // Holds ages in days. Today is added in a new array, so the list inside life stays as it was.
  const alarmDays = isIll(calf, today.age) ? [...life.alarmDays, today.age] : life.alarmDays;
  // One station in mode 3 is enough for every calf of the feeder to get the concentrate fields.
  const concentrate = Object.values(feeder.stations).some(
    (station) => station['STATION_OPERATION_MODE'] === 3,
  );
  // Spreading false adds nothing, so fields that do not apply to the feeder are absent rather than
  // zero or null. The birth is set at the middle of its day.
  return {
    CALF_iso: calf.CALF_iso,
    CALF_number: calf.CALF_number,
    CALF_lom: calf.CALF_lom ?? '',
    CALF_birth: calf.born * daySeconds + daySeconds / 2,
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
    CALF_last_visit_pj: clock.midnight + last,
    CALF_STATUS_HAS_RIGHT: has ? 1 : 0,
    CALF_STATUS_FORCE_RIGHT: calf.forced ? 1 : 0,
    CALF_STATUS_AGING: 1,
    ...(feeder.packet >= 1005000 && {
      CALF_weight: weight,
      CALF_weight_start: calf.birthWeight,
      CALF_weight_dwg: calf.gain,
      CALF_amount_offset_weight_current: 0,
    }),
    ...(concentrate && {
      CALF_concentrate_day_amount: today.age * 20,
      CALF_concentrate_day_consumed: Math.round((today.age * 20 * clock.seconds) / daySeconds),
      CALF_concentrate_prev_day_amount: (today.age - 1) * 20,
      CALF_concentrate_prev_day_consumed: (today.age - 1) * 18,
      CALF_concentrate_stomach_empty_time: clock.midnight + clock.seconds + 1800,
      CALF_STATUS_HAS_CONCENTRATE_RIGHT: 0,
    }),
    alarm: { ...alarmsOf(calf, clock), alarm_days: alarmDays },
    stats: {
      days_total: life.daysTotal + 1,
      days_consuming: life.daysConsuming + (now.consumed > 0 ? 1 : 0),
      cons_amount: consumed,
      MAT_1: milk ? Math.round(powder / 2) : powder,
      ...(external && { MAT_3: Math.round(powder / 4) }),
      ...(milk && { milk: Math.round(consumed / 2) }),
      ...(feeder.equipment['EQUIPMENT_Additive1'] && { ADDITIVE_1: Math.round(consumed / 500) }),
      ...(feeder.equipment['EQUIPMENT_Additive3'] && { ADDITIVE_3: Math.round(consumed / 800) }),
    },
  };
}

/**
 * Feeders are compared as objects, so a calf must hold the very feeder that the barn holds. The
 * result is a new array and can be kept while the map of calves changes.
 */
export const calvesOf = ({ calves }: Barn, feeder: Feeder) =>
  [...calves.values()].filter((calf) => calf.feeder === feeder);

const controllerOf = ({ address }: Feeder) => address.api ?? address.vorda_api;

/** Who stands on a feeder, with the milk that waits for each. */
function calfList(feeder: Feeder, barn: Barn): Message {
  const { clock } = barn;
  // Own calves and siblings never overlap, so no calf's full entry is overwritten by the short one
  // below.
  const own = calvesOf(barn, feeder);
  // The feeders of one controller share its calves: each names those of the others as not its own.
  const siblings = [...barn.calves.values()].filter(
    (calf) => calf.feeder !== feeder && controllerOf(calf.feeder) === controllerOf(feeder),
  );
  // Only groups in use are counted, and one without calves is listed with 0.
  const groups = groupsInUse(feeder);
  return {
    time: clock.now,
    active_grps: groups,
    calves_in_grps: Object.fromEntries(
      groups.map((group) => [group, own.filter((calf) => calf.group === group).length]),
    ),
    milk_usage: feeder.equipment['EQUIPMENT_Milk'],
    calves: Object.fromEntries([
      ...own.map((calf) => {
        const { credit } = rightOf(calf, clock);
        return [
          calf.CALF_iso,
          { active: 1, credit, alarm: isInAlarm(calf, clock) ? 1 : 0 },
        ] as const;
      }),
      ...siblings.map((calf) => [calf.CALF_iso, { active: 0 }] as const),
    ]),
  };
}

/** Tells the apps about a calf that changed. */
function tellOfCalf(barn: Barn, calf: Calf): void {
  const { address, KRV_number } = calf.feeder;
  // Both events take the alarm from this one record, so they cannot disagree.
  const data = calfRecord(calf, barn.clock);
  const event = { ...address, KRV_number };
  const alarm = { [calf.CALF_iso]: data['alarm'] };
  barn.tell({ event_type: 'EVENT_CALF_data', ...event, CALF_iso: calf.CALF_iso, data });
  barn.tell({ event_type: 'EVENT_ALARM', ...event, data: alarm });
}

/**
 * Builds the list anew from barn.calves on each call, so any change to that map must be made
 * before calling it.
 */
function tellOfList(barn: Barn, feeder: Feeder): void {
  const { address, KRV_number } = feeder;
  barn.tell({ event_type: 'EVENT_LIST', ...address, KRV_number, data: calfList(feeder, barn) });
}

/** Changes a calf that stands on the feeder which the command names. */
const change =
  (edit: (calf: Calf, data: Message, barn: Barn) => Partial<Calf>) =>
  (feeder: Feeder, barn: Barn, command: Message): Message => {
    const calf = barn.calves.get(textOf(command['CALF_iso']));
    // Catches an unknown calf as well as one on another feeder, before anything is edited.
    if (calf?.feeder !== feeder) return refused;
    // A new record, because what a calf drinks is remembered by its record.
    const changed = { ...calf, ...edit(calf, recordOf(command['data']), barn) };
    // The record must be in the map before tellOfList reads it. Setting an existing key keeps the
    // calf's place in the order.
    barn.calves.set(calf.CALF_iso, changed);
    tellOfCalf(barn, changed);
    tellOfList(barn, feeder);
    return acknowledged;
  };

/**
 * Gives undefined when the calf is not on this feeder, so that each caller can answer a failure in
 * its own form.
 */
function leave(feeder: Feeder, barn: Barn, CALF_iso: unknown): Message | undefined {
  const calf = barn.calves.get(textOf(CALF_iso));
  if (calf?.feeder !== feeder) return undefined;
  // Removed before the list is told, which therefore no longer names it. The archive gets a copy
  // that also bears today as the day of leaving.
  barn.calves.delete(calf.CALF_iso);
  archiveOf(barn).push({ ...calf, detached: barn.clock.day });
  tellOfList(barn, feeder);
  return acknowledged;
}

/**
 * Here the calf is named inside data, not beside the command as in change.
 */
const remove = (feeder: Feeder, barn: Barn, { data }: Message) =>
  leave(feeder, barn, recordOf(data)['CALF_iso']) ?? refused;

const allCalves = (feeder: Feeder, barn: Barn) => ({
  data: Object.fromEntries(
    calvesOf(barn, feeder).map((calf) => [calf.CALF_iso, calfRecord(calf, barn.clock)]),
  ),
});

const questions = feederCommands({
  GET_ALL_CALVES: allCalves,
  GET_CALVES: allCalves,
  GET_LIST: (feeder, barn) => ({ data: calfList(feeder, barn) }),
  // Finds the calf by its CALF_iso alone, whichever feeder is asked. An unknown calf gives an
  // empty list.
  GET_NOTES: (_, barn, { CALF_iso }) => ({
    data: barn.calves.get(textOf(CALF_iso))?.notes ?? [],
  }),
});

/**
 * Values that are not sent stay as they are. An age is turned into a day of birth: age 20 on day
 * 100 gives 80, and attached moves up to 80 if it was earlier, so no calf stands on a feeder
 * before its birth. For the status, anything but 1 in the mask ends the forced right.
 */
const changes = managed(
  'feeder/feeder_calf_list',
  feederCommands({
    SET_CALF_values: change((calf, data, { clock }) => ({
      ...(data['CALF_number'] !== undefined && { CALF_number: intOf(data['CALF_number']) }),
      ...(data['CALF_grp'] !== undefined && { group: intOf(data['CALF_grp']) }),
      ...(data['CALF_age'] !== undefined && {
        born: clock.day - intOf(data['CALF_age']),
        attached: Math.max(calf.attached, clock.day - intOf(data['CALF_age'])),
      }),
    })),
    SET_CALF_lom: change((_, data) => ({ CALF_lom: textOf(data['CALF_lom']) })),
    SET_CALF_status: change((_, data) => ({
      forced: recordOf(data['mask'])['CALF_STATUS_FORCE_RIGHT'] === 1,
    })),
    CALF_remove: remove,
    CALF_chancel: remove,
    SET_ARCHIVE_CALF: (feeder, barn, { CALF_iso }) =>
      leave(feeder, barn, CALF_iso) ? { message: 'OK' } : { message: 'ERROR' },
  }),
);

const notes: Commands = {
  SET_NOTE({ barn, command }) {
    const calf = barn.calves.get(textOf(command['CALF_iso']));
    if (!calf) return { message: 'ERROR' };
    const { user, text } = recordOf(command['data']);
    // Appends to the array in place. Copies of the record made by change, moveCalf and leave share
    // that array, so the notes stay with the calf.
    calf.notes.push({ time_start: barn.now(), user, text: textOf(text) });
    barn.tell({ event_type: 'EVENT_NOTE', data: { iso: calf.CALF_iso } });
    return { message: 'SUCCESS' };
  },
};

/** Lets a calf feed elsewhere from now on. Its old feeder tells first that it has gone. */
export function moveCalf(barn: Barn, calf: Calf, feeder: Feeder): void {
  // The old record keeps its old feeder, which is how both feeders can still be told below. The
  // map is updated first because both lists are read from it.
  const moved = { ...calf, feeder };
  barn.calves.set(calf.CALF_iso, moved);
  tellOfList(barn, calf.feeder);
  tellOfList(barn, feeder);
  tellOfCalf(barn, moved);
}

/** Now and then a calf discovers the other feeder of its controller. */
function wander(barn: Barn, before: Clock): void {
  for (const time of beginnings(1800, before, barn.clock)) {
    const draw = chance(barn.seed, 'wander', time);
    // The calves are read again for each half hour, since moveCalf may have replaced a record in
    // the round before.
    const calf = pick(draw, [...barn.calves.values()]);
    const others = barn.feeders.filter(
      (feeder) => feeder !== calf.feeder && feeder.controller === calf.feeder.controller,
    );
    // A feeder that is alone on its controller leaves the calf where it is.
    if (others.length > 0) moveCalf(barn, calf, pick(draw, others));
  }
}

/**
 * Plays everything that happened between the earlier clock and the barn's. Feeders are gathered in
 * a set, so each sends its list once, however many of its calves changed.
 */
function drink(barn: Barn, before: Clock): void {
  const changed = new Set<Feeder>();
  const isNewDay = before.day !== barn.clock.day;
  for (const calf of barn.calves.values()) {
    let drank = false;
    for (const [day, visit] of visitsBetween(calf, before, barn.clock)) {
      drank = true;
      if (visit.consumed > 0) calf.forced = false;
      // Visits of past days reach the app with the new histories.
      if (day === barn.clock.day) tellOfVisit(barn, calf, day, visit);
    }
    // A calf that stays away for too long is an alarm as well.
    const isNewAlarm = isInAlarm(calf, barn.clock) && !isInAlarm(calf, before);
    // A right can also begin merely because the pause has ended, without any visit.
    const isNewRight = hasRight(calf, barn.clock) !== hasRight(calf, before);
    if (!drank && !isNewDay && !isNewAlarm && !isNewRight) continue;
    tellOfCalf(barn, calf);
    changed.add(calf.feeder);
    // Only the step from no alarm to alarm gives a notification, so one that lasts is not repeated
    // at each call.
    if (isNewAlarm) notify(barn, calfNews(calf, barn.now()));
  }
  // Sent after the loop, when the forced rights of all calves have been brought up to date.
  for (const feeder of changed) tellOfList(barn, feeder);
}

export const calfArea: Area = {
  commands: [questions, changes, notes],
  live(barn, before) {
    // Drinking comes first, so that visits up to now are told for the feeder where the calf stood,
    // before wander may move it.
    drink(barn, before);
    wander(barn, before);
  },
};
