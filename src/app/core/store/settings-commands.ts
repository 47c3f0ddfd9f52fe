/** What the app changes in the settings that the farm server keeps for each user. */
import type { Command } from '../transport/ask';
import type { Settings } from './records';

/** Only the fields named change. The whole settings follow when the server tells of the change. */
export const setSettings = (data: Partial<Settings>): Command => ({
  message: { cmd: 'SET_SETTINGS', data },
  isDone: ({ message }) => message === 'SUCCESS',
});
