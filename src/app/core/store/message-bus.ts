/** The one channel on which services and screens tell each other what happened. */
import { Subject } from 'rxjs';
import type { BusData, BusMessage, BusState } from './bus-messages';
import { Coalescer } from './coalescer';

export type { BusMessage } from './bus-messages';

export class MessageBus {
  private readonly subject = new Subject<BusMessage>();
  private readonly coalesced = new Coalescer();
  readonly messages = this.subject.asObservable();

  /** Returns after every subscriber has run. */
  post<State extends BusState>(state: State, ...[data]: BusData<State>): void {
    this.subject.next({ state, data: data ?? null } as BusMessage);
  }

  /** One post for all requests within the delay, with the data of the first. */
  postLater<State extends BusState>(state: State, delay: number, ...data: BusData<State>): void {
    this.coalesced.request(state, delay, () => this.post(state, ...data));
  }

  forgetRequests(): void {
    this.coalesced.forget();
  }
}
