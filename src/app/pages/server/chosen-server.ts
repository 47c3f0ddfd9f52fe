/** The farm server that a page of server settings is about. */
import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isToldBy, type ServerAddress } from '../../areas/server/addressing';
import { PermissionsService } from '../../core/session/permissions-service';
import { DataHandler } from '../../core/store/data-handler';
import type { Device } from '../../core/store/device-records';
import type { ServerMessage } from '../../core/transport/protocol';
import { isSet, recordOf } from '../../core/values';
import { injectMachines, type MachineChoice } from '../../widgets/machines/machine-choice';
import { isFromVersion, servers } from '../../widgets/machines/machine-kinds';

/** What a server tells of its settings. */
const reports: readonly unknown[] = [
  'EVENT_INTERNET',
  'EVENT_NETWORK_SETTINGS',
  'EVENT_NETWORK_STATE',
  'EVENT_SYSTEM_BACKUP',
  'EVENT_UPDATE_SETTINGS',
  'EVENT_WLAN_SCAN_RESULTS',
];

export interface ChosenServer {
  readonly choice: MachineChoice<Device>;
  /** Whom commands go to. */
  readonly address: Signal<ServerAddress>;
  readonly isThere: Signal<boolean>;
  /** The same as soon as it has been there: what it does may go on while it is silent. */
  readonly asked: Signal<ServerAddress | undefined>;
  /** Its settings can be changed: through the cloud they are only shown. */
  readonly isOnFarmNetwork: Signal<boolean>;
  /** The message is its own, and brings something. */
  hasTold(message: ServerMessage): boolean;
  /** Changes when something was told, and nobody knows by whom: only the server itself can say how it is. */
  readonly renewed: Signal<number>;
}

export function injectChosenServer(): ChosenServer {
  const permissions = inject(PermissionsService);
  const choice = injectMachines(servers, { fits: isFromVersion(1_000_000) });
  const address = computed((): ServerAddress => ({ velmora: choice.machine()?.velmora }));
  const isOnFarmNetwork = computed(() => permissions.isLocal());
  const isThere = computed(() => isOnFarmNetwork() || choice.connected() !== undefined);
  const asked = linkedSignal<{ id?: string; isThere: boolean }, ServerAddress | undefined>({
    source: () => ({ id: address().velmora, isThere: isThere() }),
    computation: ({ id, isThere }, before) =>
      isThere || (before?.value && before.source.id === id) ? { velmora: id } : undefined,
    equal: (a, b) => a?.velmora === b?.velmora && !a === !b,
  });
  // The server at the other end of the line does not name itself. Among several it may be another one.
  const isUnsure = (message: object) =>
    choice.entries().length > 1 && !isSet(recordOf(message)['velmora']);
  const renewed = signal(0);
  inject(DataHandler)
    .getMessage()
    .pipe(takeUntilDestroyed())
    .subscribe(({ data }) => {
      // Answers about the internet go the same way as reports, and have a command of their own.
      const message = recordOf(data);
      if (reports.includes(message['cmd']) && isUnsure(message)) {
        renewed.update((count) => count + 1);
      }
    });
  return {
    choice,
    address,
    isThere,
    asked,
    isOnFarmNetwork,
    hasTold: (message) => isSet(message.data) && !isUnsure(message) && isToldBy(address(), message),
    renewed,
  };
}
