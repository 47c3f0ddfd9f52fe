import { computed, signal } from '@angular/core';

/**
 * What is wrong with the entries of a form. A form that has it among its `providers` hears of it from
 * each of its fields; its save button asks `first`.
 */
export class FieldFaults {
  private readonly faults = signal<ReadonlyMap<object, string>>(new Map());
  /** In words; nothing when all can be saved. */
  readonly first = computed((): string | undefined => this.faults().values().next().value);

  /** In words, of one field. */
  of(field: object): string | undefined {
    return this.faults().get(field);
  }

  /** No fault takes back what was told of this field before. */
  tell(field: object, fault?: string): void {
    if (this.faults().get(field) === fault) return;
    this.faults.update((faults) => {
      const others = new Map(faults);
      if (fault === undefined) others.delete(field);
      else others.set(field, fault);
      return others;
    });
  }
}
