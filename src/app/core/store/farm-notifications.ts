/** The notification list as the farm last told it, and which types the user wants to see. */
import { signal } from '@angular/core';
import { isSet, recordOf, type UnknownRecord } from '../values';
import type { MessageBus } from './message-bus';
import type { StoreNeeds } from './store-needs';
import type { Notification, Settings } from './records';
import { sameJson } from './tables';

const types = ['1', '2', '3', '4', '5'];
const allTypes = Object.fromEntries(types.map((type) => [type, true]));

export class FarmNotifications {
  readonly list = signal<Notification[]>([]);
  /** The farm has sent its list, which may be empty. */
  readonly isTold = signal(false);
  readonly filter = signal<Record<string, boolean>>(allTypes);

  constructor(
    private readonly bus: MessageBus,
    private readonly services: StoreNeeds,
  ) {}

  /** The list as the notification service has just changed it. */
  take(list: Notification[]): void {
    this.list.set(list);
    this.services.storage.saveData('GET_NOTIFICATIONS', list, true);
    this.bus.post('GET_NOTIFICATIONS', list);
  }

  /** Without a word on type 1 nothing was ever chosen: all types are shown. */
  setFilter(filter: UnknownRecord): void {
    const isChosen = filter['1'] !== undefined;
    this.filter.set(
      isChosen ? Object.fromEntries(types.map((type) => [type, isSet(filter[type])])) : allTypes,
    );
  }

  /** What the user has chosen on this device holds until the server names other types than `before`. */
  takeServerFilter(settings: unknown, { message_categories_parsed: before }: Settings): void {
    const filter = recordOf(settings)['message_categories_parsed'];
    if (!filter || sameJson(filter, before)) return;
    this.setFilter(recordOf(filter));
    this.services.storage.saveData('GET_FILTER_NOTIFICATIONS', this.filter(), true);
  }

  clear(): void {
    this.list.set([]);
    this.isTold.set(false);
    this.filter.set(allTypes);
    this.services.notifications.clearNotifications();
  }
}
