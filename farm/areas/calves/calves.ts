/** What a feeder tells about its calves, and what users may change. */
import { each } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { calfRecord, hasRight, isInAlarm, rightOf } from '../../calf-record.ts';
import { chance, pick } from '../../chance.ts';
import { beginnings } from '../../clock.ts';
import type { Clock } from '../../clock.ts';
import { visitsBetween } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { archiveOf } from './archive.ts';
import { groupsInUse } from '../curves/curves.ts';
import { tellOfEarTag } from '../ear-tags/ear-tags.ts';
import {
  acknowledged,
  feederCommands,
  feedsConcentrate,
  isVorda,
  refused,
} from '../feeders/feeders.ts';
import type { Feeder } from '../feeders/feeders.ts';
import { tellOfVisit } from './history.ts';
import { calfNews, notify } from '../notifications/notifications.ts';

export const calvesOf = ({ calves }: Barn, feeder: Feeder) =>
  [...calves.values()].filter((calf) => calf.feeder === feeder);

const controllerOf = ({ address }: Feeder) => address.api ?? address.vorda_api;

/** Who stands on a feeder, with the milk that waits for each. */
function calfList(feeder: Feeder, barn: Barn): Message {
  const { clock } = barn;
  const own = calvesOf(barn, feeder);
  // The feeders of one controller share its calves: each names those of the others as not its own.
  const siblings = [...barn.calves.values()].filter(
    (calf) => calf.feeder !== feeder && controllerOf(calf.feeder) === controllerOf(feeder),
  );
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
  // An event changes only what it names: a calf that has lost its ear tag has an empty one.
  const data: Message = { CALF_lom: '', ...calfRecord(calf, barn.clock) };
  const event = { ...address, KRV_number };
  const alarm = { [calf.CALF_iso]: data['alarm'] };
  barn.tell({ event_type: 'EVENT_CALF_data', ...event, CALF_iso: calf.CALF_iso, data });
  barn.tell({ event_type: 'EVENT_ALARM', ...event, data: alarm });
}

function tellOfList(barn: Barn, feeder: Feeder): void {
  const { address, KRV_number } = feeder;
  barn.tell({ event_type: 'EVENT_LIST', ...address, KRV_number, data: calfList(feeder, barn) });
}

/**
 * Changes a calf that stands on the feeder which the command names. The feeder refuses when `edit`
 * gives nothing.
 */
const change =
  (edit: (calf: Calf, data: Message, barn: Barn) => Partial<Calf> | undefined) =>
  (feeder: Feeder, barn: Barn, command: Message): Message => {
    const calf = barn.calves.get(sentText(command['CALF_iso']));
    const edited = calf?.feeder === feeder && edit(calf, recordOf(command['data']), barn);
    if (!edited) return refused;
    // A new record, because what a calf drinks is remembered by its record.
    const changed = { ...calf, ...edited };
    barn.calves.set(calf.CALF_iso, changed);
    tellOfCalf(barn, changed);
    tellOfList(barn, feeder);
    if (changed.born !== calf.born) {
      const { CALF_iso } = calf;
      const api_mac = feeder.controller.device_mac;
      barn.tell({ cmd: 'EVENT_CALF_history_reset', CALF_iso, api_mac });
    }
    if (calf.CALF_lom !== changed.CALF_lom || calf.CALF_number !== changed.CALF_number) {
      for (const tag of new Set([calf.CALF_lom, changed.CALF_lom])) tellOfEarTag(barn, tag);
    }
    return acknowledged;
  };

/** The fields that a feeder cannot take are refused together with those that it could. */
const editValues = change((calf, data, barn) => {
  const { CALF_number = calf.CALF_number, CALF_grp = calf.group, CALF_age } = data;
  const [number, group] = [sentInt(CALF_number), sentInt(CALF_grp)];
  const age = CALF_age === undefined ? barn.clock.day - calf.born : sentInt(CALF_age);
  const born = barn.clock.day - age;
  const isTaken = calvesOf(barn, calf.feeder).some(
    (other) => other.CALF_iso !== calf.CALF_iso && other.CALF_number === number,
  );
  if (isTaken || number < 1 || number > 999_999 || age < 1 || age > 255) return undefined;
  if (group !== calf.group && !groupsInUse(calf.feeder).includes(group)) return undefined;
  return { CALF_number: number, group, born, attached: Math.max(calf.attached, born) };
});

/** Without a tag in the message the calf loses its own. */
const editTag = change((calf, { CALF_lom }, barn) => {
  if (!CALF_lom) return { CALF_lom: undefined };
  const tag = sentText(CALF_lom);
  const isBorne = [...barn.calves.values()].some(
    (other) => other.CALF_lom === tag && other.CALF_iso !== calf.CALF_iso,
  );
  return /^\d{15}$/.test(tag) && !isBorne ? { CALF_lom: tag } : undefined;
});

function leave(feeder: Feeder, barn: Barn, CALF_iso: unknown): boolean {
  const calf = barn.calves.get(sentText(CALF_iso));
  if (calf?.feeder !== feeder) return false;
  barn.calves.delete(calf.CALF_iso);
  archiveOf(barn).push({ ...calf, detached: barn.clock.day });
  tellOfList(barn, feeder);
  tellOfEarTag(barn, calf.CALF_lom);
  return true;
}

