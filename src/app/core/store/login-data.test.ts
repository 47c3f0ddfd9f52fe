import { expect, test } from 'vitest';
import { readLogin } from './login-data';

test('a login record of any server has names that are texts, whole units and whole farms', () => {
  const login = readLogin({
    session_token: 's',
    user_id: '7',
    user_name: 1234,
    farm_id: {},
    farm_name: null,
    units: { 1: { einheiten_label: 'kg', calc: '1', nachkomma: '500' }, 2: null, 3: {} },
    farm_ids: { 5: { farm_name: 'Hill', last_usage: 'never' }, 6: false },
  });
  expect(login).toMatchObject({
    session_token: 's',
    user_id: 7,
    user_name: '1234',
    farm_name: '',
    units: { 1: { id: 1, einheiten_label: 'kg', calc: 1, nachkomma: 100 }, 3: { nachkomma: 0 } },
    farm_ids: { 5: { farm_id: '5', farm_name: 'Hill', last_usage: 0 } },
  });
  expect(Object.keys({ ...login.units, ...login.farm_ids })).toEqual(['1', '3', '5']);
  // Two windows compare what the browser keeps with what they hold.
  expect(login.farm_id).toBeUndefined();
  expect(readLogin(JSON.parse(JSON.stringify(login)))).toEqual(login);
});
