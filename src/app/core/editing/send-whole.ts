import { sameJson } from '../store/tables';
import type { Answer, AskOne } from '../transport/ask';
import { isQuestion } from '../transport/protocol';
import type { Draft } from './draft';

/**
 * Sends the record that `draft.toSave()` gave. Machines take whole records, so what somebody else has
 * saved while it was on its way is then undone: they get it again, with what both have entered. It goes
 * out twice at most, as they still tell what they had between, and no command is repeated as it was.
 * Of what both have changed the later entry stays, and its user reads what it has replaced.
 */
export async function sendWhole<Source extends object | undefined, Result>(
  draft: Pick<Draft<Source>, 'withNews' | 'overwriting'>,
  record: NonNullable<Source>,
  send: (record: NonNullable<Source>, ask: AskOne) => Promise<Result>,
  ask: AskOne,
): Promise<Result> {
  let both: Source | undefined;
  let tellLoss: (() => void) | undefined;
  let areAllDone = true;
  const done = new Map<string, Answer>();
  const listening = listenTo(ask, draft, record, (isFirst) => {
    const news = draft.withNews();
    if (!sameJson(news, record)) both ??= news;
    if (news && isFirst) tellLoss = draft.overwriting(news);
  });
  const askOnce = async (command: Parameters<AskOne>[0]) => {
    const text = JSON.stringify(command.message);
    const answer = done.get(text) ?? (await listening(command));
    if (isQuestion(command.message)) return answer;
    if (answer.state === 'done') done.set(text, answer);
    else areAllDone = false;
    return answer;
  };
  const result = await send(record, askOnce as AskOne);
  if (!areAllDone) return result;
  const last = both ? await send(both, askOnce as AskOne) : result;
  tellLoss?.();
  return last;
}

/** Never repeats it, and tells what somebody else has saved at the same moment and lost by this. */
export async function sendOnce<Source extends object | undefined, Result>(
  draft: Pick<Draft<Source>, 'overwriting'>,
  record: NonNullable<Source>,
  send: (record: NonNullable<Source>, ask: AskOne) => Promise<Result>,
  ask: AskOne,
): Promise<Result> {
  let tellLoss: (() => void) | undefined;
  const hear = () => (tellLoss ??= draft.overwriting(record));
  const listening = listenTo(ask, draft, record, hear);
  const result = await send(record, listening);
  tellLoss?.();
  return result;
}

/** What was sent last of each draft. */
const newest = new WeakMap<object, object>();

/**
 * With each change that is done, at once: the next message may tell already what was saved here, as the
 * machine has it. So only the first one shows what others have lost. After the time-out nothing is sent
 * again, and the user reads all that he has overwritten, unless he has saved once more since.
 */
function listenTo<Source extends object | undefined>(
  ask: AskOne,
  draft: Pick<Draft<Source>, 'overwriting'>,
  record: NonNullable<Source>,
  hear: (isFirst: boolean) => void,
): AskOne {
  newest.set(draft, record);
  let isFirst = true;
  return async (command) => {
    if (isQuestion(command.message)) return ask(command);
    const { read = (data: unknown) => data as never } = command;
    let isLate = false;
    const listen = () => {
      if (!isLate) hear(isFirst);
      else if (isFirst && newest.get(draft) === record) draft.overwriting(record)?.();
      isFirst = false;
    };
    const answer = await ask({ ...command, read: (data, reply) => (listen(), read(data, reply)) });
    isLate = answer.state === 'timeout';
    return answer;
  };
}
