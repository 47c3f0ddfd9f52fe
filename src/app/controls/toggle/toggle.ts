import { computed, Directive, inject, input, linkedSignal, output } from '@angular/core';
import type { LabelKey } from '../../core/format/label-keys';
import { Converters } from '../../core/format/converters';

export interface StateChange {
  state: boolean;
}

/** Records hold such states as booleans, numbers or texts. */
export function isTicked(state: unknown): boolean {
  return Boolean(state) && state !== '0' && state !== 'false';
}

/** What check box and radio button share. The page stores the state. */
@Directive()
export abstract class Toggle {
  readonly state = input<boolean | number | string | null>();
  /** False locks it. */
  readonly active = input<boolean>();
  /** Label key. */
  readonly label = input<LabelKey>();
  /** What it is about where no label stands beside it, such as the calf of a table row. */
  readonly name = input<string>();
  readonly output = output<StateChange>();

  protected readonly converters = inject(Converters);
  protected readonly ticked = linkedSignal(() => isTicked(this.state()));
  protected readonly isLocked = computed(() => this.active() === false);

  protected abstract flip(): void;
}
