/** The settings that the farm server keeps for each user, and what else it knows of itself. */
import type { Settings } from '../../core/store/records';
import type { Command } from '../../core/transport/ask';
import { isRecord, textOf } from '../../core/values';

/** They go into the store, as soon as there are texts in their language. */
export const getSettings = (): Command => ({
  message: { cmd: 'GET_SETTINGS' },
  isDone: ({ data }) => isRecord(data),
});

/**
 * Only the fields named change. The whole settings follow when the server tells of the change. Without
 * `velmora` the one takes them that the app speaks with.
 */
export const setSettings = (data: Partial<Settings>, velmora?: string): Command => ({
  message: { cmd: 'SET_SETTINGS', velmora, data },
  isDone: ({ message }) => message === 'SUCCESS',
});

/** The text that lets one into the manuals. */
export const getDocumentHash = (): Command<string> => ({
  message: { cmd: 'GET_DOCUMENT_HASH' },
  isDone: ({ data }) => Boolean(textOf(data)),
  read: (data) => textOf(data) ?? '',
});
