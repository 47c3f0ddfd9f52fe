import { computed, inject, Injectable } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { isListed, rowOf, type CalfRow } from './calf-row';
import { viewFarm, type FarmView } from './farm-view';

const isSame = (list: readonly unknown[], other: readonly unknown[]) =>
  list.length === other.length && list.every((entry, at) => entry === other[at]);

/**
 * The rows of the calf list. On a large farm there is news of some calf at any time: only its own row
 * is made anew then, and all of them with every minute.
 */
@Injectable({ providedIn: 'root' })
export class CalfRows {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);

  private readonly calves = computed(() => this.dataHandler.getCalvesListIso());
  /** Another text whenever one of them is heard or silent, or has another version. */
  private readonly feeders = computed(() => {
    const { devices } = this;
    const controllers = Object.values(devices.getDvxAndVordaDevices());
    return JSON.stringify([
      devices.getStatesAsOf() === undefined,
      devices.getFeedersAsArray().map(({ feeder_mac, state }) => [feeder_mac, state]),
      controllers.map(({ version, packet_version }) => [version, packet_version]),
    ]);
  });
  /** Begins anew with whatever all rows depend on. */
  private readonly made = computed(() => {
    this.calves();
    this.config.minute();
    this.config.is_demo_version();
    this.dataHandler.getUnits();
    this.dataHandler.getSettings();
    return { revision: 0, feeders: '', rows: new Map<string, CalfRow>() };
  });

  readonly rows = computed(
    () => {
      const { config, converters, dataHandler, devices, lifeIds } = this;
      const farm = viewFarm({ config, converters, devices, lifeIds });
      const [calves, feeders, made] = [this.calves(), this.feeders(), this.made()];
      const { isos, revision } = dataHandler.getCalvesChangedSince(made.revision);
      const suspects = made.feeders === feeders ? [] : [...made.rows.values()];
      const others = suspects.filter((row) => !hasSameFeeder(row, farm));
      Object.assign(made, { revision, feeders });
      for (const iso of [...isos, ...others.map(({ CALF_iso }) => CALF_iso)].sort()) {
        const calf = calves[iso];
        if (calf && isListed(calf)) made.rows.set(iso, rowOf(iso, calf, farm));
        else made.rows.delete(iso);
      }
      // In the same order on every device, also where a table sorts several alike.
      return [...made.rows.keys()].sort().flatMap((iso) => made.rows.get(iso) ?? []);
    },
    { equal: isSame },
  );
}

function hasSameFeeder(row: CalfRow, farm: FarmView): boolean {
  const { api_version, packet_version } = farm.versionsOf(row);
  return (
    row.feeder_state === farm.stateOf(row) &&
    row.api_version === api_version &&
    row.packet_version === packet_version
  );
}
