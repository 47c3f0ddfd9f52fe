/** The walk along the boxes after a feeding. */
import type { BoxWithoutRemainder } from '../../../areas/boxes/remaining-commands';

/** One dosing of a box. */
export interface Row extends BoxWithoutRemainder {
  /** Boxes of two servers may have the same id. */
  id: string;
}

export const rowOf = (box: BoxWithoutRemainder): Row => ({
  ...box,
  id: [box.velmora, box.box_id, box.dosing_id].join(' '),
});

/**
 * The rows after the farm has named once more what is missing. What was entered keeps its place, though
 * it is not named again, until its box has been fed anew.
 */
export function followRows(known: readonly Row[], told: readonly Row[]): Row[] {
  const present = new Map(told.map((row) => [row.id, row]));
  const isFedAnew = ({ velmora, box_id }: Row) =>
    told.some((row) => row.box_id === box_id && row.velmora === velmora);
  const kept = known.flatMap((row) => {
    const now = present.get(row.id);
    if (row.remaining_amount === undefined) return now ?? [];
    return now || !isFedAnew(row) ? row : [];
  });
  return [...kept, ...told.filter(({ id }) => !known.some((row) => row.id === id))];
}

interface Entered {
  remaining_amount?: number;
}

const isOpen = (box: Entered | undefined) => box && box.remaining_amount === undefined;

/**
 * The box that is next: people walk along the boxes, so it is the one behind the last that was entered,
 * and the first one to begin with.
 */
export function nextOf<Box extends Entered>(boxes: readonly Box[]): Box | undefined {
  return boxes.findLast((box, at) => isOpen(box) && (at === 0 || !isOpen(boxes[at - 1])));
}
