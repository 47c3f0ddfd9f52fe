/**
 * The curves of a feeding group: what each of them doses, in which unit, and which parts a feeder needs
 * for it. Feeders before 1.6 mix in grams where newer ones count in shares. Both stand in the order of
 * the list.
 */
import type { LabelKey } from '../../core/format/label-keys';
import { intOf, numberOf, type UnknownRecord } from '../../core/values';

/** What the feeder stores, and what people read. */
export type CurveUnit =
  'gram_to_litre' | 'gram_to_kg' | 'percent' | 'gram_per_litre' | 'ml_per_litre' | 'gram';

type Fitting =
  | 'reported'
  | 'milk'
  | 'externalMat'
  | 'additive1'
  | 'additive2'
  | 'additive3'
  | 'additive4'
  | 'concentrate';

interface CurveRow {
  /** Number of the curve on the feeder. */
  graph_key: number;
  type: string;
  label: LabelKey;
  /** The second part of a mix, which gets the rest to 100 %. */
  label2?: LabelKey;
  unit: CurveUnit;
  /** As stored. */
  max_y: number;
  color_hex: string;
  /** Its user cannot switch it. */
  always_enabled?: true;
  /** Opened through the entry of its second part. */
  not_selectable?: true;
  needs?: readonly Fitting[];
  isHidden?: true;
  /** Without these curves in use it has nothing to add to. */
  addsTo?: readonly number[];
  /** The switch of the group; without one the curve is always in use. */
  option?: string;
}

export interface FeedingCurveKind extends Omit<CurveRow, 'needs' | 'isHidden' | 'addsTo'> {
  /** The feeder has what it takes, so the curve is in the list. */
  display: boolean;
  /** The group uses it. */
  enabled: boolean;
}

const day: CurveRow = {
  graph_key: 0,
  type: 'day',
  label: 'NAV_Menge',
  unit: 'gram_to_litre',
  max_y: 50_000,
  color_hex: '#3C85C9',
  always_enabled: true,
};
const visit: CurveRow = {
  graph_key: 1,
  type: 'visit',
  label: 'NAV_Besuch',
  unit: 'gram_to_litre',
  max_y: 20_000,
  color_hex: '#ff4444',
  always_enabled: true,
};
const milk: CurveRow = {
  graph_key: 2,
  type: 'milk',
  label: 'NAV_VollmilchFeeding',
  unit: 'percent',
  max_y: 100,
  color_hex: '#449f6f',
  needs: ['milk'],
  option: 'GROUP_CURVE_MILK_enabled',
};
const concentration: CurveRow = {
  graph_key: 3,
  type: 'water_mat_1',
  label: 'NAV_MAT',
  unit: 'gram_per_litre',
  max_y: 1000,
  color_hex: '#d2d737',
  option: 'GROUP_CURVE_WATER_MAT1_enabled',
};
const secondConcentration: CurveRow = {
  graph_key: 5,
  type: 'water_mat_3',
  label: 'OUTPUT_MAT_2',
  unit: 'gram_per_litre',
  max_y: 1000,
  color_hex: '#fab459',
  needs: ['externalMat'],
  option: 'GROUP_CURVE_WATER_MAT3_enabled',
};
const supplement: CurveRow = {
  graph_key: 6,
  type: 'milk_mat_1',
  label: 'NAV_VollmilchMAT',
  unit: 'gram_per_litre',
  max_y: 1000,
  color_hex: '#ff007f',
  needs: ['milk'],
  addsTo: [2],
  option: 'GROUP_CURVE_MILK_MAT1_enabled',
};
const secondSupplement: CurveRow = {
  graph_key: 8,
  type: 'milk_mat_3',
  label: 'NAV_VollmilchMAT_external',
  unit: 'gram',
  max_y: 1000,
  color_hex: '#ff007f',
  needs: ['milk', 'externalMat'],
  addsTo: [2],
  option: 'GROUP_CURVE_MILK_MAT3_enabled',
};

const additive = (
  number: 1 | 2 | 3 | 4,
  color_hex: string,
  unit: CurveUnit = 'gram_per_litre',
): CurveRow => ({
  graph_key: 8 + number,
  type: `add${number}`,
  label: `CALIB_ADDITIONAL_${number}`,
  unit,
  max_y: 1000,
  color_hex,
  needs: [`additive${number}`],
  option: `GROUP_CURVE_ADDITIVE_${number}_enabled`,
});

