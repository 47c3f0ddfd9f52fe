/** Files that the farm server makes for spreadsheets: of what a feeder knows, or of the cloud's weighings. */
import type { Command } from '../../core/transport/ask';
import type { FeederAddress, ServerMessage } from '../../core/transport/protocol';
import { intOf, numbered, recordOf, textOf } from '../../core/values';

export type ExportType = 'calves_summaries' | 'day_summaries' | 'weighings';

/** What an export is about: a feeder, or the weighings that the cloud keeps. */
export type ExportDevice = Pick<
  FeederAddress,
  'velmora' | 'api' | 'feeder' | 'vorda_api' | 'vorda_feeder'
> & { pj?: string };

/** How the file is written. The server keeps it, also the fields that this app does not know. */
export interface ExportSettings {
  language?: string;
  weight?: number | string;
  smallweight?: number | string;
  volume?: number | string;
  smallvolume?: number | string;
  temp?: number | string;
  speed?: number | string;
  dateformat?: string;
  export_csv_separator: string;
  export_decimal_separator: string;
  export_type: 'XLSX' | 'CSV';
}

export interface ExportState {
  state?: 'EXPORTING' | 'FINISHED' | 'CANCELED' | 'ERROR';
  percentage?: number;
  /** The last file that was finished, and when. */
  file_name?: string;
  file_timestamp?: number;
}

/** Weighings have commands of their own. */
interface Names {
  state: 'GET_EXPORT_STATE' | 'GET_PJ_EXPORT_STATE';
  cancel: string;
  file: string;
}
const ofFeeders: Names = {
  state: 'GET_EXPORT_STATE',
  cancel: 'CANCEL_EXPORT_DATA',
  file: 'GET_EXPORT_FILE',
};
const ofWeighings: Names = {
  state: 'GET_PJ_EXPORT_STATE',
  cancel: 'CANCEL_PJ_EXPORT_DATA',
  file: 'GET_PJ_EXPORT_FILE',
};
const namesOf = (type: ExportType) => (type === 'weighings' ? ofWeighings : ofFeeders);

const starts: Record<ExportType, string> = {
  calves_summaries: 'EXPORT_CALVES_SUMMARIES',
  day_summaries: 'EXPORT_DAY_SUMMARIES',
  weighings: 'EXPORT_PJ_WEIGHINGS',
};

const states = ['EXPORTING', 'FINISHED', 'CANCELED', 'ERROR'] as const;

function readExportState(data: unknown): ExportState {
  const { state, percentage, file_name, file_timestamp } = recordOf(data);
  return {
    state: states.find((known) => known === state),
    percentage: intOf(percentage),
    file_name: textOf(file_name),
    file_timestamp: intOf(file_timestamp),
  };
}

export const getExportState = (
  device: ExportDevice,
  export_type: ExportType,
): Command<ExportState> => ({
  message: { cmd: namesOf(export_type).state, export_device: { ...device, export_type } },
  isDone: ({ data }) => numbered(data) !== undefined,
  read: readExportState,
});

/** The server tells by itself how far an export is; nothing when the message is about another one. */
export function toldState(
  { export_device, data }: ServerMessage,
  device: ExportDevice,
  type: ExportType,
): ExportState | undefined {
  const { feeder, vorda_feeder, export_type } = recordOf(export_device);
  const isOwn =
    type === 'weighings' || (feeder ?? vorda_feeder) === (device.feeder ?? device.vorda_feeder);
  return isOwn && export_type === type && numbered(data) ? readExportState(data) : undefined;
}

export const startExport = (
  export_device: ExportDevice,
  type: ExportType,
  data: ExportSettings & { timestamp_start: number; timestamp_end: number; user_id: unknown },
): Command => ({ message: { cmd: starts[type], export_device, data } });

export const cancelExport = (device: ExportDevice, export_type: ExportType): Command => ({
  message: { cmd: namesOf(export_type).cancel, export_device: { ...device, export_type } },
});

export interface ExportFile {
  base64_file: string;
  filename: string;
}

export const getExportFile = (
  device: ExportDevice,
  export_type: ExportType,
  filename: string,
): Command<ExportFile> => ({
  message: {
    cmd: namesOf(export_type).file,
    export_device: { ...device, export_type },
    data: { filename },
  },
  isDone: ({ data }) => Boolean(textOf(recordOf(data)['base64_file'])),
  read: (data) => {
    const { base64_file, filename } = recordOf(data);
    return { base64_file: textOf(base64_file) ?? '', filename: textOf(filename) ?? '' };
  },
});
