/** What is chosen among offers that are made anew with everything that the farm tells. */
import { computed, linkedSignal, type Signal } from '@angular/core';
import type { SelectItem } from '../../core/window/dialogs';

/**
 * The choice begins with the first offer, or with the one that `first` names. From then on only its
 * user changes it. What he chose may leave the offers: then nothing may be saved until it is back, or
 * he has chosen again.
 */
export class Choice<Item extends Pick<SelectItem, 'key' | 'value'>> {
  private readonly current;
  /** As last offered. */
  readonly item: Signal<Item | undefined>;
  readonly isMissing: Signal<boolean>;

  constructor(
    readonly offers: () => readonly Item[],
    first = (offers: readonly Item[]): Item | undefined => offers[0],
  ) {
    this.current = linkedSignal<readonly Item[], Item | undefined>({
      source: offers,
      computation: (offers, previous) => {
        const chosen = previous?.value;
        return chosen ? (offers.find(({ key }) => key === chosen.key) ?? chosen) : first(offers);
      },
    });
    this.item = this.current.asReadonly();
    this.isMissing = computed(() => !offers().some(({ key }) => key === this.item()?.key));
  }

  choose(item: Item): void {
    this.current.set(item);
  }
}
