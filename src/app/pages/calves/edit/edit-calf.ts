/** One calf while it is changed: a copy of what can be entered, and what each entry means for the others. */
import { noonOf, unixNow } from '../../../controls/pickers/calendar';
import type { Calf } from '../../../core/store/records';
import type { FeederAddress } from '../../../core/transport/protocol';
import { intOf } from '../../../core/values';
import type { CalfRow } from '../rows/calf-row';

export interface EditCalf extends FeederAddress {
  CALF_iso: string;
  /** Not-a-number while its field is empty; so is the age. */
  CALF_number?: number;
  CALF_age?: number;
  /** Unix seconds. Only shown: the feeder is told the age. */
  CALF_birth?: number;
  /** Counted from 0. */
  CALF_grp?: number;
  CALF_lom?: string;
  has_right: boolean;
  /** The calf is to get its right to drink with the next save. */
  activate_has_right?: boolean;
}

/** The oldest calf that a feeder knows. */
export const oldestAge = 254;

type Entries = Partial<ReturnType<typeof entriesOf>>;
export const entriesOf = ({ CALF_number, CALF_age, CALF_birth, CALF_grp, CALF_lom }: Calf) => ({
  CALF_number,
  CALF_age: intOf(CALF_age),
  CALF_birth: intOf(CALF_birth),
  CALF_grp: intOf(CALF_grp),
  CALF_lom,
});

export function editCopyOf(row: CalfRow): EditCalf {
  const { CALF_iso, api, feeder, velmora, has_right } = row;
  return { CALF_iso, api, feeder, velmora, has_right, ...entriesOf(row) };
}

/**
 * A save sends all values of a calf. Those that its user has not touched since the `original` are
 * sent as they are by now: somebody else may have changed them, and at midnight the age does.
 */
export function withNews<Edited extends Entries>(
  edited: Edited,
  original: Entries,
  record: Calf = original,
): Edited {
  const present = entriesOf(record);
  const fields = Object.keys(present) as (keyof typeof present)[];
  const untouched = fields.filter((field) => edited[field] === original[field]);
  return {
    ...edited,
    ...Object.fromEntries(untouched.map((field) => [field, present[field]])),
  };
}

/** A calf that was born today is one day old here. */
export const withBirth = (calf: EditCalf, CALF_birth: number, daysSince: number): EditCalf => ({
  ...calf,
  CALF_birth,
  CALF_age: daysSince + 1,
});

export const withAge = (calf: EditCalf, CALF_age: number): EditCalf => ({
  ...calf,
  CALF_age,
  CALF_birth: Number.isNaN(CALF_age) ? calf.CALF_birth : dayOfBirth(CALF_age),
});

export const dayOfBirth = (age: number) => noonOf(unixNow(), -age);

/** An emptied field leaves no number, and no feeder takes the number 0. */
export const editCalfIsValid = ({ CALF_number, CALF_age = NaN }: EditCalf, leastAge = 0) =>
  Boolean(CALF_number) && CALF_age >= leastAge;
