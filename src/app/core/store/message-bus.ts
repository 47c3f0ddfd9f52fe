/** The one channel on which services and screens tell each other what changed. */
import { Subject } from 'rxjs';
import { Coalescer } from './coalescer';

export interface BusMessage {
  state: string;
  /** Null when the poster gave none. */
  data: unknown;
}

export class MessageBus {
  private readonly subject = new Subject<BusMessage>();
  private readonly coalesced = new Coalescer();
  readonly messages = this.subject.asObservable();

  /** Returns after every subscriber has run. */
  post(state: string, data: unknown = null): void {
    this.subject.next({ state, data });
  }

  /** One post for all requests within the delay, with the data of the first. */
  postLater(state: string, data: unknown, delay: number): void {
    this.coalesced.request(state, delay, () => this.post(state, data));
  }

  forgetRequests(): void {
    this.coalesced.forget();
  }
}
