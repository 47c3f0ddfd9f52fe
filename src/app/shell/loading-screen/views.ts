/** What the loading screen shows for each state word. */
import type { LoadingWord } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';

export interface View {
  /** Label key. */
  text?: LabelKey;
  picture?: 'tractor' | 'bar' | 'registration';
  /** "abort" gives the request up, "ok" takes note of a failure. */
  button?: 'abort' | 'ok';
  /** Most of these waits end before anyone needs to see them. */
  isPatient?: boolean;
}

const views = new Map<LoadingWord, View>([
  ['LOADING', { text: 'loading', picture: 'tractor', button: 'abort', isPatient: true }],
  ['LOADING_NO_CANCEL', { text: 'loading', picture: 'tractor', isPatient: true }],
  ['SAVE', { text: 'save', picture: 'tractor' }],
  ['WAIT_WIFI', { text: 'wait_wifi', picture: 'tractor', button: 'abort' }],
  ['PROGRESS_BAR', { text: 'upload', picture: 'bar', button: 'abort' }],
  ['PROGRESS_BAR_NO_CANCEL', { text: 'processing', picture: 'bar' }],
  ['TIMEOUT', { text: 'load_error', button: 'ok' }],
  ['OFFLINE', { text: 'you_are_offline', button: 'ok' }],
]);

/** Nothing for a word that leaves the page free. */
export function viewOf(state: LoadingWord): View | undefined {
  if (state.startsWith('REGISTRATION')) return { picture: 'registration', button: 'abort' };
  return views.get(state);
}
