import { inject, Pipe, type PipeTransform } from '@angular/core';
import { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';
import type { SopTextValue } from './sop-records';

/**
 * As it is read: the author's own words, else a label, or a longer text with labels in it. Nothing for
 * an empty one.
 */
export function readable(text: SopTextValue | undefined, converters: Converters): string {
  if (typeof text === 'string' || !text) return text ?? '';
  const { label = '' } = text;
  if (text.text || !label) return text.text ?? '';
  if (label.includes('{{') && label.includes('}}')) return converters.getBrevantLabel(label) ?? '';
  return converters.getLabel(label as LabelKey);
}

/** `{{ step.title | sopText }}` */
@Pipe({ name: 'sopText', pure: false })
export class SopTextPipe implements PipeTransform {
  private readonly converters = inject(Converters);

  transform(text: SopTextValue | undefined): string {
    return readable(text, this.converters);
  }
}
