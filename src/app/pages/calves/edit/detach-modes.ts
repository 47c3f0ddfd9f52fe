import { computed, effect, inject, Injectable, signal } from '@angular/core';
import { getApiConfig } from '../../../areas/feeders/feeder-commands';
import { Config } from '../../../core/app/config';
import { DevicesService } from '../../../core/store/devices-service';
import type { Feeder } from '../../../core/store/device-records';
import { injectAsk } from '../../../core/transport/ask';
import { intOf } from '../../../core/values';

/** What a feeder does with a calf that leaves it. Other values say nothing. */
export const detaches = 0;
export const deletes = 1;

export const detachModeOf = (config: Record<string, unknown>) =>
  intOf(config['api_config_delete_on_detach']);

/** Whether the farm's feeders delete calves that leave them. Lives as long as the table that asks. */
@Injectable()
export class DetachModes {
  private readonly ask = injectAsk();
  /** By feeder. */
  private readonly known = signal<ReadonlyMap<string, number | undefined>>(new Map());
  private readonly pending = new Set<string>();

  readonly display_delete_button = computed(() => this.has(deletes));
  readonly display_detach_button = computed(() => this.has(detaches));

  constructor() {
    const config = inject(Config);
    const devices = inject(DevicesService);
    effect(() => {
      // A feeder that did not answer is asked again.
      config.minute();
      for (const feeder of devices.getFeedersAsArray()) {
        if (feeder.feeder && feeder.state === 'ONLINE') void this.load(feeder);
      }
    });
  }

  of(feeder = ''): number | undefined {
    return this.known().get(feeder);
  }

  private has(mode: number): boolean {
    return [...this.known().values()].includes(mode);
  }

  private async load(feeder: Feeder): Promise<void> {
    const { feeder_mac } = feeder;
    if (this.pending.has(feeder_mac)) return;
    this.pending.add(feeder_mac);
    const answer = await this.ask(getApiConfig(feeder), { loading: '' });
    if (answer.state !== 'done') this.pending.delete(feeder_mac);
    else this.known.update((known) => new Map(known).set(feeder_mac, detachModeOf(answer.data)));
  }
}
