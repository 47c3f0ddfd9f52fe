/** Tells what the machines have after a save of several commands that did not wholly go through. */
import type { LabelKey } from '../format/label-keys';
import type { Answer } from '../transport/ask';
import type { Config } from '../app/config';

export interface SavedPart {
  /** What was to be saved, as the user knows it: "Ear tag", "Calf 12". */
  name: string;
  answer: Answer;
  /** Why it was refused, where the page knows better than the machine says. */
  why?: string;
}

/** A machine that has told that nothing has arrived is like one that never got it. */
const stateOf = (answer: Answer): Answer['state'] =>
  answer.state === 'timeout' && answer.isMissing ? 'offline' : answer.state;

/**
 * Gives whether everything is saved; otherwise a dialog says what is and what is not, and with
 * `content` what that means. Without it, whoever gave the whole wait up is told nothing.
 */
export function reportSave(
  config: Pick<Config, 'openModal'>,
  parts: readonly SavedPart[],
  content?: LabelKey,
): boolean {
  const areAll = (...states: Answer['state'][]) =>
    parts.every(({ answer }) => states.includes(stateOf(answer)));
  if (areAll('done')) return true;
  const isUnknown = !parts.some(({ answer }) => answer.state === 'done');
  let header: LabelKey = 'saved_in_part';
  if (areAll('refused', 'offline')) header = 'nothing_saved';
  else if (isUnknown) header = 'perhaps_saved';
  if (content || !areAll('aborted'))
    config.openModal({ type: 'save_report', header, content, parts });
  return false;
}
