/** The table of texts in the language that the app shows, and how its texts are filled. */
import { computed, signal, untracked } from '@angular/core';
import type { LabelTable } from '../store/records';
import { builtInLabels } from './built-in-labels';

const untranslated = (key: string) => `${key} (n.t.)`;

/**
 * In one pass, so that a value which looks like a placeholder is not filled in turn. Joining writes
 * a list with commas and an absent value as nothing.
 */
function fill(text: string, values: readonly unknown[]): string {
  let next = 0;
  return text.replaceAll('%VALUE%', (placeholder) =>
    next < values.length ? [values[next++]].join() : placeholder,
  );
}

export class Labels {
  private readonly table = signal(textsOf(builtInLabels));
  /** Long words with the places where they may break: the build writes them into the table. */
  private readonly breaks = computed(() => {
    const words = this.table().get('word_breaks')?.split(' ') ?? [];
    return new Map(words.map((word) => [word.replaceAll('|', ''), word.replaceAll('|', '\u00ad')]));
  });

  /** Replaces the whole table: a text that a language lacks is to be seen as missing. */
  use(table: LabelTable): void {
    this.table.set(textsOf(table));
  }

  get(key: string): string {
    return this.table().get(key) || untranslated(key);
  }

  /** Nothing for a key that the table lacks. */
  getIfPresent(key: string): string {
    return this.table().has(key) ? this.get(key) : '';
  }

  /**
   * The values come one by one, or as one list, which may be longer than needed. A last value
   * "is_label" tells that the others are keys.
   */
  getFilled(key: string, values: readonly unknown[]): string {
    if (!this.table().has(key)) return untranslated(key);
    if (values.at(-1) === 'is_label') {
      return fill(
        this.get(key),
        values.map((value) => this.get(String(value))),
      );
    }
    return this.fillExactly(key, values);
  }

  /** The text as it is drawn: its long words may break between syllables. */
  breakable(text: string): string {
    if (text.length < 10) return text;
    const breaks = untracked(this.breaks);
    return text.replace(/\p{L}{10,}/gu, (word) => breaks.get(word) ?? word);
  }

  /** Replaces the references `{{key}}` and `{{key@@value@@value}}` within a longer text. */
  expand(text: string): string {
    return text.replace(/\{\{(.*?)\}\}/gs, (_, reference: string) => {
      const [key = '', ...values] = reference.split('@@');
      return this.getReferenced(key, values);
    });
  }

  getReferenced(key: string, values: readonly string[]): string {
    const text = this.table().get(key);
    if (text === undefined) return `-->${key}<--`;
    return values.length > 0 ? this.fillExactly(key, values) : text;
  }

  private fillExactly(key: string, values: readonly unknown[]): string {
    const text = this.get(key);
    const placeholders = text.split('%VALUE%').length - 1;
    const [first] = values;
    if (values.length === 1 && Array.isArray(first) && first.length >= placeholders) {
      return fill(text, first);
    }
    if (values.length === placeholders) return fill(text, values);
    return `Parameter Fehler: ${JSON.stringify(first) ?? ''} - ${text}`;
  }
}

/** A language file comes from outside and may hold anything. */
function textsOf(table: LabelTable): ReadonlyMap<string, string> {
  return new Map(Object.entries(table).filter(([, text]) => typeof text === 'string'));
}
