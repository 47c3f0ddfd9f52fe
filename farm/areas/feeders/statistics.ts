/** What the calves of a feeder drank together: by day, group, pen and station, and by half hour. */
import { each } from '../../area.ts';
import type { Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { isInAlarm } from '../../calf-record.ts';
import { beginnings, clockAt } from '../../clock.ts';
import type { Clock } from '../../clock.ts';
import { dayOf, daySeconds, isIll, sumsOf, visitsBetween, weightOn } from '../../drinking.ts';
import type { Visit } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import type { Message } from '../../wire.ts';
import { calvesOf } from '../calves/calves.ts';
import type { User } from '../login/accounts.ts';
import type { Device } from '../machines/devices.ts';
import { inUnitOf } from '../settings/settings.ts';
import { feederCommands, isFirstGeneration } from './feeders.ts';
import type { Feeder } from './feeders.ts';

const statisticDays = [0, 1, 2, 3, 4, 5];
/**
 * Rounds to one decimal, so 100 over 3 gives 33.3. A count of zero gives 0 instead of NaN.
 */
const mean = (sum: number, count: number) => (count ? Math.round((sum / count) * 10) / 10 : 0);

/** When statistics are asked for, and the settings of whoever reads them. */
interface Reading {
  clock: Clock;
  settings: Message;
}

/**
 * Counts one day, back days before today. A station narrows the visits alone: the number of
 * calves, their amounts, weights and gains still cover the whole list, and so are equal for every
 * station. Stations must count from 1, because 0 would be taken as no station.
 */
function dayStatistics(
  calves: Calf[],
  back: number,
  { clock, settings }: Reading,
  station?: number,
): Message {
  // Today is counted up to the present second, earlier days to their end.
  const until = back === 0 ? clock.seconds : daySeconds;
  const sum = { count: 0, consumed: 0, amount: 0, speed: 0, aborted: 0, visits: 0 };
  const more = { alarms: 0, weight: 0, gain: 0, milk: 0, powder: 0, external: 0 };
  for (const calf of calves) {
    const day = dayOf(calf, clock.day - back);
    // A calf without an amount on that day is left out altogether, so it does not pull down the
    // averages either.
    if (day.amount === 0) continue;
    const visits = station ? day.visits.filter((visit) => visit.station === station) : day.visits;
    const drunk = sumsOf({ ...day, visits }, until);
    sum.count++;
    sum.consumed += drunk.consumed;
    sum.amount += day.amount;
    // Weighted by what was drunk, since the sum is later divided by the milk and not by the
    // calves: 3000 at speed 500 and 1000 at 900 give 600, not 700.
    sum.speed += drunk.speed * drunk.consumed;
    sum.aborted += drunk.aborted;
    sum.visits += drunk.withCredit;
    more.weight += weightOn(calf, day.age);
    more.gain += calf.gain;
    const { EQUIPMENT_Milk, EQUIPMENT_MatExternal } = calf.feeder.equipment;
    // With milk fitted, half of what was drunk counts as milk and the rest as mixture with 0.15
    // powder: 2000 gives 1000 milk and 150 powder. Without it, the same 2000 gives 300 powder.
    // Sums stay unrounded until the end, so that small shares are not lost calf by calf.
    const milk = EQUIPMENT_Milk === 1 ? drunk.consumed / 2 : 0;
    const powder = (drunk.consumed - milk) * 0.15;
    more.milk += milk;
    more.powder += powder;
    if (EQUIPMENT_MatExternal === 1) more.external += powder / 4;
    // Today asks for an alarm at this moment; a past day asks whether the calf was ill at the age
    // it had then.
    if (back === 0 ? isInAlarm(calf, clock) : isIll(calf, day.age)) more.alarms++;
  }
  // The first calf speaks for the list, as feeders of one controller share its packet version. An
  // empty list counts as version 0, and the two averages are then missing from the message.
  const feeder = calves[0]?.feeder;
  return {
    CALVES: sum.count,
    DAY_CONSUMED: sum.consumed,
    DAY_AMOUNT: sum.amount,
    MAT_1: Math.round(more.powder),
    MAT_3: Math.round(more.external),
    milk: Math.round(more.milk),
    DAY_SPEED: mean(sum.speed, sum.consumed),
    DAY_VISIT_BRK: sum.aborted,
    DAY_VISIT_2: sum.aborted,
    DAY_VISIT_TOTAL: sum.visits,
    ALARM_CALVES: more.alarms,
    ...((feeder?.packet ?? 0) >= 1005000 && {
      WEIGHT_avg: inUnitOf(settings, 'weight', mean(more.weight, sum.count)),
      DWG_avg: inUnitOf(settings, 'smallweight', mean(more.gain, sum.count)),
    }),
  };
}

const days = (calves: Calf[], reading: Reading, station?: number): Message =>
  Object.fromEntries(
    statisticDays.map((back) => [back, dayStatistics(calves, back, reading, station)]),
  );

/**
 * Calls count once for each distinct key: pens 3, 1, 3 give the entries 1 and 3.
 */
function by<Value>(keys: number[], count: (key: number) => Value): Record<string, Value> {
  return Object.fromEntries([...new Set(keys)].sort().map((key) => [key, count(key)]));
}

/**
 * Compares the device object itself, not its address. A controller must therefore be changed in
 * place, as tellOfControllers does; a copy put in its stead would have no calves.
 */
const calvesBehind = (controller: Device, { calves }: Barn): Calf[] =>
  [...calves.values()].filter(({ feeder }) => feeder.controller === controller);

/** The statistics of a controller cover all of its feeders. */
function statisticsOf({ controller }: Feeder, barn: Barn, { settings }: User): Message {
  const reading = { clock: barn.clock, settings };
  const calves = calvesBehind(controller, barn);
  // As many places as the largest station count among the calves. The leading 0 covers a
  // controller without calves, where Math.max would otherwise give -Infinity.
  const stations = Array.from({ length: Math.max(0, ...calves.map((calf) => calf.stations)) });
  return {
    total: days(calves, reading),
    // Named as people count them; all other messages count them from 0.
    by_group: by(
      calves.map((calf) => calf.group + 1),
      (group) =>
        days(
          calves.filter((calf) => calf.group + 1 === group),
          reading,
        ),
    ),
    by_pen: by(
      calves.map((calf) => calf.pen),
      (pen) =>
        days(
          calves.filter((calf) => calf.pen === pen),
          reading,
        ),
    ),
    by_station: by(
      stations.map((_, at) => at + 1),
      (station) => days(calves, reading, station),
    ),
  };
}

/** Percent of the expected milk below which a controller raises the alarm. */
const leastRate = 80;

/** Share of the milk expected by this time of day that was drunk, in percent. */
function consumptionRate(calves: Calf[], { day, seconds }: Clock): number {
  let [consumed, expected] = [0, 0];
  for (const calf of calves) {
    const today = dayOf(calf, day);
    consumed += sumsOf(today, seconds).consumed;
    // Expects milk evenly over the day: halfway through it, an amount of 6000 means 3000. If 2100
    // were drunk by then, the rate is 70 and counts as low.
    expected += (today.amount * seconds) / daySeconds;
  }
  // Where nothing is expected, as at midnight or without calves, the rate is 100 and no alarm
  // follows. Calves that drink ahead of time are capped at 100 too.
  return expected > 0 ? Math.min(100, Math.round((consumed / expected) * 100)) : 100;
}

/** Which pens drink so little that somebody should look, and whether all of them together do. */
function consumptionAlarm(calves: Calf[], clock: Clock): Message {
  // Taken over all calves together, not from the pens, so one pen can be low while the total is
  // not.
  const total = consumptionRate(calves, clock);
  const by_pen = by(
    calves.map(({ pen }) => pen),
    (pen) =>
      consumptionRate(
        calves.filter((calf) => calf.pen === pen),
        clock,
      ),
  );
  // Exactly 80 is not low yet.
  const isLow = (rate: number) => rate < leastRate;
  return {
    total: isLow(total),
    by_pen: Object.fromEntries(Object.entries(by_pen).map(([pen, rate]) => [pen, isLow(rate)])),
    data: { total, by_pen },
  };
}

const bars: Record<Visit['type'], string> = {
  1: 'consumed',
  2: 'aborted',
  3: 'without_credit',
  4: 'without_consum',
  9: 'no_feeding_possible',
};

/**
 * Rounds to the nearest half hour instead of cutting off: an end at 2600 falls in 1, one at 2700
 * in 2. The cap keeps visits that end from 23:45 on in the last slot. Events pick their slots with
 * this same function, so the numbers agree.
 */
const halfHourOf = ({ end }: Visit) => Math.min(47, Math.round(end / 1800));

/** Heights of the bars: milk, and time spent without milk, each reach the top once in four days. */
function visitOverview(
  calves: Calf[],
  { day, seconds }: Clock,
): Record<number, Record<string, number>>[] {
  // Starting at 1 keeps the later division from meeting zero when there were no visits of a kind.
  const top = { milk: 1, time: 1 };
  const overview = [0, 1, 2, 3].map((back) => {
    const slots: Record<number, Record<string, number>> = {};
    for (const visit of calves.flatMap((calf) => dayOf(calf, day - back).visits)) {
      // Visits of today that have not ended yet are left out.
      if (back === 0 && visit.end > seconds) continue;
      const halfhour = halfHourOf(visit);
      const slot = (slots[halfhour] ??= { halfhour });
      // A visit without milk adds its length in seconds instead.
      const height = (slot[bars[visit.type]] ?? 0) + (visit.consumed || visit.end - visit.start);
      slot[bars[visit.type]] = height;
      const kind = visit.consumed ? 'milk' : 'time';
      top[kind] = Math.max(top[kind], height);
    }
    return slots;
  });
  // Needs a second pass, because the highest bar is known after all four days are counted. The
  // days share one scale and stay comparable: 1500 of milk under a top of 6000 becomes 0.25.
  for (const slot of overview.flatMap((slots) => Object.values(slots))) {
    for (const [type, bar] of Object.entries(bars)) {
      const height = slot[bar];
      // Bars that were not counted stay absent instead of being written as 0.
      if (height)
        slot[bar] = Number((height / (Number(type) < 3 ? top.milk : top.time)).toFixed(3));
    }
  }
  return overview;
}

const commands = feederCommands({
  GET_FEEDER_STATISTICS: (feeder, barn, _, user) => ({ data: statisticsOf(feeder, barn, user) }),

  GET_CONSUM_ALARM: ({ controller }, barn) => ({
    data: consumptionAlarm(calvesBehind(controller, barn), barn.clock),
  }),

  /** The first feeders count for themselves, under names of their own. */
  GET_CONSUMPTION_stats(feeder, barn, _, { settings }) {
    // Takes the calves of this one feeder, where the other answers cover everything behind its
    // controller.
    const counted = days(calvesOf(barn, feeder), { clock: barn.clock, settings });
    const all = Object.entries(counted).map(([back, day]) => {
      const { MAT_1, MAT_3, milk, ...rest } = day as Message;
      return [back, { ...rest, MIXTURE_MAT_1: MAT_1, MIXTURE_MAT_3: MAT_3, MIXTURE_milk: milk }];
    });
    return { data: { all: Object.fromEntries(all) as Message } };
  },

  GET_VISIT_OVERVIEW: ({ controller }, barn) => ({
    data: { days: visitOverview(calvesBehind(controller, barn), barn.clock) },
  }),

  GET_STATIONS: ({ controller }, barn) => ({
    data: stationsOf(controller.device_mac, barn, barn.clock),
  }),
});

/** The calves that stand in a station of this controller right now. */
function stationsOf(controller: string, { calves }: Barn, { day, seconds }: Clock): Message {
  // Keyed by station number, so an empty station has no entry, and each station shows one calf at
  // most.
  const inside: Message = {};
  for (const calf of calves.values()) {
    if (calf.feeder.controller.device_mac !== controller) continue;
    // The second of the end no longer counts as inside, so visits that follow each other directly
    // do not overlap.
    const visit = dayOf(calf, day).visits.find(
      ({ start, end }) => start <= seconds && end > seconds,
    );
    if (visit) inside[visit.station] = { STATION: visit.station, CALF_iso: calf.CALF_iso };
  }
  return inside;
}

/** One feeder of each controller. */
const leaders = ({ feeders }: Barn): Feeder[] => [
  ...new Map(feeders.map((feeder) => [feeder.controller, feeder])).values(),
];

const controllerOf = ({ controller: { type, device_mac } }: Feeder): Message =>
  type === 'VORDA' ? { vorda_api: device_mac } : { api: device_mac };

const countsPens = ({ packet }: Feeder) => packet >= 1006000;
const knowsWhoIsInside = ({ packet }: Feeder) => packet >= 1005066;

/** The half hours of today to which visits have been added, each as a whole. */
function tellOfHalfHours(barn: Barn, feeder: Feeder, before: Clock): void {
  if (isFirstGeneration(feeder)) return;
  const calves = calvesBehind(feeder.controller, barn);
  const news = new Set<number>();
  for (const calf of calves) {
    for (const [day, visit] of visitsBetween(calf, before, barn.clock)) {
      // A visit from before midnight is skipped, because its slot number would point into today's
      // overview.
      if (day === barn.clock.day) news.add(halfHourOf(visit));
    }
  }
  if (news.size === 0) return;
  // All four days are worked out although today alone is sent, since the heights depend on the top
  // of all four.
  const [today = {}] = visitOverview(calves, barn.clock);
  const event = { event_type: 'EVENT_VISIT_OVERVIEW_current', ...controllerOf(feeder) };
  for (const halfhour of news) {
    const data = today[halfhour];
    if (data) barn.tell({ ...event, data });
  }
}

/**
 * Takes the clock as a parameter, so that the caller can work out the alarm for an earlier moment
 * too.
 */
const consumptionAt = (barn: Barn, { controller }: Feeder, clock: Clock) =>
  consumptionAlarm(calvesBehind(controller, barn), clock);

function tellOfConsumption(barn: Barn, feeder: Feeder): void {
  const data = consumptionAt(barn, feeder, barn.clock);
  barn.tell({ event_type: 'EVENT_CONSUM_ALARM', ...controllerOf(feeder), data });
}

function tellOfStatistics(barn: Barn, feeder: Feeder): void {
  const event = { event_type: 'EVENT_FEEDER_STATISTICS', ...controllerOf(feeder) };
  // Worked out per user, because weights and gains are in the units of each user's settings.
  barn.tell((user) => ({ ...event, data: statisticsOf(feeder, barn, user) }));
}

function tellOfStations(barn: Barn, feeder: Feeder): void {
  const data = stationsOf(feeder.controller.device_mac, barn, barn.clock);
  barn.tell({ event_type: 'EVENT_STATIONS', ...controllerOf(feeder), data });
}

/**
 * Compares as text, which depends on the order of keys; both sides must be built by the same
 * function.
 */
const differ = (one: unknown, other: unknown) => JSON.stringify(one) !== JSON.stringify(other);

const statisticsEvery = 600;

/**
 * The clock as it stood ten minutes ago. It serves the comparison of alarms and the repeated half
 * hours.
 */
const lately = ({ clock, timezone }: Barn) => clockAt(clock.now - statisticsEvery, timezone);

function tellOfControllers(barn: Barn, before: Clock): void {
  const { clock } = barn;
  // However many ten-minute marks lie between the two clocks, the statistics go out once.
  const counted = [...beginnings(statisticsEvery, before, clock)].length > 0;
  const last = lately(barn);
  for (const feeder of leaders(barn)) {
    const { device_mac, type } = feeder.controller;
    if (before.day !== clock.day) barn.tell({ cmd: 'EVENT_CLEAR_history', api_mac: device_mac });
    if (counted) tellOfStatistics(barn, feeder);
    if (counted && countsPens(feeder)) {
      // Nothing is remembered between calls: the earlier state is worked out again from the same
      // calves. An alarm is told when it, or a rate in its data, differs from ten minutes ago.
      const [now, then] = [clock, last].map((at) => consumptionAt(barn, feeder, at));
      if (differ(now, then)) tellOfConsumption(barn, feeder);
    }
    tellOfHalfHours(barn, feeder, before);
    if (counted && type === 'VORDA') {
      const data = { vorda_last_online_timestamp: clock.now };
      // Written to the controller before it is told, so that the list of machines gives the same
      // timestamp as the event.
      Object.assign(feeder.controller, data);
      const event = { event_type: 'VORDA_FEEDER_LAST_ONLINE_TIMESTAMP', ...controllerOf(feeder) };
      barn.tell({ ...event, data });
    }
    // Ends the turn for older feeders, so whatever concerns them as well has to stand above this
    // line.
    if (!knowsWhoIsInside(feeder)) continue;
    const [inside, wasInside] = [clock, before].map((at) => stationsOf(device_mac, barn, at));
    if (differ(inside, wasInside)) tellOfStations(barn, feeder);
  }
}

/**
 * The live function tells of stations and alarms when they have changed; the repeats send the
 * present state without comparing. Both use the same version checks, so a feeder does not repeat
 * what it could not have told.
 */
export const statisticsArea: Area = {
  commands: [commands],
  live: tellOfControllers,
  repeats: [
    each(leaders, tellOfStatistics),
    each(leaders, (barn, feeder) => tellOfHalfHours(barn, feeder, lately(barn))),
    each((barn) => leaders(barn).filter(countsPens), tellOfConsumption),
    each((barn) => leaders(barn).filter(knowsWhoIsInside), tellOfStations),
  ],
};