const milkTolerance: CurveRow = {
  graph_key: 13,
  type: 'milk_toleranz',
  label: 'milk_toleranz',
  unit: 'percent',
  max_y: 100,
  color_hex: '#77cf9f',
  needs: ['milk'],
  option: 'GROUP_CURVE_TOLERANZ_MILK_enabled',
};
const tolerance: CurveRow = {
  graph_key: 14,
  type: 'mat1_toleranz',
  label: 'mat1_toleranz',
  unit: 'gram_per_litre',
  max_y: 1000,
  color_hex: '#f4f959',
  option: 'GROUP_CURVE_TOLERANZ_MAT1_enabled',
};
const secondTolerance: CurveRow = {
  graph_key: 16,
  type: 'mat3_toleranz',
  label: 'mat3_toleranz',
  unit: 'gram_per_litre',
  max_y: 1000,
  color_hex: '#fcd67b',
  needs: ['externalMat'],
  option: 'GROUP_CURVE_TOLERANZ_MAT3_enabled',
};

const older: readonly CurveRow[] = [
  ...[day, visit, milk, concentration, secondConcentration, supplement, secondSupplement],
  additive(1, '#8A2BE2'),
  additive(2, '#40E0D0'),
  additive(3, '#a52a2a', 'ml_per_litre'),
  additive(4, '#000000', 'ml_per_litre'),
  ...[milkTolerance, tolerance, secondTolerance],
];

/** These feeders show no curves before they have said whether they mix whole milk. */
export const curves150: readonly CurveRow[] = older.map(({ needs = [], ...row }): CurveRow => ({
  ...row,
  needs: ['reported', ...needs],
}));

const share = { unit: 'percent', max_y: 100 } as const;

export const curves160: readonly CurveRow[] = [
  ...[day, visit],
  {
    graph_key: 17,
    type: 'FEEDING_CHART_DMC',
    label: 'NAV_TARGET_CONCENTRATION',
    unit: 'percent',
    max_y: 30,
    color_hex: '#fcd67b',
    always_enabled: true,
  },
  milk,
  {
    ...concentration,
    ...share,
    label2: 'OUTPUT_MAT_2',
    always_enabled: true,
    not_selectable: true,
    isHidden: true,
  },
  { ...secondConcentration, ...share },
  { ...supplement, ...share, label2: 'NAV_VollmilchMAT_external', not_selectable: true },
  { ...secondSupplement, ...share, addsTo: [2, 6] },
  additive(1, '#8A2BE2'),
  additive(2, '#40E0D0'),
  additive(3, '#898989', 'ml_per_litre'),
  additive(4, '#000000', 'ml_per_litre'),
  { ...milkTolerance, addsTo: [2] },
  { ...tolerance, ...share },
  { ...secondTolerance, ...share },
  {
    graph_key: 18,
    type: 'FEEDING_CHART_DMC',
    label: 'daily_amount_concentrate',
    unit: 'gram_to_kg',
    max_y: 50_000,
    color_hex: '#C63333',
    always_enabled: true,
    needs: ['concentrate'],
  },
  {
    graph_key: 19,
    type: 'FEEDING_CHART_CONCENTRATE_VISIT',
    label: 'amount_visit_concentrate',
    unit: 'gram_to_kg',
    max_y: 19_000,
    color_hex: '#742A2A',
    always_enabled: true,
    needs: ['concentrate'],
  },
];

/** Equipment and switches of the group are 1, as a number or as text. */
export const equipmentIsSet = (equipment: UnknownRecord | undefined, key: string): boolean =>
  numberOf(equipment?.[key]) === 1;
export const checkOption = (options: UnknownRecord | undefined, key: string): boolean =>
  intOf(options?.[key]) === 1;

export interface FeederParts {
  equipment?: UnknownRecord;
  /** Whether any feeder of the farm feeds concentrate. */
  hasConcentrate: boolean;
}

function isFitted({ equipment, hasConcentrate }: FeederParts, fitting: Fitting): boolean {
  const has = (key: string) => equipmentIsSet(equipment, key);
  if (fitting === 'reported') return equipment?.['EQUIPMENT_Milk'] !== undefined;
  if (fitting === 'milk') return has('EQUIPMENT_Milk');
  if (fitting === 'concentrate') return hasConcentrate;
  if (fitting === 'externalMat') {
    return has('EQUIPMENT_MatExternalLeft') || has('EQUIPMENT_MatExternalRight');
  }
  return has(`EQUIPMENT_Additive${fitting.slice(-1)}`);
}

/** The curves of one group of one feeder. */
export function kindsOf(
  rows: readonly CurveRow[],
  parts: FeederParts,
  options: UnknownRecord | undefined,
): FeedingCurveKind[] {
  const isEnabled = ({ option }: CurveRow) => option === undefined || checkOption(options, option);
  const used = new Set(rows.filter(isEnabled).map(({ graph_key }) => graph_key));
  return rows.map(({ needs = [], addsTo = [], isHidden, ...row }) => {
    const isPossible =
      needs.every((fitting) => isFitted(parts, fitting)) &&
      addsTo.every((graph) => used.has(graph));
    return { ...row, display: !isHidden && isPossible, enabled: isEnabled(row) };
  });
}
