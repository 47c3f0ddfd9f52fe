import { computed, effect, inject, Injectable, linkedSignal } from '@angular/core';
import type { Device } from '../../core/store/device-records';
import { DevicesService } from '../../core/store/devices-service';

/** Which milk taxi is meant: one choice for all screens. */
@Injectable({ providedIn: 'root' })
export class PvnSettingsService {
  private readonly devices = inject(DevicesService);

  /** Copies: the registry changes its records in place, and whoever reads one here is to hear of it. */
  readonly available_pvn = computed(() =>
    this.devices.getPvn4Devices().map((taxi) => ({ ...taxi })),
  );

  /** The first that is online, until it leaves the farm. */
  readonly selected_pvn = linkedSignal<Device[], Device | undefined>({
    source: this.available_pvn,
    computation: (taxis, previous) =>
      taxis.find(({ taxi_id }) => taxi_id === previous?.value?.taxi_id) ??
      taxis.find(({ last_state }) => last_state === 'ONLINE') ??
      taxis[0],
  });

  /** Also of taxis that have left the farm: what they did stays listed for a while. */
  private readonly names = linkedSignal<Device[], ReadonlyMap<string, string | undefined>>({
    source: this.available_pvn,
    computation: (taxis, previous) =>
      new Map([
        ...(previous?.value ?? []),
        ...taxis.map(({ taxi_id = '', device_name }) => [taxi_id, device_name] as const),
      ]),
  });

  constructor() {
    // A name is first asked for when its taxi is gone, perhaps.
    effect(() => void this.names());
  }

  getTaxi(taxiId: string | number | undefined): Device | undefined {
    return this.available_pvn().find(({ taxi_id }) => taxi_id === taxiId);
  }

  /** What a tile is about: the taxi with that id, or the chosen one. */
  getTaxiBySelectionType(type: string | undefined): Device | undefined {
    return this.getTaxi(type) ?? this.selected_pvn();
  }

  /** An id that no taxi has changes nothing. */
  selectPvn(taxiId: string): void {
    const taxi = this.getTaxi(taxiId);
    if (taxi) this.selected_pvn.set(taxi);
  }

  getTaxiNameByTaxiId(taxiId: string): string | undefined {
    return this.names().get(taxiId) || undefined;
  }
}
