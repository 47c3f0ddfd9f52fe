/** Requests made while the app is offline or logs in again: they wait a while for the login. */
import type { PendingRequests } from './pending-requests';
import type { CommandMessage, Token } from './protocol';

const longestWait = 10000;

export class ParkedRequests {
  private readonly parked = new Map<Token, { message: CommandMessage; since: number }>();

  constructor(
    private readonly requests: PendingRequests,
    private readonly send: (message: CommandMessage) => void,
  ) {}

  park(token: Token, message: CommandMessage): void {
    this.parked.set(token, { message, since: Date.now() });
  }

  /** Sends the newest first, and gives up what waited too long. */
  review(isLoggedInOnline: boolean): void {
    const now = Date.now();
    for (const [token, { message, since }] of [...this.parked].reverse()) {
      // Its requester has given it up, or has been told of the time-out.
      if (!this.requests.get(token)) {
        this.parked.delete(token);
      } else if (isLoggedInOnline) {
        this.parked.delete(token);
        this.send(message);
      } else if (now - since > longestWait) {
        this.giveUp(token);
      }
    }
  }

  clear(): void {
    for (const token of [...this.parked.keys()]) this.giveUp(token);
  }

  private giveUp(token: Token): void {
    this.parked.delete(token);
    this.requests.settle(token, 'OFFLINE');
  }
}
