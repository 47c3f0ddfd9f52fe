/** The boxes of the milk taxis: what is known of each, and what users do with them. */
import { stateOf } from '../../area.ts';
import type { Area, Commands, Request } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { daySeconds } from '../../drinking.ts';
import { managed, noted } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { dosingId, dosingsOf, feedingsOn, lastFeeding } from './dosings.ts';
import { eventsOf } from '../taxis/settings.ts';
import {
  boxesOf,
  boxRecord,
  dosingKey,
  ofServer,
  remaindersOf,
  taxisOf,
  tellOfBox,
} from '../taxis/taxis.ts';
import { boxEvents, enteredEvents } from '../taxis/box-events.ts';
import type { Box, Taxi } from '../taxis/taxis.ts';

const done = { answer: 'SUCCESS' };
const refused = { answer: 'ERROR' };

export const idleBoxesOf = ({ idle, boxes }: Taxi) =>
  idle.filter(({ box_number }) => !boxes.some((box) => box.box_number === box_number));

/** A box that was empty or out of use is fed again. */
export function activate(barn: Barn, taxi: Taxi, box_number: number): Box | undefined {
  if (!idleBoxesOf(taxi).some((box) => box.box_number === box_number)) return undefined;
  // Each life of a box has an id of its own.
  const box_id = Math.max(0, ...boxesOf(barn).map(({ box }) => box.box_id)) + 1;
  const calves = { number: 1, buckets: 1, curve: 1, born: barn.clock.day - 1, appetite: 0.9 };
  const box = { box_id, box_number, life_ids: [], ...calves };
  taxi.boxes.push(box);
  return box;
}

/** By the id of the box. */
const notesOf = stateOf(() => new Map<number, { timestamp: number; note: string }[]>());

/** As far back as its calves are in it. */
function detailOf(barn: Barn, taxi: Taxi, box: Box, until = barn.clock.day): Message {
  const { box_number, born, number, buckets, curve, life_ids } = box;
  const days = Array.from({ length: Math.max(0, until - born) }, (_, at) => born + 1 + at);
  const [from, to] = [barn.when(born + 1), barn.when(until + 1)];
  const events = boxEvents(barn, taxi).filter(
    (event) => event.box_number === box_number && event.timestamp > from && event.timestamp < to,
  );
  return {
    box_id: box.box_id,
    box_number,
    number,
    buckets,
    curve,
    birth: born * daySeconds,
    time_activate: barn.when(born + 1),
    life_ids: life_ids.map(({ life_id, time_added, active }) => ({
      life_id,
      periods: { added: time_added, ...(!active && { removed: barn.now() }) },
    })),
    dosings: days
      .flatMap((day) => feedingsOn(barn, taxi, day))
      .flatMap((run) => dosingsOf(barn, run))
      .filter((dosing) => dosing['box_number'] === box_number),
    events: events.map(({ timestamp, label }) => ({ timestamp, event: { label } })),
    notes: notesOf(barn).get(box.box_id) ?? [],
    figures_by_label: boxRecord(barn, taxi, box)['figures_by_label'],
  };
}

interface Archived {
  taxi: Taxi;
  box: Box;
  box_archiv_filename: string;
  time_deactivate: number;
}

/** Calves that have grown up and left their boxes. */
const archiveOf = stateOf((barn) =>
  taxisOf(barn).flatMap((taxi) =>
    taxi.boxes.slice(0, 6).map((box, at): Archived => {
      const born = barn.clock.day - 75 - at * 3;
      const tags = box.life_ids.map((tag, calf) => ({
        ...tag,
        active: false,
        life_id: `276000${135000000 + (taxi.place * 100 + at) * 10 + calf}`,
        time_added: barn.when(born + 1),
      }));
      return archived(taxi, { ...box, born, life_ids: tags }, barn.when(born + 40));
    }),
  ),
);

const archived = (taxi: Taxi, box: Box, time_deactivate: number): Archived => ({
  taxi,
  box,
  time_deactivate,
  box_archiv_filename: `${taxi.mac}_${box.box_number}_${time_deactivate}.box`,
});

