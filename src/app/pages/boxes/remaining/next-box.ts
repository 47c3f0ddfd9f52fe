/** The walk along the boxes after a feeding, on which others may be as well. */
import type {
  BoxWithoutRemainder,
  MissingRemainders,
} from '../../../areas/boxes/remaining-commands';

interface Entered {
  remaining_amount?: number;
  /** The server has its amount from somebody else. */
  isByOthers?: boolean;
}

/** One dosing of a box. */
export interface Row extends BoxWithoutRemainder, Entered {
  /** Boxes of two servers may have the same id. */
  id: string;
  /** ml that were sent from here, and the server has not answered. */
  sent?: number;
}

export const rowOf = (box: BoxWithoutRemainder): Row => ({
  ...box,
  id: [box.velmora, box.box_id, box.dosing_id].join(' '),
});

/**
 * The rows after servers have named once more what they miss. Whatever was entered keeps its place,
 * though it is not named again, until its box has been fed anew.
 */
export function followRows(known: readonly Row[], answers: readonly MissingRemainders[]): Row[] {
  const told = answers.flatMap(({ boxes }) => boxes.map(rowOf));
  const present = new Map(told.map((row) => [row.id, row]));
  const isFedAnew = ({ velmora, box_id }: Row) =>
    told.some((row) => row.box_id === box_id && row.velmora === velmora);
  const hasAnswered = ({ velmora }: Row) => answers.some((answer) => answer.velmora === velmora);
  const kept = known.flatMap((row) => {
    const now = present.get(row.id);
    // An answer may have been on its way when the amount was entered.
    if (now) return row.remaining_amount === undefined ? { ...now, sent: row.sent } : row;
    if (isFedAnew(row)) return [];
    if (row.remaining_amount !== undefined || !hasAnswered(row)) return row;
    return row.sent === undefined
      ? { ...row, isByOthers: true }
      : { ...row, remaining_amount: row.sent };
  });
  return [...kept, ...told.filter(({ id }) => !known.some((row) => row.id === id))];
}

const isOpen = (box: Entered | undefined) => box && box.remaining_amount === undefined;

/**
 * The box that is next: people walk along the boxes, so it is the one behind the last that was entered
 * here, and the first one to begin with. What others enter calls nobody away from his own way.
 */
export function nextOf<Box extends Entered>(boxes: readonly Box[]): Box | undefined {
  const own = boxes.filter(({ isByOthers }) => !isByOthers);
  return own.findLast((box, at) => isOpen(box) && (at === 0 || !isOpen(own[at - 1])));
}
