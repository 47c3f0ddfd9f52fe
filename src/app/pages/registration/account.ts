/** What the account of a new farm may be called, and whether an entry is ready to be sent. */
import type { FarmAccount } from '../../areas/registration/registration-commands';

/** As it is typed: password and mail address come twice. */
export interface AccountEntry extends FarmAccount {
  password_validate: string;
  mail_validate: string;
}

export const emptyEntry: Readonly<AccountEntry> = {
  farm: '',
  username: '',
  password: '',
  password_validate: '',
  mail: '',
  mail_validate: '',
};

/** Fewest and most characters. */
export const lengths = {
  farm: [3, 60],
  username: [3, 60],
  password: [5, 60],
  mail: [4, 90],
} as const;

/** Nothing while a text became too short without its last blanks, or a repetition differs. */
export function accountOf(entry: AccountEntry): FarmAccount | undefined {
  const { farm, username, password, password_validate, mail, mail_validate } = entry;
  const account = { farm, username, password, mail };
  const fits = Object.entries(lengths).every(
    ([name, [fewest]]) => account[name as keyof FarmAccount].length >= fewest,
  );
  return fits && password === password_validate && mail === mail_validate ? account : undefined;
}
