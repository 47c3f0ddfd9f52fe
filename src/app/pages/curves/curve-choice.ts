/** Which curves of a group can be opened, switched and compared, and where they are edited. */
import type { FeedingCurveKind } from '../../areas/curves/curve-kinds';
import type { CurveGeneration } from '../../areas/curves/generations';

type Kind = Pick<FeedingCurveKind, 'graph_key' | 'type'>;

const families: readonly (readonly string[])[] = [
  ['day', 'visit'],
  ['add1', 'add2'],
  ['add3', 'add4'],
  ['milk', 'milk_toleranz'],
  ['water_mat_1', 'water_mat_3', 'milk_mat_1', 'milk_mat_3', 'mat1_toleranz', 'mat3_toleranz'],
];
const mixes = new Set(['water_mat_1', 'water_mat_3', 'milk_mat_1', 'milk_mat_3']);
/** By how much each of these may be missed. */
const tolerances = new Map([
  ['milk', 'milk_toleranz'],
  ['water_mat_1', 'mat1_toleranz'],
  ['water_mat_3', 'mat3_toleranz'],
]);

export const isTolerance = ({ type }: Pick<Kind, 'type'>): boolean => type.endsWith('_toleranz');

/**
 * Whether a curve can stand beside the edited one, or be taken away again. All that are shown share
 * one axis, which is that of the first one.
 */
export function canCompare(
  kind: Kind,
  edited: Kind,
  shown: readonly Kind[],
  { comparesMixes }: Pick<CurveGeneration, 'comparesMixes'>,
): boolean {
  if (kind.type === edited.type || (!comparesMixes && mixes.has(edited.type))) return false;
  const own = tolerances.get(edited.type);
  if (isTolerance(kind)) {
    if (kind.type === own) return true;
    if (!own) return false;
  } else if (shown.length === 0) {
    return true;
  }
  const [first] = shown;
  if (!first) return false;
  if (shown.some(({ graph_key }) => graph_key === kind.graph_key)) return true;
  if (kind.type === first.type) return false;
  const isFamily = families.some(
    (types) => types.includes(first.type) && types.includes(kind.type),
  );
  return isFamily || (isTolerance(kind) && !isTolerance(first));
}

/** The parts of a mix are one curve, that of the first part; it is opened through the second one. */
export const editedWith = (
  kind: FeedingCurveKind,
  kinds: readonly FeedingCurveKind[],
): FeedingCurveKind => kinds.find(({ label2 }) => label2 === kind.label) ?? kind;
