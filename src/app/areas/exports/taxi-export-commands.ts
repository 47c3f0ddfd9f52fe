/** Files for spreadsheets of what taxis did. A server makes one while the app waits for it. */
import type { Command } from '../../core/transport/ask';
import { recordOf, textOf } from '../../core/values';
import type { ExportSettings } from './export-commands';
import type { ServerAddress } from '../server/addressing';

export interface TaxiExport {
  export_settings: ExportSettings;
  export_type: 'SUMMARY' | 'DETAILS';
  /** Of the boxes when it names none. */
  process_type?: string;
  /** Unix seconds. */
  timestamp_start: number;
  timestamp_end: number;
}

export interface TaxiExportFile {
  /** In base64. */
  file_content: string;
  filename: string;
}

export const getTaxiExport = (
  { velmora }: ServerAddress,
  data: TaxiExport,
): Command<TaxiExportFile> => ({
  message: { cmd: data.process_type ? 'GET_process_export' : 'GET_boxes_export', velmora, data },
  timeout: 150_000,
  isDone: ({ answer, data }) =>
    answer === 'SUCCESS' && Boolean(textOf(recordOf(data)['file_content'])),
  read: (data) => {
    const { file_content, filename } = recordOf(data);
    return { file_content: textOf(file_content) ?? '', filename: textOf(filename) ?? '' };
  },
});