/** A feeder that only detaches calves does not delete them. */
const remove = (feeder: Feeder, barn: Barn, { cmd, data }: Message) => {
  const canDelete = sentInt(feeder.config['api_config_delete_on_detach']) === 1;
  if (cmd === 'CALF_remove' && !canDelete) return refused;
  return leave(feeder, barn, recordOf(data)['CALF_iso']) ? acknowledged : refused;
};

const allCalves = (feeder: Feeder, barn: Barn) => ({
  data: Object.fromEntries(
    calvesOf(barn, feeder).map((calf) => [calf.CALF_iso, calfRecord(calf, barn.clock)]),
  ),
});

const questions = feederCommands({
  GET_ALL_CALVES: allCalves,
  GET_CALVES: allCalves,
  GET_LIST: (feeder, barn) => ({ data: calfList(feeder, barn) }),
  GET_NOTES: (_, barn, { CALF_iso }) => ({
    data: barn.calves.get(sentText(CALF_iso))?.notes ?? [],
  }),
});

const changes = managed(
  'feeder/feeder_calf_list',
  feederCommands({
    SET_CALF_values: editValues,
    SET_CALF_lom: editTag,
    SET_CALF_status: change((_, data) => ({
      forced: recordOf(data['mask'])['CALF_STATUS_FORCE_RIGHT'] === 1,
    })),
    CALF_remove: remove,
    CALF_chancel: remove,
    SET_ARCHIVE_CALF: (feeder, barn, { CALF_iso }) =>
      isVorda(feeder) && leave(feeder, barn, CALF_iso) ? { message: 'OK' } : { message: 'ERROR' },
  }),
);

const tellOfNotes = (barn: Barn, { CALF_iso }: Calf) =>
  barn.tell({ event_type: 'EVENT_NOTE', data: { iso: CALF_iso } });

const notes: Commands = {
  SET_NOTE({ barn, command }) {
    const calf = barn.calves.get(sentText(command['CALF_iso']));
    if (!calf) return { message: 'ERROR' };
    const { user, text } = recordOf(command['data']);
    calf.notes.push({ time_start: barn.now(), user, text: sentText(text) });
    tellOfNotes(barn, calf);
    return { message: 'SUCCESS' };
  },
};

/** Lets a calf feed elsewhere from now on. Its old feeder tells first that it has gone. */
export function moveCalf(barn: Barn, calf: Calf, feeder: Feeder): void {
  const moved = { ...calf, feeder };
  barn.calves.set(calf.CALF_iso, moved);
  tellOfList(barn, calf.feeder);
  tellOfList(barn, feeder);
  tellOfCalf(barn, moved);
  if (feeder.controller !== calf.feeder.controller) tellOfEarTag(barn, calf.CALF_lom);
}

/** Now and then a calf discovers the other feeder of its controller. */
function wander(barn: Barn, before: Clock): void {
  if (barn.calves.size === 0) return;
  for (const time of beginnings(1800, before, barn.clock)) {
    const draw = chance(barn.seed, 'wander', time);
    const calf = pick(draw, [...barn.calves.values()]);
    const others = barn.feeders.filter(
      (feeder) => feeder !== calf.feeder && feeder.controller === calf.feeder.controller,
    );
    if (others.length > 0) moveCalf(barn, calf, pick(draw, others));
  }
}

/** Alarms grow older by the hour, also those of calves that do not come. */
function ageAlarms(barn: Barn): void {
  for (const feeder of barn.feeders) {
    const { address, KRV_number } = feeder;
    const alarms = calvesOf(barn, feeder).map((calf) => [
      calf.CALF_iso,
      calfRecord(calf, barn.clock)['alarm'],
    ]);
    const data = Object.fromEntries(alarms) as Message;
    barn.tell({ event_type: 'EVENT_ALARM', ...address, KRV_number, data });
  }
}

function drink(barn: Barn, before: Clock): void {
  const changed = new Set<Feeder>();
  const isNewDay = before.day !== barn.clock.day;
  const isNewHour = [...beginnings(3600, before, barn.clock)].length > 0;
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
    // Concentrate is given by the hour.
    const isNewMeal = isNewHour && feedsConcentrate(calf.feeder);
    if (!drank && !isNewDay && !isNewAlarm && !isNewRight && !isNewMeal) continue;
    tellOfCalf(barn, calf);
    changed.add(calf.feeder);
    if (isNewAlarm) notify(barn, calfNews(calf, barn.now()));
  }
  for (const feeder of changed) tellOfList(barn, feeder);
  if (isNewHour) ageAlarms(barn);
}

export const calfArea: Area = {
  commands: [questions, changes, notes],
  live(barn, before) {
    drink(barn, before);
    wander(barn, before);
  },
  repeats: [
    each(({ feeders }) => feeders, tellOfList),
    each(({ calves }) => calves.values(), tellOfCalf),
    each(({ calves }) => [...calves.values()].filter(({ notes }) => notes.length), tellOfNotes),
  ],
};
