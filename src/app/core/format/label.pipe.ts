import { inject, Pipe, type PipeTransform } from '@angular/core';
import { Converters } from './converters';
import type { LabelKey, LabelText } from './label-keys';

/**
 * A text by its key, in the language that the app shows now: `{{ 'save' | label }}`, with the values
 * that it takes `{{ 'calves_chosen' | label: count }}`.
 */
@Pipe({
  name: 'label',
  // A pure pipe would keep the text of the former language.
  pure: false,
})
export class LabelPipe implements PipeTransform {
  private readonly converters = inject(Converters);

  transform(text: LabelText): string;
  transform(key: LabelKey, ...values: unknown[]): string;
  transform(text: LabelText, ...values: unknown[]): string {
    if (typeof text !== 'string') return this.converters.getExtLabelByList(text);
    return values.length > 0
      ? this.converters.getExtLabel(text, ...values)
      : this.converters.getLabel(text);
  }
}
