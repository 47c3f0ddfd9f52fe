/** How the on-farm servers have kept in step with their milk taxis, and whether that works. */
import { computed, signal } from '@angular/core';
import { isRecord, listOf, recordOf, textOf, timeOf } from '../../core/values';
import type { Services } from '../../services';
import { idOf } from '../boxes/box-records';

const outcomes = ['pending', 'success', 'failed', 'failed_confirmed'] as const;

export interface SyncState {
  /** Of its server. */
  sync_state_id: number | string;
  velmora: string;
  /** When it began and ended, in Unix seconds. */
  sync_timestamp?: number;
  sync_finished_timestamp?: number;
  /** "failed_confirmed": somebody has seen it. */
  state?: (typeof outcomes)[number];
  taxi_id?: string;
  /** Label key of what there is to say of it, and the value of its placeholder. */
  additional_info?: string;
  id?: number | string;
}

/** Two servers may use the same ids. */
const keyOf = ({ velmora, sync_state_id }: SyncState) => `${velmora}_${sync_state_id}`;

/** Only the fields that the message has. */
function readSyncState(value: unknown, velmora: string): SyncState | undefined {
  const record = recordOf(value);
  const sync_state_id = idOf(record['sync_state_id']);
  if (sync_state_id === undefined) return undefined;
  const sync: SyncState = { sync_state_id, velmora };
  if ('sync_timestamp' in record) sync.sync_timestamp = timeOf(record['sync_timestamp']);
  const details = record['sync_state'];
  if (!isRecord(details)) return sync;
  return {
    ...sync,
    sync_finished_timestamp: timeOf(details['sync_finished_timestamp']),
    state: outcomes.find((outcome) => outcome === details['state']),
    taxi_id: textOf(details['taxi_id']),
    additional_info: textOf(details['additional_info']),
    id: idOf(details['id']),
  };
}

export class PvnSyncStateService {
  private readonly known = signal<ReadonlyMap<string, SyncState>>(new Map());
  /** A server has said what there is, which may be nothing. */
  readonly hasTold = signal(false);
  private devices!: Services['devicesService'];

  /** Newest first. Nobody can mend what failed at a taxi or a server that has left the farm. */
  readonly pvn_sync_states = computed(() =>
    [...this.known().values()]
      .filter((sync) => this.isOfFarm(sync))
      .sort((a, b) => (b.sync_timestamp ?? -Infinity) - (a.sync_timestamp ?? -Infinity)),
  );

  /** One failure that nobody has seen yet outweighs all others. Nothing until a server has told. */
  readonly getSyncState = computed<'failed' | 'pending' | 'success' | undefined>(() => {
    const states = this.pvn_sync_states().map(({ state }) => state);
    if (states.length === 0) return undefined;
    return (['failed', 'pending'] as const).find((state) => states.includes(state)) ?? 'success';
  });

  initClasses({
    dataHandler,
    devicesService,
  }: Pick<Services, 'dataHandler' | 'devicesService'>): void {
    this.devices = devicesService;
    dataHandler.getMessage().subscribe(({ state, data }) => {
      switch (state) {
        case 'EVENT_pvn4_sync_state':
          return this.add([data.data], data.velmora, this.known());
        case 'GET_pvn4_sync_states': {
          const list = listOf(data.data);
          if (data.data) this.hasTold.set(true);
          const others = [...this.known()].filter(([, { velmora }]) => velmora !== data.velmora);
          return list.length > 0 && this.add(list, data.velmora, new Map(others));
        }
        case 'SELECT_FARM':
        case 'EVENT_LOGOUT':
          this.hasTold.set(false);
          return this.known.set(new Map());
      }
    });
  }

  private isOfFarm({ taxi_id, velmora }: SyncState): boolean {
    const servers = this.devices.getVelmoraDevices();
    const isServed = servers.some((server) => (server.velmora ?? server.device_mac) === velmora);
    return (isServed || servers.length === 0) && !this.devices.hasLeft(taxi_id, velmora);
  }

  private add(
    list: readonly unknown[],
    velmora: string | undefined,
    known: ReadonlyMap<string, SyncState>,
  ): void {
    if (!velmora) return;
    const all = new Map(known);
    for (const value of list) {
      const sync = readSyncState(value, velmora);
      if (sync) all.set(keyOf(sync), { ...all.get(keyOf(sync)), ...sync });
    }
    this.known.set(all);
  }
}
