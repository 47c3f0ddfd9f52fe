/**
 * Ear tags that are registered for assignment, and who bears them: calves on feeders, and boxes of
 * the taxis.
 */
import { each, once, stateOf } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { managed } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { activate, idleBoxesOf } from '../boxes/boxes.ts';
import { boxesOf, tellOfBox, taxisOf } from '../taxis/taxis.ts';
import type { Box, Taxi } from '../taxis/taxis.ts';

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

function tellOfAll(barn: Barn): void {
  const data = recordsOf(barn, registeredOf(barn));
  barn.tell({ event_type: 'EVENT_ASSIGNABLE_LIFE_IDS', data });
}

const questions: Commands = {
  GET_ASSIGNABLE_LIFE_IDS: ({ barn }) => ({
    answer: 'SUCCESS',
    data: recordsOf(barn, registeredOf(barn)),
  }),

  /** Beside the idle ones, 2 can take a tag, and in 9 every calf has one. */
  GET_all_pvn4_boxes_for_lom_selection({ barn, command }) {
    const { velmora } = command;
    const data = taxisOf(barn)
      .filter((taxi) => velmora === undefined || taxi.velmora === velmora)
      .flatMap((taxi) => {
        const fed = taxi.boxes.map(
          ({ box_number, life_ids, number }) =>
            [box_number, life_ids.length < number ? 2 : 9] as const,
        );
        const others = idleBoxesOf(taxi).map(
          ({ box_number, status }) => [box_number, status] as const,
        );
        return [...fed, ...others].map(([box_nr, status]) => ({
          box_nr,
          status,
          taxi_id: taxi.mac,
          velmora: taxi.velmora,
        }));
      });
    return { answer: 'SUCCESS', data };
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
    const tag = sentText(LifeId);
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
    const tag = sentText(life_id);
    const taxi = taxisOf(barn).find(({ mac }) => mac === taxi_id);
    const number = sentInt(box_number) ?? 0;
    if (!taxi || !isTag(tag) || boxesOf(barn).some(({ box }) => bears(box, tag))) return refused;
    const fed = taxi.boxes.find((box) => box.box_number === number);
    const box = fed ?? activate(barn, taxi, number);
    if (!box) return refused;
    box.life_ids.push({ life_id: tag, active: true, time_added: barn.now() });
    box.number = Math.max(box.number, box.life_ids.length);
    return changed(barn, taxi, box, tag);
  },

  DELETE_pvn4_life_id({ barn, command }) {
    const { taxi_id, box_id, life_id } = recordOf(command['data']);
    const tag = sentText(life_id);
    const found = boxesOf(barn).find(
      ({ taxi, box }) => taxi.mac === taxi_id && box.box_id === sentInt(box_id) && bears(box, tag),
    );
    if (!found) return refused;
    const { taxi, box } = found;
    box.life_ids = box.life_ids.filter(({ life_id }) => life_id !== tag);
    return changed(barn, taxi, box, tag);
  },
});

export const earTagArea: Area = {
  commands: [questions, changes],
  repeats: [once(tellOfAll), each((barn) => [...registeredOf(barn)].slice(0, 40), tellOfEarTag)],
};
