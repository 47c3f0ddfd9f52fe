/** Who waits for which reply: the numbers of the requests, their callbacks and time-outs. */
import type { Attempt } from './attempt';
import type {
  CommandMessage,
  ResponseCallback,
  ResponseState,
  ServerMessage,
  Token,
} from './protocol';

type LateCallback = (reply: ServerMessage) => void;

/** Whoever has not answered by then will not any more. */
const longestDelay = 600_000;

interface Waiting {
  message: CommandMessage;
  callback: ResponseCallback;
  late?: LateCallback;
  timeout: ReturnType<typeof setTimeout>;
}

interface Listener {
  message: CommandMessage;
  callback: (reply: ServerMessage) => void;
}

export class PendingRequests {
  private last = 1;
  private readonly responses = new Map<Token, Waiting>();
  private readonly listeners = new Map<Token, Listener>();
  /** Of those that have timed out. */
  private readonly overdue = new Map<Token, LateCallback>();

  constructor(private readonly attempt: Attempt) {}

  /** Runs from 2 to 999999 and then from 1. */
  nextNumber(): number {
    this.last = this.last < 999999 ? this.last + 1 : 1;
    return this.last;
  }

  /** The callback hears of the reply or of its absence, once; `late` of a reply after the time-out. */
  expect(
    token: Token,
    message: CommandMessage,
    callback: ResponseCallback,
    timeout: number,
    late?: LateCallback,
  ): void {
    this.responses.set(token, {
      message,
      callback,
      late,
      timeout: setTimeout(() => this.settle(token, 'TIMEOUT'), timeout),
    });
  }

  /** The callback hears of a reply only, however late it comes. */
  listen(token: Token, message: CommandMessage, callback: Listener['callback']): void {
    this.listeners.set(token, { message, callback });
  }

  /** What was asked under the token; nothing when nobody waits for the reply any more. */
  get(token: Token): CommandMessage | undefined {
    return (this.responses.get(token) ?? this.listeners.get(token))?.message;
  }

  /** The tokens of all commands of a name for whose reply somebody waits. */
  tokensOf(cmd: string): Token[] {
    const all = [...this.responses, ...this.listeners];
    return all.filter(([, { message }]) => message.cmd === cmd).map(([token]) => token);
  }

  forget(token: Token): void {
    clearTimeout(this.responses.get(token)?.timeout);
    this.responses.delete(token);
  }

  /** The user, or the farm, for whom they were asked is left. Only what makes the next one goes on. */
  abort(): void {
    for (const [token, { message }] of [...this.responses]) {
      if (!['LOGIN', 'SELECT_FARM'].includes(message.cmd)) this.settle(token, 'ABORTED');
    }
    this.overdue.clear();
  }

  answer(token: Token, reply: ServerMessage): void {
    const listener = this.listeners.get(token);
    if (listener) {
      this.listeners.delete(token);
      this.attempt(`Reply ${token}`, () => listener.callback(reply));
    }
    this.settle(token, 'SUCCESS', reply);
    const late = this.overdue.get(token);
    this.overdue.delete(token);
    if (late) this.attempt(`Late reply ${token}`, () => late(reply));
  }

  settle(token: Token, state: ResponseState, reply?: ServerMessage): void {
    const waiting = this.responses.get(token);
    if (!waiting) return;
    this.forget(token);
    const { callback, late } = waiting;
    if (state === 'TIMEOUT' && late) {
      this.overdue.set(token, late);
      setTimeout(() => this.overdue.delete(token), longestDelay);
    }
    this.attempt(`Reply ${token}`, () => callback(reply, state));
  }
}
