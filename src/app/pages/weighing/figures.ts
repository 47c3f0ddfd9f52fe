/** Weights, gains and days as all pages about growth write them, in the farm's units. */
import type { ScaloraService } from '../../areas/weighing/scalora-service';
import type { Converters } from '../../core/format/converters';

/**
 * Fills a figure with en spaces, so that those of a column stand under each other. A format with a
 * decimal point gives one to whole numbers too.
 */
export function uniform(text: string, format = '000.0'): string {
  const whole = format.includes('.') && !text.includes('.') ? `${text}.0` : text;
  return whole.padStart(format.length, '\u2002');
}

const noBreak = '\u00a0';

/** Of a weight cluster, in kg; a scale may leave one open. */
export type Bounds = readonly [lower?: number, upper?: number];

export class Figures {
  constructor(
    private readonly converters: Pick<
      Converters,
      'calcDateTime' | 'convertLOM' | 'getLabel' | 'LOMToPrettyPrint' | 'measures' | 'writeDecimals'
    >,
    private readonly scalora: Pick<
      ScaloraService,
      'modifyWeightsForDisplay' | 'getClusterNameAdditive'
    >,
  ) {}

  earTag(lom: string): string {
    const { converters } = this;
    return String(converters.LOMToPrettyPrint(converters.convertLOM(lom, 'alpha2')));
  }

  /** From kg, in the steps in which scales show weights. */
  weight(kilograms: unknown, decimals = 1): number | undefined {
    const value = this.converters.measures.weight.to(decimals).shown(kilograms);
    return value === undefined ? undefined : this.scalora.modifyWeightsForDisplay(value);
  }

  /** As it was weighed. */
  exactWeight(kilograms: unknown): number | undefined {
    return this.converters.measures.weight.to(1).shown(kilograms);
  }

  /** From g a day; without decimals named, the unit has its own. */
  gain(grams: unknown, decimals?: number): number | undefined {
    const { smallWeight } = this.converters.measures;
    return (decimals === undefined ? smallWeight : smallWeight.to(decimals)).shown(grams);
  }

  /** A weight in the farm's unit, for a column of them. */
  weightText(value: number | undefined): string {
    return value === undefined ? '' : this.withUnit(uniform(String(value)), 'weight');
  }

  plainWeight(value: number | undefined): string {
    return value === undefined ? '' : this.withUnit(String(value), 'weight');
  }

  gainText(grams: unknown, decimals?: number): string {
    const value = this.gain(grams, decimals);
    return value === undefined ? '' : this.withUnit(uniform(String(value), '0000'), 'smallWeight');
  }

  /** A gain in the farm's unit, for a column of them. */
  shownGainText(value: number): string {
    const { smallWeight } = this.converters.measures;
    return smallWeight.inColumn(value).padStart(`0000 ${smallWeight.unit}`.length, '\u2002');
  }

  plainGain(value: number | undefined): string {
    return value === undefined ? '' : this.withUnit(String(value), 'smallWeight');
  }

  /** " (40 kg - 60 kg)"; nothing where one is open. */
  bounds([lower, upper]: Bounds): string {
    if (lower === undefined || upper === undefined) return '';
    return this.scalora.getClusterNameAdditive([lower, upper]);
  }

  days(count: unknown): string {
    return `${String(count)} ${this.converters.getLabel('unit_d')}`;
  }

  date(time: number | undefined, format = 'date'): string {
    return time ? String(this.converters.calcDateTime(time, format) || '') : '';
  }

  month(time: number | undefined): string {
    return this.date(time, 'shortdatemonth');
  }

  private withUnit(text: string, measure: 'weight' | 'smallWeight'): string {
    const { measures } = this.converters;
    return this.converters.writeDecimals(text) + noBreak + measures[measure].unit;
  }
}

/** What columns and charts are named and written with. */
export interface Words {
  converters: Pick<Converters, 'getExtLabel' | 'getLabel' | 'measures' | 'writeDecimals'>;
  figures: Figures;
}
