/** How each curve of a feeding group is read, drawn and typed. */
import type { CurveUnit, FeedingCurveKind } from '../../areas/curves/curve-kinds';
import type { CurveGeneration } from '../../areas/curves/generations';
import { mostDecimals, pushOn, type CurveRules } from '../../controls/curve/curve';
import type { Measure, Measures } from '../../core/format/measures';

const measures: Record<CurveUnit, (all: Measures) => Measure> = {
  gram_to_litre: ({ milk }) => milk.upTo(mostDecimals),
  gram_to_kg: ({ feed }) => feed.upTo(mostDecimals),
  percent: ({ percent }) => percent,
  gram_per_litre: ({ smallWeightPerLitre }) => smallWeightPerLitre,
  ml_per_litre: ({ smallVolumePerLitre }) => smallVolumePerLitre,
  gram: ({ smallWeight }) => smallWeight,
};

export const measureOf = (unit: CurveUnit, all: Measures): Measure => measures[unit](all);

/** Less whole milk than a fifth cannot be mixed: it is none, or a fifth. */
export function fixYValueForWholeMilk(value: number): number {
  if (value >= 20) return value;
  return value < 10 ? 0 : 20;
}

const wholeMilk = 2;

export function rulesOf(
  { graph_key, unit, max_y, label2 }: FeedingCurveKind,
  { milkShare }: CurveGeneration,
  all: Measures,
): CurveRules {
  const measure = measureOf(unit, all);
  const mostValue = measure.atMost(max_y) ?? 0;
  const rules: CurveRules = {
    measure,
    mostValue,
    spread: pushOn,
    // Both parts of a mix are seen whole.
    reach: (day, value) => [day + 10, label2 ? mostValue : 1.1 * value],
    words: { day: 'age_curve', action: 'edit_point', rest: label2 },
  };
  return graph_key === wholeMilk ? { ...rules, ...milkShares[milkShare] } : rules;
}

/** Older feeders bring a typed share into order, newer ones have it refused. */
const milkShares: Record<CurveGeneration['milkShare'], Partial<CurveRules>> = {
  rounded: {
    snapTyped: fixYValueForWholeMilk,
    field: { type: 'integer', forbidden_numbers: Array.from({ length: 19 }, (_, at) => at + 1) },
  },
  refused: { snapDrawn: fixYValueForWholeMilk, field: { display_allowed_range: [20, 100] } },
};
