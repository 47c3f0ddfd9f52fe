import { computed, inject, type Signal } from '@angular/core';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import type { Device } from '../../../core/store/device-records';

/** The taxi that a tile is about. */
export interface ShownTaxi {
  /** A copy. */
  readonly taxi: Signal<Device | undefined>;
  /** As of the farm's last word: an interruption changes nothing. */
  readonly isOnline: Signal<boolean>;
  /** The tile has the picker in it, which also says when the farm has no taxi. */
  readonly hasPicker: Signal<boolean>;
}

/** `type`: the id of a taxi; "SHOW_SELECTION" for the chosen one with the picker above it; else the chosen one. */
export function injectShownTaxi(type: () => string): ShownTaxi {
  const choice = inject(PvnSettingsService);
  const taxi = computed(() => choice.getTaxiBySelectionType(type()));
  return {
    taxi,
    isOnline: computed(() => taxi()?.last_state === 'ONLINE'),
    hasPicker: computed(() => type() === 'SHOW_SELECTION' || !taxi()),
  };
}
