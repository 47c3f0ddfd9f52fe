import { sameJson } from '../store/tables';
import type { Answer, Command } from '../transport/ask';
import type { Draft } from './draft';

/**
 * Sends the record that `draft.toSave()` gave, to a machine that takes only whole ones. What somebody else
 * has saved while it was on its way is then undone: the machine gets it again, with what both have
 * entered. It does so once, as the machine still tells what it had between.
 */
export async function sendWhole<Source extends object | undefined>(
  draft: Pick<Draft<Source>, 'withNews'>,
  record: NonNullable<Source>,
  command: (record: NonNullable<Source>) => Command,
  ask: <T>(command: Command<T>) => Promise<Answer<T>>,
): Promise<Answer> {
  const sent = command(record);
  // Read at once: the next message may tell already what was saved here.
  const answer = await ask({ ...sent, read: () => draft.withNews() });
  const both = answer.state === 'done' && answer.data && command(answer.data);
  return both && !sameJson(both.message, sent.message) ? ask(both) : answer;
}
