/** What can be entered of a box, and what each entry means for the others. */
import { boxKey, type Box, type BoxLifeId } from '../../../areas/boxes/box-records';
import { noonOf } from '../../../controls/pickers/calendar';

/** Whole numbers; the age in days. */
export const boxLimits = {
  number: [1, 99],
  buckets: [1, 99],
  curve: [1, 6],
  age: [1, 255],
} as const;
export type BoxNumber = keyof typeof boxLimits;
export const boxNumbers = Object.keys(boxLimits) as BoxNumber[];

/** What is typed into a field. With an age goes the birth that it means by the farm's clock. */
export function entryOf(field: BoxNumber, value: number, now: number): Partial<Box> {
  const birth = Number.isNaN(value) ? undefined : noonOf(now, -value);
  return field === 'age' ? { age: value, birth } : { [field]: value };
}

/** Not-a-number stands for an empty field. What a server has told goes back to it, whatever it is. */
export const wrongEntry = (entries: Partial<Box>): BoxNumber | undefined =>
  boxNumbers.find((name) => {
    const [least, most] = boxLimits[name];
    const value = entries[name] ?? NaN;
    return name in entries && !(value >= least && value <= most);
  });

export const activeTags = ({ life_ids = [] }: Pick<Box, 'life_ids'>): BoxLifeId[] =>
  life_ids.filter(({ active }) => active);

/** One calf bears no more than one. */
export const hasTooManyTags = (box: Box) => activeTags(box).length > (box.number ?? 0);

export interface TakenTag {
  life_id: string;
  /** Another one. */
  box: Box;
}

/** An ear tag that was added to the box here, while somebody else gave it to another one. */
export function takenTag(box: Box, boxes: readonly Box[]): TakenTag | undefined {
  const isSame = (other: Box) => boxKey(other) === boxKey(box);
  const before = new Set(activeTags(boxes.find(isSame) ?? {}).map(({ life_id }) => life_id));
  for (const { life_id } of activeTags(box)) {
    const holds = (other: Box) => activeTags(other).some((tag) => tag.life_id === life_id);
    const holder = before.has(life_id)
      ? undefined
      : boxes.find((one) => !isSame(one) && holds(one));
    if (holder) return { life_id, box: holder };
  }
  return undefined;
}

/** A tag that was taken off stays known to the server, and may come back. */
export function withTag({ life_ids = [] }: Box, life_id: string, active: boolean): Partial<Box> {
  const isKnown = life_ids.some((tag) => tag.life_id === life_id);
  const changed = life_ids.map((tag) => (tag.life_id === life_id ? { ...tag, active } : tag));
  return { life_ids: isKnown ? changed : [...life_ids, { life_id, active }] };
}
