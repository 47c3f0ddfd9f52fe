/** One calf while it is changed: what can be entered of it, and what each entry means for the others. */
import { noonOf, unixNow } from '../../../controls/pickers/calendar';
import type { Calf } from '../../../core/store/records';
import type { FeederAddress } from '../../../core/transport/protocol';
import { intOf } from '../../../core/values';

export interface EditCalf extends FeederAddress {
  CALF_iso: string;
  /** Not-a-number while its field is empty. */
  CALF_number?: number;
  /** Unix seconds. Only shown: the feeder is told the age. */
  CALF_birth?: number;
  /**
   * The age is the time between two days, each as its noon: the one from which it counts, and the one
   * that the feeder has. So a calf that grows older over an open form changes no entry.
   */
  born?: number;
  today: number;
  /** Counted from 0. */
  CALF_grp?: number;
  CALF_lom?: string;
  has_right: boolean;
  /** The calf is to get its right to drink with the next save. */
  activate_has_right?: boolean;
}

/** The oldest calf that a feeder knows. */
export const oldestAge = 254;

const daySeconds = 86_400;

export function editCalfOf(calf: Calf): EditCalf {
  const { CALF_iso = '', api, feeder, velmora, CALF_birth, CALF_lom } = calf;
  const [age, birth] = [intOf(calf.CALF_age), intOf(CALF_birth)];
  const now = noonOf(unixNow());
  // Some feeders tell the age alone.
  const counted = age === undefined ? undefined : noonOf(now, -age);
  const born = birth === undefined ? counted : noonOf(birth);
  return {
    CALF_iso,
    api,
    feeder,
    velmora,
    CALF_lom,
    CALF_birth: born,
    CALF_number: intOf(calf.CALF_number),
    born: age === undefined ? undefined : born,
    today: born === undefined || age === undefined ? now : noonOf(born, age),
    CALF_grp: intOf(calf.CALF_grp),
    has_right: intOf(calf.CALF_STATUS_HAS_RIGHT) === 1,
  };
}

type Day = Pick<EditCalf, 'today'>;

/** Not-a-number while its field is empty, and when the feeder does not know it. */
export const ageOf = ({ born = NaN, today }: Day & Partial<EditCalf>) =>
  Math.round((today - born) / daySeconds);

export const withAge = ({ today }: Day, age: number): Partial<EditCalf> => {
  if (Number.isNaN(age)) return { born: NaN };
  const born = noonOf(today, -age);
  return { born, CALF_birth: born };
};

/** The age that a feeder is told for a birth: no calf is younger than one day there. */
const ageByBirth = (birth: number) =>
  Math.max(1, Math.round((noonOf(unixNow()) - noonOf(birth)) / daySeconds));

/** Feeders that count the day of birth have another day today than the calendar. */
export const withBirth = ({ today }: Day, birth: number): Partial<EditCalf> => ({
  born: noonOf(today, -ageByBirth(birth)),
  CALF_birth: noonOf(birth),
});

/** An emptied field leaves no number, and no feeder takes the number 0. */
export const editCalfIsValid = (calf: EditCalf, leastAge = 0) =>
  Boolean(calf.CALF_number) && ageOf(calf) >= leastAge;
