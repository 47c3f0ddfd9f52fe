/** The farm server that a page of server settings is about. On the farm network it is the one that answers. */
import { computed, inject, linkedSignal, type Signal } from '@angular/core';
import { isToldBy, type ServerAddress } from '../../areas/server/addressing';
import { PermissionsService } from '../../core/session/permissions-service';
import type { Device } from '../../core/store/device-records';
import type { ServerMessage } from '../../core/transport/protocol';
import { injectMachines, type MachineChoice } from '../../widgets/machines/machine-choice';
import { isFromVersion, servers } from '../../widgets/machines/machine-kinds';

export interface ChosenServer {
  readonly choice: MachineChoice<Device>;
  /** Whom commands go to. */
  readonly address: Signal<ServerAddress>;
  readonly isThere: Signal<boolean>;
  /** The same as soon as it has been there: what it does may go on while it is silent. */
  readonly asked: Signal<ServerAddress | undefined>;
  /** Its settings can be changed: through the cloud they are only shown. */
  readonly isOnFarmNetwork: Signal<boolean>;
  isToldBy(message: ServerMessage): boolean;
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
  return {
    choice,
    address,
    isThere,
    asked,
    isOnFarmNetwork,
    isToldBy: (message) => isToldBy(address(), message),
  };
}