function rowOf(barn: Barn, { taxi, box, box_archiv_filename, time_deactivate }: Archived): Message {
  const { number, buckets, curve, box_number, life_ids, born } = box;
  return {
    box_archiv_filename,
    taxi_id: taxi.mac,
    box_number,
    number,
    buckets,
    curve,
    birth: born * daySeconds,
    time_activate: barn.when(born + 1),
    time_deactivate,
    life_ids: life_ids.map(({ life_id }) => ({ life_id })),
    figures_by_label: boxRecord(barn, taxi, box)['figures_by_label'],
  };
}

function deactivate(barn: Barn, taxi: Taxi, box: Box): void {
  taxi.boxes = taxi.boxes.filter((other) => other !== box);
  taxi.idle = taxi.idle.filter(({ box_number }) => box_number !== box.box_number);
  taxi.idle.push({ box_number: box.box_number, status: 0 });
  archiveOf(barn).push(archived(taxi, box, barn.now()));
  const data = { taxi_id: taxi.mac, box_number: box.box_number };
  barn.tell({ cmd: 'EVENT_delete_pvn4_box', velmora: taxi.velmora, data });
}

/** By its id, or by its number on its taxi. */
function find(barn: Barn, reference: unknown) {
  const { box_id, box_number, taxi_id } = recordOf(reference);
  return boxesOf(barn).find(({ taxi, box }) =>
    box_id === undefined
      ? taxi.mac === taxi_id && box.box_number === sentInt(box_number)
      : box.box_id === sentInt(box_id) && (taxi_id === undefined || taxi.mac === taxi_id),
  );
}

const isIn = (value: unknown, least: number, most: number) =>
  Number.isInteger(value) && Number(value) >= least && Number(value) <= most;

/** Takes what somebody has entered, or nothing of it. */
function change(barn: Barn, taxi: Taxi, box: Box, wanted: Message): boolean {
  const { number, buckets, curve, age, life_ids } = wanted;
  const tags = Array.isArray(life_ids) ? life_ids.map(recordOf) : [];
  const active = tags.filter((tag) => tag['active']);
  const isFine =
    isIn(number, 1, 99) &&
    isIn(buckets, 1, 99) &&
    isIn(curve, 1, 6) &&
    // An old age may stand as it is.
    (isIn(age, 1, 255) || age === barn.clock.day - box.born) &&
    active.length <= Number(number);
  if (!isFine) return false;
  Object.assign(box, { number, buckets, curve, born: barn.clock.day - Number(age) });
  box.life_ids = tags.map((tag) => ({
    life_id: sentText(tag['life_id']),
    active: Boolean(tag['active']),
    time_added: sentInt(tag['time_added']) || barn.now(),
  }));
  tellOfBox(barn, taxi, box);
  return true;
}

const withBox =
  (answer: (request: Request, taxi: Taxi, box: Box, data: Message) => Message) =>
  (request: Request): Message => {
    const data = recordOf(request.command['data']);
    const found = find(request.barn, data);
    return found ? answer(request, found.taxi, found.box, data) : refused;
  };

const questions: Commands = {
  GET_pvn4_box: withBox(({ barn }, taxi, box) => ({ ...done, data: detailOf(barn, taxi, box) })),
  GET_inactive_boxes: ofServer((taxis) =>
    taxis.flatMap((taxi) =>
      idleBoxesOf(taxi).map(({ box_number }) => ({
        taxi_id: taxi.mac,
        box_nr: box_number,
        velmora: taxi.velmora,
      })),
    ),
  ),
  /** The rows follow by themselves. */
  GET_archive_boxes({ barn, command }) {
    const velmora = sentText(command['velmora']) || taxisOf(barn)[0]?.velmora;
    const rows = archiveOf(barn).filter(({ taxi }) => taxi.velmora === velmora);
    for (let at = 0; at < rows.length; at += 5) {
      const data = rows.slice(at, at + 5).map((row) => rowOf(barn, row));
      barn.tell({ cmd: 'EVENT_archive_boxes', velmora, data });
    }
    return done;
  },
  GET_archive_box({ barn, command }) {
    const { box_archiv_filename } = recordOf(command['data']);
    const row = archiveOf(barn).find((one) => one.box_archiv_filename === box_archiv_filename);
    if (!row) return refused;
    const { taxi, box, time_deactivate } = row;
    const until = barn.dayAt(time_deactivate);
    return { ...done, data: { ...detailOf(barn, taxi, box, until), time_deactivate } };
  },
  GET_pvn4_boxes_without_remaining_amount: ofServer((taxis, barn) => ({
    boxes_without_remaining_amount: taxis.flatMap((taxi) => {
      const run = lastFeeding(barn, taxi);
      if (!run) return [];
      const dosings = dosingsOf(barn, run);
      return taxi.boxes
        .filter((box) => !remaindersOf(barn).has(dosingKey(box, run.process_id)))
        .flatMap((box) => {
          const { box_id, box_number } = box;
          const dosing = dosings.find((one) => one['box_number'] === box_number);
          const last_dosing_timestamp = dosing?.['timestamp'];
          return dosing
            ? {
                box_id,
                dosing_id: dosingId(run, box),
                taxi_id: taxi.mac,
                box_number,
                last_dosing_timestamp,
              }
            : [];
        });
    }),
  })),
};

