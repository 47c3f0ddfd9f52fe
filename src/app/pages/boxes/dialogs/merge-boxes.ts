/** What becomes of several boxes whose calves come together. */
import { boxKey, type Box } from '../../../areas/boxes/box-records';
import { activeTags, boxLimits, entryOf, type BoxNumber } from '../edit/edit-box';

export interface Merger {
  /** The target is among them. */
  sources: Box[];
  /**
   * As proposed: the mean age, everything else together, and the target's own curve. Not-a-number where
   * nobody knows it, or where a taxi does not take it: then somebody has to enter it.
   */
  target: Box;
}

export function mergerOf(boxes: readonly Box[], target: Box, now: number): Merger {
  const isIn = boxes.some((box) => boxKey(box) === boxKey(target));
  const sources = isIn ? [...boxes] : [...boxes, target];
  const sumOf = (name: BoxNumber) => sources.reduce((sum, box) => sum + (box[name] ?? NaN), 0);
  const possible = (name: BoxNumber, value: number) => {
    const [least, most] = boxLimits[name];
    return value >= least && value <= most ? value : NaN;
  };
  const tags = sources.flatMap(activeTags);
  return {
    sources,
    target: {
      ...target,
      ...entryOf('age', possible('age', Math.round(sumOf('age') / sources.length)), now),
      number: possible('number', sumOf('number')),
      buckets: possible('buckets', sumOf('buckets')),
      life_ids: tags.filter(
        (tag, at) => tags.findIndex((one) => one.life_id === tag.life_id) === at,
      ),
    },
  };
}
