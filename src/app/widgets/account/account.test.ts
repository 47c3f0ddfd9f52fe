import { expect, test } from 'vitest';
import { isRight, type AccountField } from './account';

const entry = {
  farm: 'Talhof',
  username: 'anna',
  password: 'secret',
  password_validate: 'secret',
  mail: 'a@b.de',
  mail_validate: 'a@b.de',
};

test.each<[Partial<typeof entry>, AccountField[]]>([
  [{}, []],
  [{ username: 'an' }, ['username']],
  [{ password: 'four', password_validate: 'four' }, ['password']],
  [{ password_validate: '' }, ['password_validate']],
  [{ mail: 'a@', mail_validate: 'a@' }, ['mail']],
  [{ mail_validate: 'a@b.com' }, ['mail_validate']],
])('an account with %j is wrong in %j', (change, wrong) => {
  const changed = { ...entry, ...change };
  const names = Object.keys(entry) as AccountField[];
  expect(names.filter((name) => !isRight(changed, name))).toEqual(wrong);
});

const noPassword = { password: '', password_validate: '' };

test.each<[Partial<typeof entry>, boolean]>([
  [noPassword, true],
  [{ ...noPassword, password: 'secret' }, false],
  [{ ...noPassword, password_validate: 'secret' }, false],
])('one that keeps its password is right with %j: %s', (change, expected) => {
  const changed = { ...entry, ...change };
  const areRight = (['password', 'password_validate'] as const).every((name) =>
    isRight(changed, name, true),
  );
  expect(areRight).toBe(expected);
});
