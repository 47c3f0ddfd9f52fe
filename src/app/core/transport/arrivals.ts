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

export class Arrivals {
  /** By what was sent: the answers that are still owed. */
  private readonly owed = new Map<string, readonly Promise<Answer>[]>();

  async send<T>(command: Command<T>, ask: AskOne): Promise<Answer<T>> {
    const { arrived, message } = command;
    if (!arrived) return ask(command);
    const text = JSON.stringify(message);
    /** Gives nothing when it is not there so far. A late answer says it as well. */
    const find = (): Promise<Answer | undefined> => {
      const look = ask(arrived).then((answer) => {
        const isKnown = answer.state !== 'refused' && (answer.state !== 'done' || answer.data);
        return isKnown ? answer : undefined;
      });
      return Promise.race([...(this.owed.get(text) ?? []), look]);
    };

    let answer = this.owed.has(text) ? await find() : undefined;
    if (!answer) {
      answer = await ask(command);
      if (answer.state === 'timeout' && answer.late) {
        this.owed.set(text, [...(this.owed.get(text) ?? []), answer.late]);
        answer = (await find()) ?? { state: 'timeout', isMissing: true };
      }
    }
    if (answer.state === 'done' || answer.state === 'refused') this.owed.delete(text);
    return answer as Answer<T>;
  }
}
