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
