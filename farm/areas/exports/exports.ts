/**
 * Files that the server makes of what feeders and scales know. It works on each for some seconds,
 * tells all apps how far it is, and keeps the last file of every source.
 */
import { stateOf } from '../../area.ts';
import type { Answer, Area, Commands } from '../../area.ts';
import type { Barn } from '../../barn.ts';
import type { Clock } from '../../clock.ts';
import { dayOf, daySeconds, sumsOf } from '../../drinking.ts';
import type { Calf } from '../../herd.ts';
import { managed } from '../../rights.ts';
import { ExportFormat, isoDay } from './spreadsheet.ts';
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

/** Days since 1970, both of them whole. */
interface Days {
  first: number;
  last: number;
}

/** The app names a day by its noon, or by the moment at which its page was opened. */
function daysOf({ clock, dayAt }: Barn, { timestamp_start, timestamp_end }: Message): Days {
  const [first, last] = [timestamp_start, timestamp_end].map((at) => dayAt(sentInt(at)));
  return { first: first ?? clock.day, last: last ?? clock.day };
}

type Rows = (barn: Barn, device: Message, format: ExportFormat, days: Days) => Cell[][];

/** As far as feeders remember. */
function known({ clock }: Barn, days: Days): number[] {
  const first = Math.max(days.first, clock.day - 90);
  const last = Math.min(days.last, clock.day);
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, at) => first + at);
}

/** In ml; of today, what it has drunk so far. */
const drunkOn = ({ clock }: Barn, calf: Calf, day: number): number =>
  sumsOf(dayOf(calf, day), day === clock.day ? clock.seconds : daySeconds).consumed;

const tables: Record<string, Rows> = {
  calves_summaries(barn, device, format, days) {
    const feeder = feederOf(barn, device);
    const rows = (feeder ? calvesOf(barn, feeder) : []).flatMap((calf): Cell[][] => {
      const { attached, detached = Infinity } = calf;
      const own = known(barn, days).filter((day) => attached <= day && day <= detached);
      if (own.length === 0) return [];
      const drunk = own.reduce((sum, day) => sum + drunkOn(barn, calf, day), 0);
      return [
        [
          calf.CALF_number,
          calf.CALF_lom ?? '',
          format.day(calf.born),
          own.length,
          format.amount('volume', drunk / 1000),
        ],
      ];
    });
    return [['Calf', 'Ear tag', 'Born', 'Days', `Drunk (${format.unit('volume')})`], ...rows];
  },

  day_summaries(barn, device, format, days) {
    const feeder = feederOf(barn, device);
    const calves = feeder ? calvesOf(barn, feeder) : [];
    const rows = known(barn, days).map((day): Cell[] => {
      const drinking = calves.filter((calf) => dayOf(calf, day).amount > 0);
      const drunk = drinking.reduce((sum, calf) => sum + drunkOn(barn, calf, day), 0);
      return [format.day(day), drinking.length, format.amount('volume', drunk / 1000)];
    });
    return [['Day', 'Calves', `Drunk (${format.unit('volume')})`], ...rows];
  },

  weighings(barn, { pj }, format, { first, last }) {
    const rows = weighingsOf(barn, sentText(pj)).flatMap(({ time, lom = '', weight }): Cell[][] => {
      const day = barn.dayAt(time);
      if (day < first || day > last) return [];
      const weighed = weight === undefined ? '' : format.amount('weight', Number(weight));
      return [[format.day(day), lom, weighed]];
    });
    return [['Day', 'Ear tag', `Weight (${format.unit('weight')})`], ...rows];
  },
};

/** Says which days it holds, as it outlasts the page on which they were chosen. */
function nameOf(type: string, { first, last }: Days): string {
  const days = [...new Set([first, last])].map((day) => isoDay(day));
  return [type, ...days].join('_');
}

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
    const days = daysOf(barn, settings);
    const { base64, ending } = format.file(tables[type]?.(barn, export_device, format, days) ?? []);
    work.file = base64;
    const file = { file_name: `${nameOf(type, days)}.${ending}`, file_timestamp: barn.now() };
    turnTo(barn, work, 'FINISHED', file);
  }
}

export const exportArea: Area = { commands: [questions, ofFeeders, ofScales], live: goOn };
