/** What the parts of a page about one scale have in common: what it has told, and whether it hears. */
import { computed, inject, type Signal } from '@angular/core';
import { ScaloraService } from '../../areas/weighing/scalora-service';
import type { Device } from '../../core/store/device-records';
import type { Command } from '../../core/transport/ask';
import { injectAwaited, type Question } from '../../core/transport/asked';

/** The cloud has a MAC only. */
export type Scale = Pick<Device, 'device_mac' | 'device_name' | 'last_state'>;

export interface ToldByScale<T> {
  /** The scale's MAC, or "CLOUD". */
  readonly pj: Signal<string>;
  readonly isConnected: Signal<boolean>;
  readonly data: Signal<T | undefined>;
  readonly question: Question;
}

export function injectToldByScale<T>(
  scale: () => Scale,
  dataOf: (service: ScaloraService, pj: string) => T | undefined,
  commandFor: (pj: string) => Command,
): ToldByScale<T> {
  const service = inject(ScaloraService);
  const pj = computed(() => scale().device_mac);
  const isConnected = computed(() => pj() === 'CLOUD' || scale().last_state === 'ONLINE');
  const data = computed(() => dataOf(service, pj()));
  const question = injectAwaited(
    () => data() !== undefined,
    () => (isConnected() && !service.isAsking(pj()) ? commandFor(pj()) : undefined),
  );
  return { pj, isConnected, data, question };
}
