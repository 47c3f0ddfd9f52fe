/** What an account may hold, and whether its entries can be sent. */
import { check, type InputRules, type InputType } from '../../controls/input/input-rules';

/** As it is typed: password and mail address come twice. A farm's first user names the farm, too. */
export interface AccountEntry {
  farm: string;
  username: string;
  password: string;
  password_validate: string;
  mail: string;
  mail_validate: string;
}

export type AccountField = keyof AccountEntry;

export const emptyEntry: Readonly<AccountEntry> = {
  farm: '',
  username: '',
  password: '',
  password_validate: '',
  mail: '',
  mail_validate: '',
};

/** Of whoever works on a farm that exists. */
export const userFields: readonly AccountField[] = [
  'username',
  'password',
  'password_validate',
  'mail',
  'mail_validate',
];

const text = (type: InputType, min?: number, max?: number): InputRules => ({ type, min, max });

/** The bounds are the fewest and the most characters. */
export const accountRules: Readonly<Record<AccountField, InputRules>> = {
  farm: text('text', 3, 60),
  username: text('text', 3, 60),
  password: text('password', 5, 60),
  password_validate: text('password'),
  mail: text('mail', 4, 90),
  mail_validate: text('text'),
};

/** What is typed twice, and what is said when it differs. */
export const repetitions = {
  password_validate: { of: 'password', text: '2times_the_same' },
  mail_validate: { of: 'mail', text: '2times_the_same_mail' },
} as const;

export const isRepetition = (name: AccountField): name is keyof typeof repetitions =>
  name in repetitions;

/** An account that exists keeps its password as long as no new one is typed. */
export function isRight(
  entry: Readonly<AccountEntry>,
  name: AccountField,
  keepsPassword = false,
): boolean {
  const hasNoPassword = !entry.password && !entry.password_validate;
  if (keepsPassword && hasNoPassword && accountRules[name].type === 'password') return true;
  if (isRepetition(name)) return entry[name] !== '' && entry[name] === entry[repetitions[name].of];
  const { error_length, error_validation } = check(entry[name], accountRules[name]);
  return !error_length && !error_validation;
}
