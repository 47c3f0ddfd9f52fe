/**
 * Ear tags that are registered for assignment, and who bears them: calves on feeders, and boxes of
 * the taxis.
 */
import { stateOf } from '../area.ts';
import type { Area, Commands } from '../area.ts';
import type { Barn } from '../barn.ts';
import { managed } from '../rights.ts';
import { intOf, recordOf, textOf } from '../wire.ts';
import type { Message } from '../wire.ts';
import { boxesOf, tellOfBox, taxisOf } from './taxis.ts';
import type { Box, Taxi } from './taxis.ts';

const isTag = (text: string) => /^\d{15}$/.test(text);

/** All that somebody bears, and some spare ones. */
const registeredOf = stateOf((barn) => {
  const onCalves = [...barn.calves.values()].flatMap(({ CALF_lom }) => CALF_lom ?? []);
  const onBoxes = boxesOf(barn).flatMap(({ box }) => box.life_ids.map(({ life_id }) => life_id));
  const spare = Array.from({ length: 25 }, (_, at) => `276000${130000000 + at * 7}`);
  return new Set([...onCalves, ...onBoxes, ...(barn.size === 'none' ? [] : spare)]);
});

const bears = (box: Box, tag: string) => box.life_ids.some(({ life_id }) => life_id === tag);

/** One record; the machines that hold the tag stand in it by their controller or server. */
function recordsOf(barn: Barn, tags: Iterable<string>, AvailableForAssignment = true): Message[] {
  const free = { BoxNumber: 0, BoxId: 0, TaxiId: '', CalfNumber: 0 };
  const devices = new Map<string, Message>();
  const hold = (tag: string, device: string, assignment: Partial<typeof free>) => {
    const held = { [device]: { Assignment: { ...free, ...assignment } } };
    devices.set(tag, { ...devices.get(tag), ...held });
  };
  for (const { CALF_lom, CALF_number, feeder } of barn.calves.values()) {
    if (CALF_lom) hold(CALF_lom, feeder.controller.device_mac, { CalfNumber: CALF_number });
  }
  for (const { taxi, box } of boxesOf(barn)) {
    const assignment = { BoxNumber: box.box_number, BoxId: box.box_id, TaxiId: taxi.mac };
    for (const { life_id } of box.life_ids) hold(life_id, taxi.velmora, assignment);
  }
  return [...tags].map((LifeId) => ({
    LifeId,
    AvailableForAssignment,
    Devices: devices.get(LifeId) ?? {},
  }));
}

/** Tells every app who bears the tag now. One that was never registered is no business of theirs. */
export function tellOfEarTag(barn: Barn, tag: string | undefined): void {
  if (!tag || !registeredOf(barn).has(tag)) return;
  const [data] = recordsOf(barn, [tag]);
  barn.tell({ event_type: 'EVENT_ASSIGNABLE_LIFE_ID', data });
}

const questions: Commands = {
  GET_ASSIGNABLE_LIFE_IDS: ({ barn }) => ({
    answer: 'SUCCESS',
    data: recordsOf(barn, registeredOf(barn)),
  }),

  /** 0: out of use, 1: empty, 2: can take a tag, 9: every calf in it has one. */
  GET_all_pvn4_boxes_for_lom_selection({ barn, command }) {
    const { velmora } = command;
    const boxes = boxesOf(barn)
      .filter(({ taxi }) => velmora === undefined || taxi.velmora === velmora)
      .map(({ taxi, box }) => ({
        box_nr: box.box_number,
        taxi_id: taxi.mac,
        status: box.life_ids.length < box.number ? 2 : 9,
        velmora: taxi.velmora,
      }));
    const unused = taxisOf(barn).flatMap((taxi) =>
      [1, 1, 0].map((status, at) => ({
        box_nr: taxi.boxes.length + at + 1,
        taxi_id: taxi.mac,
        status,
        velmora: taxi.velmora,
      })),
    );
    return { answer: 'SUCCESS', data: [...boxes, ...unused] };
  },
};

const changed = (barn: Barn, taxi: Taxi, box: Box, tag: string): Message => {
  tellOfBox(barn, taxi, box);
  tellOfEarTag(barn, tag);
  return { answer: 'SUCCESS' };
};

const refused = { answer: 'ERROR' };

const changes = managed('life_ids/manage_life_ids', {
  SET_ASSIGNABLE_LIFE_ID({ barn, command }) {
    const { LifeId, AvailableForAssignment } = recordOf(command['data']);
    const tag = textOf(LifeId);
    const isWanted = AvailableForAssignment === true;
    const [record] = recordsOf(barn, [tag], isWanted);
    const isBorne = Object.keys(recordOf(record?.['Devices'])).length > 0;
    if (!isTag(tag) || (isBorne && !isWanted)) return refused;
    if (isWanted) registeredOf(barn).add(tag);
    else registeredOf(barn).delete(tag);
    barn.tell({ event_type: 'EVENT_ASSIGNABLE_LIFE_ID', data: record });
    return { answer: 'SUCCESS' };
  },

  SET_pvn4_life_id({ barn, command }) {
    const { taxi_id, box_number, life_id } = recordOf(command['data']);
    const tag = textOf(life_id);
    const found = boxesOf(barn).find(
      ({ taxi, box }) => taxi.mac === taxi_id && box.box_number === intOf(box_number),
    );
    if (!found || !isTag(tag) || boxesOf(barn).some(({ box }) => bears(box, tag))) return refused;
    const { taxi, box } = found;
    box.life_ids.push({ life_id: tag, active: true, time_added: barn.now() });
    box.number = Math.max(box.number, box.life_ids.length);
    return changed(barn, taxi, box, tag);
  },

  DELETE_pvn4_life_id({ barn, command }) {
    const { taxi_id, box_id, life_id } = recordOf(command['data']);
    const tag = textOf(life_id);
    const found = boxesOf(barn).find(
      ({ taxi, box }) => taxi.mac === taxi_id && box.box_id === intOf(box_id) && bears(box, tag),
    );
    if (!found) return refused;
    const { taxi, box } = found;
    box.life_ids = box.life_ids.filter(({ life_id }) => life_id !== tag);
    return changed(barn, taxi, box, tag);
  },
});

export const earTagArea: Area = { commands: [questions, changes] };
