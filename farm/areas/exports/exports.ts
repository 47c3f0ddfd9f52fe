/**
 * Files that the server makes of what feeders and scales know. It works on each for some seconds,
 * tells all apps how far it is, and keeps the last file of every source.
 */
import { stateOf } from '../../area.ts';
import type { Answer, Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Clock } from '../../clock.ts';
import { dayOf, daySeconds, lifeBefore, sumsOf } from '../../drinking.ts';
import { managed } from '../../rights.ts';
import { ExportFormat } from './spreadsheet.ts';
import type { Cell } from './spreadsheet.ts';
import { sentInt, recordOf, sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { calvesOf } from '../calves/calves.ts';
import { feederOf } from '../feeders/feeders.ts';
import { weighingsOf } from '../weighing/scales.ts';

interface Export {
  /** Who tells of it: "GET_EXPORT_STATE", or the one for scales. */
  cmd: string;
  export_device: Message;
  /** What the apps are told. */
  state: Message;
  began: number;
  settings: Message;
  file?: string;
}

/** Seconds for one file. */
const workTime = 6;

/** By source and type. */
const exportsOf = stateOf(() => new Map<string, Export>());

const sources = ['api', 'feeder', 'vorda_api', 'vorda_feeder', 'pj', 'export_type'];
const keyOf = (device: Message) => sources.map((field) => sentText(device[field])).join('/');

type Rows = (
  barn: Barn,
  device: Message,
  format: ExportFormat,
  from: number,
  to: number,
) => Cell[][];

/** First and last day of the range, as far as feeders remember. */
function daysIn({ clock }: Barn, from: number, to: number): number[] {
  const first = Math.max(Math.floor(from / daySeconds), clock.day - 90);
  const last = Math.min(Math.floor(to / daySeconds), clock.day);
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, at) => first + at);
}

const tables: Record<string, Rows> = {
  calves_summaries(barn, device, format, from, to) {
    const feeder = feederOf(barn, device);
    const calves = feeder ? calvesOf(barn, feeder) : [];
    const last = Math.floor(to / daySeconds);
    return [
      ['Calf', 'Ear tag', 'Born', 'Days', `Drunk (${format.unit('volume')})`],
      ...calves
        .filter(
          ({ attached }) => attached <= last && attached * daySeconds >= from - 90 * daySeconds,
        )
        .map((calf): Cell[] => {
          const { consumed, daysTotal } = lifeBefore(calf, barn.clock.day);
          const drunk = format.amount('volume', consumed / 1000);
          return [calf.CALF_number, calf.CALF_lom ?? '', format.day(calf.born), daysTotal, drunk];
        }),
    ];
  },

  day_summaries(barn, device, format, from, to) {
    const feeder = feederOf(barn, device);
    const calves = feeder ? calvesOf(barn, feeder) : [];
    const rows = daysIn(barn, from, to).map((day): Cell[] => {
      const drinking = calves.map((calf) => dayOf(calf, day)).filter(({ amount }) => amount > 0);
      const until = day === barn.clock.day ? barn.clock.seconds : daySeconds;
      const drunk = drinking.reduce((sum, one) => sum + sumsOf(one, until).consumed, 0);
      return [format.day(day), drinking.length, format.amount('volume', drunk / 1000)];
    });
    return [['Day', 'Calves', `Drunk (${format.unit('volume')})`], ...rows];
  },

  weighings(barn, { pj }, format, from, to) {
    const own = weighingsOf(barn, sentText(pj)).filter(({ time }) => time >= from && time <= to);
    return [
      ['Day', 'Ear tag', `Weight (${format.unit('weight')})`],
      ...own.map(({ time, lom = '', weight }): Cell[] => [
        format.day(Math.floor(time / daySeconds)),
        lom,
        weight === undefined ? '' : format.amount('weight', Number(weight)),
      ]),
    ];
  },
};

const tell = (barn: Barn, { cmd, export_device, state }: Export) =>
  barn.tell({ cmd, export_device, data: state });

/** The name of the last file stays until the next one is there. */
function turnTo(barn: Barn, work: Export, state: string, more: Message = {}): void {
  const { file_name, file_timestamp } = work.state;
  work.state = { ...(file_name !== undefined && { file_name, file_timestamp }), state, ...more };
  tell(barn, work);
}

const begin =
  (cmd: string, export_type: string): Answer =>
  ({ barn, command }) => {
    const export_device = { ...recordOf(command['export_device']), export_type };
    const key = keyOf(export_device);
    const known = exportsOf(barn).get(key);
    if (known?.state['state'] === 'EXPORTING') return { message: 'ERROR' };
    const settings = recordOf(command['data']);
    const work: Export = { state: {}, ...known, cmd, export_device, settings, began: barn.now() };
    exportsOf(barn).set(key, work);
    turnTo(barn, work, 'EXPORTING', { percentage: 0 });
    return { message: 'SUCCESS' };
  };

const findIn = (barn: Barn, command: Message) =>
  exportsOf(barn).get(keyOf(recordOf(command['export_device'])));

const stateOfExport: Answer = ({ barn, command }) => ({
  export_device: command['export_device'],
  data: findIn(barn, command)?.state ?? {},
});

const cancel: Answer = ({ barn, command }) => {
  const work = findIn(barn, command);
  if (work?.state['state'] !== 'EXPORTING') return { message: 'ERROR' };
  turnTo(barn, work, 'CANCELED');
  return { message: 'SUCCESS' };
};

const fileOf: Answer = ({ barn, command }) => {
  const { state, file } = findIn(barn, command) ?? {};
  const { filename } = recordOf(command['data']);
  if (!file || filename !== state?.['file_name']) return { message: 'ERROR' };
  return { message: 'SUCCESS', data: { base64_file: file, filename } };
};

const questions: Commands = {
  GET_EXPORT_STATE: stateOfExport,
  GET_PJ_EXPORT_STATE: stateOfExport,
};

const ofFeeders = managed('feeder/feeder_export', {
  EXPORT_CALVES_SUMMARIES: begin('GET_EXPORT_STATE', 'calves_summaries'),
  EXPORT_DAY_SUMMARIES: begin('GET_EXPORT_STATE', 'day_summaries'),
  CANCEL_EXPORT_DATA: cancel,
  GET_EXPORT_FILE: fileOf,
});

const ofScales = managed('pj/pj_export', {
  EXPORT_PJ_WEIGHINGS: begin('GET_PJ_EXPORT_STATE', 'weighings'),
  CANCEL_PJ_EXPORT_DATA: cancel,
  GET_PJ_EXPORT_FILE: fileOf,
});

function goOn(barn: Barn, before: Clock): void {
  for (const work of exportsOf(barn).values()) {
    const { state, settings, began, export_device } = work;
    if (state['state'] !== 'EXPORTING' || before.now === barn.now()) continue;
    const percentage = Math.round(((barn.now() - began) / workTime) * 100);
    if (percentage < 100) {
      turnTo(barn, work, 'EXPORTING', { percentage });
      continue;
    }
    const type = sentText(export_device['export_type']);
    const format = new ExportFormat(settings);
    const [from, to] = [sentInt(settings['timestamp_start']), sentInt(settings['timestamp_end'])];
    const { base64, ending } = format.file(
      tables[type]?.(barn, export_device, format, from, to) ?? [],
    );
    work.file = base64;
    const file = { file_name: `${type}.${ending}`, file_timestamp: barn.now() };
    turnTo(barn, work, 'FINISHED', file);
  }
}

export const exportArea: Area = { commands: [questions, ofFeeders, ofScales], live: goOn };
