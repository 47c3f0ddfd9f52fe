/** What the panel of one calf asks of its feeder. */
import type { Calf } from '../../../core/store/records';
import type { Command } from '../../../core/transport/ask';
import { saysNoError } from '../../../core/transport/protocol';
import { isRecord, recordOf, textOf, timeOf, type UnknownRecord } from '../../../core/values';

export type CalfAddress = Pick<
  Calf,
  'CALF_iso' | 'velmora' | 'api' | 'feeder' | 'vorda_api' | 'vorda_feeder'
>;

export interface CalfNote {
  time: number;
  user: string;
  text: string;
}

export const routeOf = ({
  CALF_iso,
  velmora,
  api,
  feeder,
  vorda_api,
  vorda_feeder,
}: CalfAddress) => ({
  ...{ CALF_iso: String(CALF_iso ?? ''), velmora, api, feeder, vorda_api, vorda_feeder },
});

export function readNotes(data: unknown): CalfNote[] {
  return (Array.isArray(data) ? data : []).filter(isRecord).map((note) => ({
    time: timeOf(note['time_start']) ?? 0,
    user: textOf(recordOf(note['user'])['user_name']) || '-',
    text: textOf(note['text']) ?? '',
  }));
}

export const getNotes = (calf: CalfAddress): Command<CalfNote[]> => ({
  message: { cmd: 'GET_NOTES', ...routeOf(calf) },
  read: readNotes,
  isDone: ({ cmd, data }) => cmd === 'GET_NOTES' && Array.isArray(data),
});

/** The list follows when the server tells of the note. */
export const setNote = (
  calf: CalfAddress,
  user: { user_name: string; user_id?: number },
  text: string,
): Command => ({
  message: { cmd: 'SET_NOTE', ...routeOf(calf), data: { user, text } },
  isDone: saysNoError,
});

/** Sums over the calf's life; which of them are shown is a setting of the farm server. */
export const getSummary = (calf: CalfAddress): Command<UnknownRecord> => ({
  message: { cmd: 'GET_CALF_summaries', ...routeOf(calf) },
  read: (data) => recordOf(recordOf(data)[calf.CALF_iso ?? '']),
  isDone: ({ data }) => isRecord(recordOf(data)[calf.CALF_iso ?? '']),
});

export const archiveCalf = (calf: CalfAddress): Command => ({
  message: { cmd: 'SET_ARCHIVE_CALF', ...routeOf(calf) },
  isDone: ({ message }) => message === 'OK',
});
