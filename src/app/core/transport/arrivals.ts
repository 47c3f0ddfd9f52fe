/**
 * Makes new things once. A machine that has not answered in time may have made one all the same, and
 * would make another if it was simply told again: so it is asked whether it is there.
 */
import type { Answer, AskOne, Command } from './ask';

/** For `Command.arrived`: a question whose answer shows the new thing, such as a list. */
export const whether = <T>(
  { read, ...question }: Command<T>,
  isThere: (data: T) => boolean,
): Command<boolean> => ({
  ...question,
  read: (data, reply) => isThere(read ? read(data, reply) : (data as T)),
});

/** Notes repeat older ones word for word. The clocks of machines differ by some minutes. */
export const isRecent = (time: number): boolean => time > Date.now() / 1000 - 3600;

/** Who sends the same again within so many ms means the same thing; later it is another one. */
const longestRetry = 600_000;

/** One for each app: whoever closes a dialog and opens it again still waits for the same. */
const known = new WeakMap<object, Arrivals>();

export function arrivalsOf(wsHandler: object): Arrivals {
  const arrivals = known.get(wsHandler) ?? new Arrivals();
  known.set(wsHandler, arrivals);
  return arrivals;
}

/** What was sent once, and perhaps again. */
interface Owed {
  readonly since: number;
  /** Late ones, apart from refusals that have come: those have made nothing, and the next try may. */
  answers: readonly Promise<Answer>[];
  /** How often it was made. */
  made: number;
}

export class Arrivals {
  /** By the farm and what was sent there. */
  private readonly owed = new Map<string, Owed>();

  /** `tellTwice`: whoever has tried again hears when the first one arrives after all. */
  async send<T>(
    command: Command<T>,
    ask: AskOne,
    farm: () => unknown,
    tellTwice: () => void,
  ): Promise<Answer<T>> {
    const { arrived, message } = command;
    if (!arrived) return ask(command);
    const text = JSON.stringify([farm(), message]);
    const since = this.owed.get(text)?.since ?? Infinity;
    if (Date.now() - since > longestRetry) this.owed.delete(text);
    /** Gives nothing when it is not there so far. A late answer says it as well. */
    const find = (): Promise<Answer | undefined> => {
      const { answers = [] } = this.owed.get(text) ?? {};
      const late = answers.at(-1);
      const look = ask(arrived).then((answer): Answer | undefined => {
        if (answer.state === 'done') return answer.data ? answer : undefined;
        // Who does not say what is there leaves it open.
        return answer.state === 'refused' ? { state: 'timeout', late } : answer;
      });
      return Promise.race([...answers, look]);
    };

    const before = this.owed.get(text);
    let answer = before && (await find());
    if (!answer) {
      const owed = before ?? { since: Date.now(), answers: [], made: 0 };
      const count = ({ state }: Answer) => {
        if (state === 'done' && ++owed.made === 2) tellTwice();
      };
      answer = await ask(command);
      count(answer);
      if (answer.state === 'timeout' && answer.late) {
        const { late } = answer;
        void late.then((answer) => {
          count(answer);
          if (answer.state !== 'refused') return;
          owed.answers = owed.answers.filter((other) => other !== late);
        });
        const answers = [...owed.answers, late];
        this.owed.set(text, Object.assign(owed, { since: Date.now(), answers }));
        answer = (await find()) ?? { state: 'timeout', isMissing: true, late };
      }
    }
    if (answer.state === 'done' || answer.state === 'refused') this.owed.delete(text);
    return answer as Answer<T>;
  }
}
