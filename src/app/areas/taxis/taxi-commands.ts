/**
 * What the app asks the servers of milk taxis. On the farm network the one server that answers is
 * meant; through the cloud each is named.
 */
import { inject } from '@angular/core';
import { PermissionsService } from '../../core/session/permissions-service';
import { DevicesService } from '../../core/store/devices-service';
import type { Command } from '../../core/transport/ask';
import { injectAwaited, type Question } from '../../core/transport/asked';
import { saysNoError } from '../../core/transport/protocol';
import type { SyncState } from './sync-state-service';

/** One command for each server that has to do with taxis, or for `only` one of them. */
export type ForTaxiServers = (make: (velmora?: string) => Command, only?: string) => Command[];

export function injectTaxiServers(): ForTaxiServers {
  const devices = inject(DevicesService);
  const permissions = inject(PermissionsService);
  return (make, only) =>
    permissions.isLocal()
      ? [make()]
      : devices
          .getVelmoraPvnDevices()
          .filter(({ velmora }) => only === undefined || velmora === only)
          .map(({ velmora }) => make(velmora));
}

/**
 * For what these servers tell the stores by themselves. Where the farm's list of machines has no such
 * server there is nothing to wait for. `only` is the server of the taxi that is meant.
 */
export function injectToldByTaxis(
  isThere: () => boolean,
  make: (velmora?: string) => Command,
  only: () => string | undefined = () => undefined,
): Question {
  const devices = inject(DevicesService);
  const servers = injectTaxiServers();
  return injectAwaited(
    () => isThere() || (devices.areListed() && servers(make, only()).length === 0),
    () => servers(make, only()),
  );
}

/** They tell it by themselves, and the answers go into the stores. */
const told = (cmd: string) => (velmora?: string) => ({
  message: { cmd, velmora },
  isDone: saysNoError,
});
export const getProcesses = told('GET_pvn4_processes');
export const getReports = told('GET_pvn4_swget');
export const getBoxEvents = told('GET_pvn4_last_boxes_events');
export const getSyncStates = told('GET_pvn4_sync_states');

/** Somebody has seen that it failed. The server then tells its new state. */
export const confirmSyncState = ({ velmora, sync_state_id }: SyncState): Command => ({
  message: { cmd: 'SET_pvn4_sync_state_seen_by_user', velmora, data: { sync_state_id } },
  isDone: saysNoError,
});

export const confirmAllSyncStates = (velmora?: string): Command => ({
  message: { cmd: 'SET_pvn4_all_sync_state_seen_by_user', velmora },
  isDone: saysNoError,
});
