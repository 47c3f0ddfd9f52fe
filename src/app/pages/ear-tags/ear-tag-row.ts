/** An ear tag as the table lists it, with the calves and boxes that bear it. */
import type { AssignableLifeId } from '../../core/format/assignable-life-ids';

export interface EarTagRow extends Pick<AssignableLifeId, 'LifeId'> {
  display_life_id: string;
  /** Both forms can be searched. */
  filter_life_id: string;
  calves: NonNullable<AssignableLifeId['calves']>;
  boxes: NonNullable<AssignableLifeId['boxes']>;
  /** One number, or several as a text; absent when nobody bears the tag. */
  calf_number?: number | string;
  box_number?: number | string;
}

const join = (numbers: readonly number[]) => (numbers.length > 1 ? numbers.join(', ') : numbers[0]);

export const earTagRow = (
  { LifeId, calves = [], boxes = [] }: AssignableLifeId,
  display_life_id: string,
): EarTagRow => ({
  LifeId,
  display_life_id,
  filter_life_id: `${LifeId} ${display_life_id}`,
  calves,
  boxes,
  calf_number: join(calves.map(({ CALF_number }) => CALF_number)),
  box_number: join(boxes.map(({ box_number }) => box_number)),
});
