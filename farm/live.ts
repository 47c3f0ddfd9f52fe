/** What the farm tells by itself as time passes: calves drink, taxis work, feeders have trouble. */
import type { Barn, Clock } from './barn.ts';
import { hasRight, isInAlarm, tellOfCalf, tellOfList } from './calves.ts';
import { dayOf, daySeconds } from './drinking.ts';
import type { Visit } from './drinking.ts';
import { tellOfStatus, troubleOf } from './feeders.ts';
import type { Feeder } from './feeders.ts';
import type { Calf } from './herd.ts';
import { tellOfVisit } from './history.ts';
import { calfNews, notify, troubleNews } from './notifications.ts';
import { stationsOf, statisticsOf } from './statistics.ts';
import { tellOfTaxis } from './taxis.ts';

/** The visits that ended between two moments. */
function* visitsBetween(calf: Calf, from: Clock, to: Clock): Generator<[number, Visit]> {
  for (let day = from.day; day <= to.day; day++) {
    const after = day === from.day ? from.seconds : -1;
    const until = day === to.day ? to.seconds : daySeconds;
    for (const visit of dayOf(calf, day).visits) {
      if (visit.end > after && visit.end <= until) yield [day, visit];
    }
  }
}

function tellOfCalves(barn: Barn, before: Clock): void {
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
    const isNewRight = hasRight(calf, barn.clock) !== hasRight(calf, before);
    if (!drank && !isNewDay && !isNewAlarm && !isNewRight) continue;
    tellOfCalf(barn, calf);
    changed.add(calf.feeder);
    if (isNewAlarm) notify(barn, calfNews(calf, barn.now()));
  }
  for (const feeder of changed) tellOfList(barn, feeder);
}

function tellOfTrouble(barn: Barn, before: Clock): void {
  for (const feeder of barn.feeders) {
    const trouble = troubleOf(feeder, barn.now());
    if (trouble === troubleOf(feeder, before.now)) continue;
    tellOfStatus(barn, feeder);
    if (trouble) notify(barn, troubleNews(feeder, barn.now()));
  }
}

const statisticsEvery = 600;

function tellOfControllers(barn: Barn, before: Clock): void {
  const { clock } = barn;
  const counted =
    Math.floor(before.now / statisticsEvery) !== Math.floor(clock.now / statisticsEvery);
  const leaders = new Map(barn.feeders.map((feeder) => [feeder.controller, feeder]));
  for (const [{ device_mac, type }, feeder] of leaders) {
    const address = type === 'VORDA' ? { vorda_api: device_mac } : { api: device_mac };
    if (before.day !== clock.day) barn.tell({ cmd: 'EVENT_CLEAR_history', api_mac: device_mac });
    if (counted) {
      const data = statisticsOf(feeder, barn);
      barn.tell({ event_type: 'EVENT_FEEDER_STATISTICS', ...address, data });
    }
    if (counted && type === 'VORDA') {
      const data = { vorda_last_online_timestamp: clock.now };
      barn.tell({ event_type: 'VORDA_FEEDER_LAST_ONLINE_TIMESTAMP', ...address, data });
    }
    if (feeder.packet < 1005066) continue;
    const inside = stationsOf(device_mac, barn, clock);
    if (JSON.stringify(inside) !== JSON.stringify(stationsOf(device_mac, barn, before))) {
      barn.tell({ event_type: 'EVENT_STATIONS', ...address, data: inside });
    }
  }
}

/** Tells everything that has happened on a farm since that moment. */
export function tellSince(barn: Barn, before: Clock): void {
  tellOfCalves(barn, before);
  tellOfTrouble(barn, before);
  tellOfControllers(barn, before);
  tellOfTaxis(barn, before);
}
