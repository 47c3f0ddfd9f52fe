/** Who waits for which reply: the numbers of the requests, their callbacks and time-outs. */
import type { Attempt } from './attempt';
import type { ResponseCallback, ResponseState, ServerMessage, Token } from './protocol';

interface Waiting {
  callback: ResponseCallback;
  timeout: ReturnType<typeof setTimeout>;
}

export class PendingRequests {
  private last = 1;
  private readonly responses = new Map<Token, Waiting>();
  private readonly listeners = new Map<Token, (reply: ServerMessage) => void>();

  constructor(private readonly attempt: Attempt) {}

  /** Runs from 2 to 999999 and then from 1. */
  nextNumber(): number {
    this.last = this.last < 999999 ? this.last + 1 : 1;
    return this.last;
  }

  /** The callback hears of the reply or of its absence, once. */
  expect(token: Token, callback: ResponseCallback, timeout: number): void {
    this.responses.set(token, {
      callback,
      timeout: setTimeout(() => this.settle(token, 'TIMEOUT'), timeout),
    });
  }

  /** The callback hears of a reply only, however late it comes. */
  listen(token: Token, callback: (reply: ServerMessage) => void): void {
    this.listeners.set(token, callback);
  }

  isAwaited(token: Token): boolean {
    return this.responses.has(token) || this.listeners.has(token);
  }

  forget(token: Token): void {
    clearTimeout(this.responses.get(token)?.timeout);
    this.responses.delete(token);
  }

  answer(token: Token, reply: ServerMessage): void {
    const listener = this.listeners.get(token);
    if (listener) {
      this.listeners.delete(token);
      this.attempt(`Reply ${token}`, () => listener(reply));
    }
    this.settle(token, 'SUCCESS', reply);
  }

  settle(token: Token, state: ResponseState, reply?: ServerMessage): void {
    const waiting = this.responses.get(token);
    if (!waiting) return;
    this.forget(token);
    this.attempt(`Reply ${token}`, () => waiting.callback(reply, state));
  }
}