const changes = managed('pvn/pvn_boxes_list', {
  SET_pvn4_box: withBox(({ barn }, taxi, box, data) =>
    change(barn, taxi, box, data) ? done : refused,
  ),
  SET_deactivate_pvn4_box: withBox(({ barn }, taxi, box) => {
    deactivate(barn, taxi, box);
    return done;
  }),
  SET_activate_pvn4_boxes({ barn, command }) {
    const wanted = Array.isArray(command['data']) ? command['data'].map(recordOf) : [];
    const boxes = wanted.map(({ taxi_id, box_nr }) => {
      const taxi = taxisOf(barn).find(({ mac }) => mac === taxi_id);
      const box = taxi && activate(barn, taxi, sentInt(box_nr));
      if (box) tellOfBox(barn, taxi, box);
      return box;
    });
    return boxes.length > 0 && boxes.every(Boolean) ? done : refused;
  },
  /** All calves come into one box; the others are empty then. */
  SET_merge_pvn4_boxes({ barn, command }) {
    const { merge_box, merge_boxes } = recordOf(command['data']);
    const target = find(barn, merge_box);
    const sources = (Array.isArray(merge_boxes) ? merge_boxes : []).map((box) => find(barn, box));
    if (!target || sources.length === 0 || sources.includes(undefined)) return refused;
    if (!change(barn, target.taxi, target.box, recordOf(merge_box))) return refused;
    for (const source of sources) {
      if (source && source.box !== target.box) deactivate(barn, source.taxi, source.box);
    }
    return done;
  },
});

const findings = noted('pvn/pvn_boxes_list', {
  SET_pvn4_box_event: withBox(({ barn }, taxi, box, { event_id }) => {
    const event = eventsOf(barn, taxi.velmora).find(
      (one) => one['event_id'] === event_id && !one['deleted'],
    );
    if (!event) return refused;
    const data = {
      box_event_id: `${box.box_id}_${barn.now()}_${sentInt(event_id)}`,
      taxi_id: taxi.mac,
      box_number: box.box_number,
      timestamp: barn.now(),
      label: sentText(event['label']),
    };
    enteredEvents(barn).push(data);
    barn.tell({ cmd: 'EVENT_pvn4_box_event', velmora: taxi.velmora, data });
    return done;
  }),
  SET_pvn4_box_note: withBox(({ barn }, _, { box_id }, data) => {
    const note = sentText(data['note']);
    if (!note) return refused;
    const notes = notesOf(barn);
    notes.set(box_id, [...(notes.get(box_id) ?? []), { timestamp: barn.now(), note }]);
    return done;
  }),
});

const remainders = noted('pvn/pvn_remaining_amount', {
  SET_pvn4_remaining_amount: withBox(({ barn }, taxi, box, { dosing_id, remaining_amount }) => {
    const run = lastFeeding(barn, taxi);
    if (!run || dosingId(run, box) !== dosing_id || !isIn(remaining_amount, 0, 100_000)) {
      return refused;
    }
    remaindersOf(barn).set(dosingKey(box, run.process_id), Number(remaining_amount));
    tellOfBox(barn, taxi, box);
    return done;
  }),
});

export const boxArea: Area = { commands: [questions, changes, findings, remainders] };
