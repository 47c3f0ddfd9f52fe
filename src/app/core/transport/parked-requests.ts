/**
 * Requests made while the app is offline, logs in again or turns to another farm: they wait a while, and
 * leave in the order in which they were made.
 */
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

  /**
   * `isHeld`: each may be the one after which the others have to wait again. Gives up what waited too long
   * for a login, or for a farm that is lost.
   */
  review(isReady: boolean, isHeld: (message: CommandMessage) => boolean, isLost: boolean): void {
    const now = Date.now();
    for (const [token, { message, since }] of [...this.parked]) {
      // Its requester has given it up, or has been told of the time-out.
      if (!this.requests.get(token)) {
        this.parked.delete(token);
      } else if (isReady && !isHeld(message)) {
        this.parked.delete(token);
        this.send(message);
      } else if ((!isReady || isLost) && now - since > longestWait) {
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
