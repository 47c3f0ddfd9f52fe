/** The calf that is judged, as its ear tag is typed. */
import { computed, inject, signal, type Signal } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import { spaced, unspaced } from '../../../core/format/ear-tags';
import { DataHandler } from '../../../core/store/data-handler';

/** What can stand in the field: the letters of a country, a blank, digits. `length` counts no blank. */
export function asEarTag(text: string, length?: number): string {
  const [, country = '', rest = ''] = /^\s*([a-z]{0,2})(.*)$/is.exec(text) ?? [];
  const digits = country.length === 2 ? rest.replace(/\D/g, '') : '';
  return String(spaced((country + digits).toUpperCase().slice(0, length)));
}

export interface EarTagEntry {
  /** As it is shown. */
  readonly text: Signal<string>;
  /** In 15 digits; nothing while the text is no ear tag. */
  readonly lifeId: Signal<string | undefined>;
  readonly isTyped: Signal<boolean>;
  /** Back to the chosen calf. */
  drop(): void;
  /** Leaves in the field what can stand there. */
  type(field: HTMLInputElement): void;
}

/** Until somebody types, it is the chosen calf, however its tag is written. */
export function injectEarTagEntry(chosen: () => string | undefined): EarTagEntry {
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const typed = signal<string | undefined>(undefined);
  return {
    text: computed(
      () => typed() ?? String(spaced(converters.convertLOM(chosen(), 'alpha2') ?? '')),
    ),
    lifeId: computed(() => {
      const text = typed();
      if (text === undefined) return chosen();
      const tag = String(unspaced(text));
      return converters.isValidLOM(tag) ? converters.convertLOM(tag, 'nummerisch15') : undefined;
    }),
    isTyped: computed(() => typed() !== undefined),
    drop: () => typed.set(undefined),
    type(field) {
      const { value, selectionStart } = field;
      const length = dataHandler.getSettings().lom?.lom_length;
      const text = asEarTag(value, length);
      const caret = asEarTag(value.slice(0, selectionStart ?? undefined), length).length;
      if (text !== value) {
        field.value = text;
        field.setSelectionRange(caret, caret);
      }
      typed.set(text);
    },
  };
}
