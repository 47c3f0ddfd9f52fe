/** The calf that is judged, as its ear tag is typed. */
import { computed, inject, signal, type Signal } from '@angular/core';
import { Converters } from '../../../core/format/converters';
import { convertEarTag, spaced, unspaced } from '../../../core/format/ear-tags';
import { DataHandler } from '../../../core/store/data-handler';

/** The country and the number, as readers and lists give an ear tag. */
const wholeTag = 15;

/**
 * What can stand in the field: the letters of a country, a blank, digits. Digits alone get the `country`
 * of the farm. None is cut off, as that could make the tag of another calf. `length` counts the letters.
 */
export function asEarTag(text: string, country = 'DE', length?: number): string {
  const [, letters = '', blank = '', rest = ''] =
    /^(?:\s*([a-z]{1,2}))?(\s?)(.*)$/is.exec(text) ?? [];
  const digits = rest.replace(/\D/g, '');
  if (digits.length === wholeTag) return String(spaced(convertEarTag(digits, 'alpha2', length)));
  // Behind a blank they stay while somebody writes another country before them.
  const isCountry = letters.length === 2 || blank;
  if (!digits || (letters && !isCountry)) return letters.toUpperCase();
  return `${isCountry ? letters.toUpperCase() : country} ${digits}`;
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
      const { life_id, lom } = dataHandler.getSettings();
      const written = (text: string) => asEarTag(text, life_id?.country, lom?.lom_length);
      const text = written(value);
      const caret = written(value.slice(0, selectionStart ?? undefined)).length;
      if (text !== value) {
        field.value = text;
        field.setSelectionRange(caret, caret);
      }
      typed.set(text);
    },
  };
}
