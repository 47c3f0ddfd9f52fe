/** What the panel of one calf asks of its feeder. */
import { toAny, type AnyCalfAddress } from '../../../areas/calves/calf-commands';
import type { Command } from '../../../core/transport/ask';
import { saysNoError } from '../../../core/transport/protocol';
import { isRecord, recordOf, textOf, timeOf, type UnknownRecord } from '../../../core/values';

export interface CalfNote {
  time: number;
  user: string;
  text: string;
}

export function readNotes(data: unknown): CalfNote[] {
  return (Array.isArray(data) ? data : []).filter(isRecord).map((note) => ({
    time: timeOf(note['time_start']) ?? 0,
    user: textOf(recordOf(note['user'])['user_name']) || '-',
    text: textOf(note['text']) ?? '',
  }));
}

export const getNotes = (calf: AnyCalfAddress): Command<CalfNote[]> => ({
  message: { cmd: 'GET_NOTES', ...toAny(calf) },
  read: readNotes,
  isDone: ({ cmd, data }) => cmd === 'GET_NOTES' && Array.isArray(data),
});

/** The list follows when the server tells of the note. */
export const setNote = (
  calf: AnyCalfAddress,
  user: { user_name: string; user_id?: number },
  text: string,
): Command => ({
  message: { cmd: 'SET_NOTE', ...toAny(calf), data: { user, text } },
  isDone: saysNoError,
});

/** Sums over the calf's life; which of them are shown is a setting of the farm server. */
export const getSummary = (calf: AnyCalfAddress): Command<UnknownRecord> => ({
  message: { cmd: 'GET_CALF_summaries', ...toAny(calf) },
  read: (data) => recordOf(recordOf(data)[calf.CALF_iso ?? '']),
  isDone: ({ data }) => isRecord(recordOf(data)[calf.CALF_iso ?? '']),
});

export const archiveCalf = (calf: AnyCalfAddress): Command => ({
  message: { cmd: 'SET_ARCHIVE_CALF', ...toAny(calf) },
  isDone: ({ message }) => message === 'OK',
});
