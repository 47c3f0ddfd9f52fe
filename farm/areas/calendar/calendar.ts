/** The calendar of the farm: what its milk taxis did on each day, and the notes of its users. */
import { each, stateOf } from '../../area.ts';
import type { Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import { between, chance, pick } from '../../chance.ts';
import type { Clock } from '../../clock.ts';
import { daySeconds } from '../../drinking.ts';
import { noted } from '../../rights.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { dosingsOf } from '../boxes/dosings.ts';
import { machinesIn } from '../machines/devices.ts';
import { runsOn, tankAt, taxisOf } from '../taxis/taxis.ts';
import type { Run, Taxi, TaxiWork } from '../taxis/taxis.ts';

const types: Record<TaxiWork, string> = {
  Fuettern: 'PVN_FEEDING_PROCESS',
  Heizen: 'PVN_HEATING_PROCESS',
  Kuehlen: 'PVN_COOLING_PROCESS',
  Reinigen: 'PVN_CLEANING_PROCESS',
  Pasteurisieren: 'PVN_PASTEURIZATION_PROCESS',
};

/** What has to be asked to see all of it. */
const detailCommands: Record<TaxiWork, string> = {
  Fuettern: 'GET_archive_process',
  Heizen: 'GET_archive_heating_process',
  Kuehlen: 'GET_archive_heating_process',
  Pasteurisieren: 'GET_archive_heating_process',
  Reinigen: 'GET_archive_cleaning_process',
};

/** A taxi remembers its work for a year. */
const remembered = 365;

/** All that began between two moments, and not after now. */
function runsBetween(barn: Barn, taxi: Taxi, from: number, to: number): Run[] {
  const { now, day } = barn.clock;
  const first = Math.max(Math.floor(from / daySeconds) - 1, day - remembered);
  const days = Math.min(Math.floor(to / daySeconds) + 1, day) - first + 1;
  return Array.from({ length: Math.max(0, days) }, (_, at) => runsOn(taxi, first + at, barn))
    .flat()
    .filter(({ start }) => start >= from && start < to && start <= now);
}

function alertsOf({ taxi, process_id, type }: Run): Message[] {
  const draw = chance('alert', taxi.mac, process_id);
  if (draw() > 0.08) return [];
  const feeding = ['Milk temperature below 35 °C', 'Box 7: less than half was drunk'];
  const names = type === 'Fuettern' ? feeding : ['Temperature not reached in time'];
  return names.slice(0, between(draw, 1, names.length)).map((name) => ({ name }));
}

function entryOf(barn: Barn, run: Run): Message {
  const { taxi, process_id, type, start, end } = run;
  const isOver = end <= barn.now();
  const { device_name } = barn.devices[taxi.velmora]?.devices?.[taxi.mac] ?? {};
  return {
    unique_identifier: `${taxi.mac}_${process_id}`,
    type: types[type],
    state: alertsOf(run).length > 0 ? 'ALARM' : 'STANDARD',
    start_timestamp: start,
    ...(isOver && { end_timestamp: end }),
    text: `${device_name || taxi.mac}, ${tankAt(type, 0).pressure} l`,
    device_mac: taxi.mac,
    detail_data: { cmd: detailCommands[type], data: { taxi_id: taxi.mac, process_id } },
  };
}

function spread(values: number[], name: string): Message {
  const sum = values.reduce((total, value) => total + value, 0);
  return {
    [`${name}_min`]: Math.min(...values),
    [`${name}_max`]: Math.max(...values),
    [`${name}_avg`]: sum / values.length,
  };
}

const valuesOf = (records: Message[], name: string) =>
  records.map((record) => Number(record[name] ?? 0));
const sumOf = (values: number[]) => values.reduce((total, value) => total + value, 0);

function feedingOf(run: Run, barn: Barn): Message {
  const dosings = dosingsOf(barn, run);
  const first = dosings[0];
  if (!first) return { dosings };
  const amounts = valuesOf(dosings, 'amount');
  const times = valuesOf(dosings, 'timestamp');
  const pauses = times.slice(1).map((time, at) => time - (times[at] ?? time));
  const short = dosings.filter(
    ({ amount, target_amount }) => Number(amount) < Number(target_amount),
  );
  const draw = chance('events', run.taxi.mac, run.process_id);
  const seen = pick(draw, dosings);
  return {
    dosings,
    events: [{ timestamp: seen['timestamp'], event: { label: 'Milk refused' } }],
    notes: draw() < 0.3 ? [{ timestamp: seen['timestamp'], note: 'Coughs a little' }] : [],
    figures: {
      amount_sum: sumOf(amounts),
      amount_consumed: sumOf(amounts) - sumOf(valuesOf(dosings, 'remaining_amount')),
      ...spread(amounts, 'amount'),
      ...spread(valuesOf(dosings, 'temperature'), 'temperature'),
      count: dosings.length,
      count_without: 0,
      count_added: 0,
      count_reduced: short.length,
      ...(pauses.length > 0 && spread(pauses, 'pause')),
      dosings_per_minute: (dosings.length * 60) / (run.end - run.start),
    },
  };
}

function tankOf({ type, start, end }: Run, now: number): Message {
  const minutes = Math.floor((Math.min(end, now) - start) / 60) + 1;
  const process_data = Array.from({ length: minutes }, (_, minute) => ({
    timestamp: start + minute * 60,
    ...tankAt(type, (minute * 60) / (end - start)),
  }));
  const temperatures = spread(valuesOf(process_data, 'pot_c'), 'temperature');
  return {
    process_data,
    figures: { ...spread(valuesOf(process_data, 'pressure'), 'level'), ...temperatures },
  };
}

/** Everything that a taxi has noted of one piece of its work. */
function detailOf({ barn, command }: Parameters<Commands[string]>[0]): Message {
  const { taxi_id, process_id } = recordOf(command['data']);
  const taxi = taxisOf(barn).find(({ mac }) => mac === taxi_id);
  const run =
    taxi && runsOn(taxi, Math.floor(sentInt(process_id) / 10), barn)[sentInt(process_id) % 10];
  if (!run || detailCommands[run.type] !== command['cmd'] || run.start > barn.now()) {
    return { message: 'ERROR' };
  }
  const { type, start, end } = run;
  const common = { start, ...(end <= barn.now() && { end }), alerts: alertsOf(run) };
  const rest = type === 'Fuettern' ? feedingOf(run, barn) : tankOf(run, barn.now());
  return { message: 'SUCCESS', data: { ...common, ...rest } };
}

interface Note {
  calendar_note_id: number;
  timestamp: number;
  note: string;
}

/** What the farm's people have written down is kept by the cloud. */
const notesOf = stateOf(({ clock, farm_id, when }): Note[] =>
  ['New milk powder', 'Vet: dehorning in boxes 3, 7 and 12'].map((note, at) => ({
    calendar_note_id: farm_id * 1000 + at,
    timestamp: when(clock.day + at * 3 - 2, 8 * 3600),
    note,
  })),
);

const entryOfNote = ({ calendar_note_id, timestamp, note }: Note): Message => ({
  unique_identifier: `note_${calendar_note_id}`,
  type: 'NOTIFICATION',
  state: 'STANDARD',
  start_timestamp: timestamp,
  end_timestamp: timestamp,
  text: note,
  device_mac: 'Velnet',
  detail_data: { cmd: 'GET_calendar_note', data: { calendar_note_id } },
});

const tellOfNote = (barn: Barn, note: Note) =>
  barn.tell({ event_type: 'EVENT_calendar_velnet', data: [entryOfNote(note)] });

const windowOf = (command: Message) => {
  const { start_timestamp, end_timestamp } = recordOf(command['data']);
  return [sentInt(start_timestamp), sentInt(end_timestamp)] as const;
};

const questions: Commands = {
  GET_calendar({ barn, command }) {
    // On the farm network there is one server, which nobody names.
    const velmora = command['velmora'] ?? Object.keys(barn.devices)[0];
    const data = taxisOf(barn)
      .filter((taxi) => taxi.velmora === velmora)
      .flatMap((taxi) => runsBetween(barn, taxi, ...windowOf(command)))
      .map((run) => entryOf(barn, run));
    return { message: 'SUCCESS', velmora, data };
  },
  GET_calendar_velnet({ barn, command }) {
    const [from, to] = windowOf(command);
    const notes = notesOf(barn).filter(({ timestamp }) => timestamp >= from && timestamp < to);
    return { message: 'SUCCESS', data: notes.map(entryOfNote) };
  },
  GET_calendar_devices({ barn }) {
    const devices = machinesIn(barn).map(({ type, device_mac, device_name }) => ({
      type,
      device_mac,
      device_name,
    }));
    return { message: 'SUCCESS', data: { devices } };
  },
  GET_archive_process: detailOf,
  GET_archive_heating_process: detailOf,
  GET_archive_cleaning_process: detailOf,
};

const changes = noted('calendar', {
  SET_calendar_note({ barn, command }) {
    const { timestamp, note } = recordOf(command['data']);
    const notes = notesOf(barn);
    if (!sentText(note) || !sentInt(timestamp)) return { message: 'ERROR' };
    const last = Math.max(barn.farm_id * 1000, ...notes.map((one) => one.calendar_note_id));
    const added = {
      calendar_note_id: last + 1,
      timestamp: sentInt(timestamp),
      note: sentText(note),
    };
    notes.push(added);
    tellOfNote(barn, added);
    return { message: 'SUCCESS' };
  },
  DELETE_calendar_note({ barn, command }) {
    const { calendar_note_id } = recordOf(command['data']);
    const notes = notesOf(barn);
    const at = notes.findIndex((note) => note.calendar_note_id === calendar_note_id);
    if (at < 0) return { message: 'ERROR' };
    notes.splice(at, 1);
    const unique_identifier = `note_${String(calendar_note_id)}`;
    barn.tell({ event_type: 'EVENT_delete_calendar_entry', data: { unique_identifier } });
    return { message: 'SUCCESS' };
  },
});

const tellOfRun = (barn: Barn, run: Run) =>
  barn.tell({
    event_type: 'EVENT_calendar',
    velmora: run.taxi.velmora,
    data: [entryOf(barn, run)],
  });

const today = (barn: Barn) =>
  taxisOf(barn)
    .flatMap((taxi) => runsOn(taxi, barn.clock.day, barn))
    .filter(({ start }) => start <= barn.now());

/** A piece of work enters the calendar when it begins, and again when it is done. */
function tellOfWork(barn: Barn, before: Clock): void {
  const isNew = (time: number) => time > before.now && time <= barn.now();
  for (const run of today(barn)) if (isNew(run.start) || isNew(run.end)) tellOfRun(barn, run);
}

export const calendarArea: Area = {
  commands: [questions, changes],
  live: tellOfWork,
  repeats: [each(today, tellOfRun), each(notesOf, tellOfNote)],
};
