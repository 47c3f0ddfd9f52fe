/** Files for spreadsheets about boxes and the work of milk taxis. They come whole in the answer. */
import { later, stateOf } from '../../area.ts';
import type { Answer, Area } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Connection } from '../../connection.ts';
import { managed } from '../../rights.ts';
import { ExportFormat } from './spreadsheet.ts';
import type { Cell } from './spreadsheet.ts';
import { sentInt, recordOf, replyTo, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { runsOn, targetOf, taxisOf } from '../taxis/taxis.ts';

/** Seconds for one file. */
const workTime = 4;

/**
 * The command is kept whole, because the period, the export settings and the reply are all taken
 * from it when the time is up.
 */
interface Work {
  connection: Connection;
  command: Message;
  began: number;
}

/**
 * begin adds to this list and goOn removes from it in place, so both must be handed the same array
 * for a barn.
 */
const workOf = stateOf((): Work[] => []);

/**
 * Gives no result itself; goOn sends it over the stored connection once workTime has passed.
 */
const begin: Answer = ({ barn, connection, command }) => {
  workOf(barn).push({ connection, command, began: barn.now() });
  return later;
};

const processes: Record<string, string> = {
  PVN_CLEANING_PROCESS: 'Reinigen',
  PVN_COOLING_PROCESS: 'Kuehlen',
  PVN_FEEDING_PROCESS: 'Fuettern',
  PVN_HEATING_PROCESS: 'Heizen',
  PVN_PASTEURIZATION_PROCESS: 'Pasteurisieren',
};

function rowsOf(barn: Barn, { cmd, data, velmora }: Message, format: ExportFormat): Cell[][] {
  const { process_type, timestamp_start, timestamp_end } = recordOf(data);
  const { clock } = barn;
  // Reaches back 90 days at most and not past today, so with today as day 20000 the span is 19910
  // to 20000, or 91 days.
  const first = Math.max(barn.dayAt(sentInt(timestamp_start)), clock.day - 90);
  const last = Math.min(barn.dayAt(sentInt(timestamp_end)), clock.day);
  // Both ends count: 19998 to 20000 gives three days. A period that ends before it begins gives
  // none.
  const days = Array.from({ length: Math.max(0, last - first + 1) }, (_, at) => first + at);
  // Kept unfiltered, because the first taxi decides the server when the command names none.
  const all = taxisOf(barn);
  // A server knows only its own.
  const taxis = all.filter((taxi) => taxi.velmora === (velmora ?? all[0]?.velmora));
  if (cmd === 'GET_boxes_export') {
    const boxes = taxis.flatMap(({ mac, boxes }) => boxes.map((box) => ({ mac, box })));
    return [
      ['Taxi', 'Box', 'Born', `Target (${format.unit('volume')})`],
      ...boxes.map(({ mac, box }): Cell[] => {
        // Sums the target over the whole period, so the box has one row however many days were
        // asked for.
        const target = days.reduce((sum, day) => sum + targetOf(box, day), 0);
        return [mac, box.box_number, format.day(box.born), format.amount('volume', target / 1000)];
      }),
    ];
  }
  // An unknown process_type looks up undefined and so matches no named process. Runs that have not
  // ended yet are left out.
  const runs = taxis
    .flatMap((taxi) => days.flatMap((day) => runsOn(taxi, day, barn)))
    .filter(({ type, end }) => type === processes[sentText(process_type)] && end <= barn.now());
  return [
    ['Taxi', 'Day', 'Minutes'],
    ...runs.map(({ taxi, start, end }): Cell[] => {
      // Start and end are in seconds: a run of 5400 gives 90 minutes.
      return [taxi.mac, format.day(barn.dayAt(start)), (end - start) / 60];
    }),
  ];
}

function goOn(barn: Barn): void {
  const open = workOf(barn);
  // Goes through a copy, because finished work is spliced out of the list and the entry after it
  // would otherwise be skipped.
  for (const work of [...open]) {
    const { connection, command, began } = work;
    // One second of four gives 25. The cap holds when the farm's clock jumps far ahead, and 100 is
    // still sent before the file.
    const progress = Math.min(100, Math.round(((barn.now() - began) / workTime) * 100));
    connection.send({ cmd: `${sentText(command['cmd'])}_progress`, data: { progress } });
    if (progress < 100) continue;
    open.splice(open.indexOf(work), 1);
    const format = new ExportFormat(recordOf(recordOf(command['data'])['export_settings']));
    // Rows are gathered now, not when the command came, so they show the barn as it is at the end
    // of the work.
    const { base64, ending } = format.file(rowsOf(barn, command, format));
    const name = command['cmd'] === 'GET_boxes_export' ? 'boxes' : 'processes';
    const data = { file_content: base64, filename: `${name}.${ending}` };
    connection.send(replyTo(command, { answer: 'SUCCESS', data }));
  }
}

export const taxiExportArea: Area = {
  commands: [managed('pvn/pvn_export', { GET_boxes_export: begin, GET_process_export: begin })],
  live: goOn,
};
