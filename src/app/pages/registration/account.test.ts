import { expect, test } from 'vitest';
import { accountOf } from './account';

const entry = {
  farm: 'Talhof',
  username: 'anna',
  password: 'secret',
  password_validate: 'secret',
  mail: 'a@b.de',
  mail_validate: 'a@b.de',
};

test.each([
  [{}, true],
  [{ username: 'an' }, false],
  [{ password: 'four', password_validate: 'four' }, false],
  [{ password_validate: 'secrets' }, false],
  [{ mail_validate: 'a@b.com' }, false],
])('an account with %j can be sent: %s', (change, expected) => {
  expect(accountOf({ ...entry, ...change }) !== undefined).toBe(expected);
});
