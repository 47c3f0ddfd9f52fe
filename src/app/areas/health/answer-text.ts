/** What people read on an answer of a health check. */
import type { Converters } from '../../core/format/converters';
import type { LabelKey } from '../../core/format/label-keys';

export type TextSource = Pick<Converters, 'getLabel' | 'measures'>;

/** Texts tell temperatures in °C. The thermometers of a farm show its own unit: 38.5 °C are 101.3 °F. */
export function answerText(converters: TextSource, label: LabelKey): string {
  const text = converters.getLabel(label);
  const temperature = converters.measures.temperature.to(1);
  // Units come with the login.
  if (!text.includes('°C') || temperature.shown(0) === undefined) return text;
  return text
    .replace(/\d+(?:[.,]\d+)?/g, (written) => {
      const value = String(temperature.shown(written.replace(',', '.')));
      return written.includes(',') ? value.replace('.', ',') : value;
    })
    .replaceAll('°C', temperature.unit);
}
