/** The services around the store, taking notes for a test, and a bus whose posts are kept. */
import { signal } from '@angular/core';
import { vi } from 'vitest';
import type { Environment } from '../../platform/build-settings';
import type { OpenDialog } from '../window/dialogs';
import { fakeServices } from '../../testing/fake-services';
import { recordOf } from '../values';
import type { Feeder } from './device-records';
import { MessageBus, type BusMessage } from './message-bus';

/**
 * Builds a new bus, note list and set of fakes at each call, so nothing carries over between
 * tests. The bus has its subscriber before the caller gets hold of it, so the first post is noted
 * too.
 */
export function fakeSurroundings() {
  const bus = new MessageBus();
  const posts: BusMessage[] = [];
  bus.messages.subscribe((message) => posts.push(message));
  const open_modals = signal<readonly OpenDialog[]>([]);
  const fakes = {
    config: {
      getEnvironment: vi.fn((): Environment => 'VELMORA.LOCAL'),
      open_modals,
      openModal: vi.fn((dialog: OpenDialog = { type: 'text_dialog' }) => {
        // Dialogs are added and never removed: code that looks for its own dialog among the open
        // ones finds it at the second call.
        open_modals.update((dialogs) => [...dialogs, dialog]);
        return 1;
      }),
    },
    converters: { copy: structuredClone, setTranslations: vi.fn() },
    devicesService: {
      apiHasFeeder: vi.fn((): Feeder | undefined => undefined),
      feederHasLeft: vi.fn(() => false),
      getFeedersAsArray: vi.fn((): Feeder[] => []),
      setCalvesTold: vi.fn(),
      setEquipment: vi.fn(),
      setMilkUsage: vi.fn(),
      setOptions: vi.fn(),
    },
    lifeIdService: {
      // "DE 0123456789" becomes "2760123456789" and is filled with zeros on the right to
      // "276012345678900". Anything but a string gives false.
      lifeIdToNumeric15: (lifeId: unknown) =>
        typeof lifeId === 'string' && lifeId.replace(/^DE ?/, '276').padEnd(15, '0'),
    },
    notifications: {
      clearNotifications: vi.fn(),
      pushNotification: vi.fn(),
      setNotificationObjectFromDataHandler: vi.fn(),
      setNotifications: vi.fn(),
      setNotificationsCategories: vi.fn(),
    },
    storage: { saveData: vi.fn(), saveDataSync: vi.fn(() => Promise.resolve()) },
  };
  return {
    bus,
    fakes,
    services: fakeServices(fakes),
    /** What was posted since the last look, each with the calf that it was about. */
    posted(): string[] {
      // The splice empties the same array that the subscriber fills, so a second look shows just
      // what came after the first. Data that is a string counts as the calf itself; without a calf
      // the state stands alone.
      return posts.splice(0).map(({ state, data }) => {
        const calf = typeof data === 'string' ? data : recordOf(data)['CALF_iso'];
        return typeof calf === 'string' ? `${state} ${calf}` : state;
      });
    },
  };
}
