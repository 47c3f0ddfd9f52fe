import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import type { Side } from '../../farm.ts';
import { connect, credentials, quiet } from '../../test-app.ts';
import type { TestApp } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

let farm: Farm;
afterEach(() => farm.stop());

async function open(user_name: string, side?: Side, password = user_name): Promise<TestApp> {
  const app = connect(farm, side);
  const reply = await app?.ask({ ...credentials, user_name, password });
  if (reply?.['message'] !== 'SUCCESS' || !app) throw new Error('Refused');
  app.said = [];
  return app;
}

const begin = () => (farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) }));

/** An account as the last list names it that the app has heard. */
function accountIn({ said }: TestApp, name: string): Message {
  const list = said.findLast(({ cmd }) => cmd === 'GET_ALL_FARM_USERS');
  const users = recordOf(list?.['data'])['farm_users'] as Message[];
  return recordOf(users.find(({ user_name }) => user_name === name));
}

const milker = { user_name: 'milker', password: 'secret', mail: 'milker@farm.example' };

test('a new account stands on every open list, and its password can be changed or kept', async () => {
  begin();
  const [owner, other] = [await open('farmer'), await open('developer', 'cloud')];
  expect(await owner.ask({ cmd: 'ADD_USER', data: milker })).toMatchObject({ message: 'SUCCESS' });
  expect(await owner.ask({ cmd: 'ADD_USER', data: milker })).toMatchObject({
    message: 'USER_EXISTS',
  });
  const { user_id, is_admin, is_service } = accountIn(other, 'milker');
  expect([is_admin, is_service]).toEqual([false, false]);

  const change = (data: Message) =>
    owner.ask({ cmd: 'UPDATE_USER', data: { ...milker, user_id, ...data } });
  await change({ user_name: 'feeder', password: '********', password_changed: false });
  expect(accountIn(other, 'feeder')).toMatchObject({ user_id });
  await open('feeder', 'cloud', 'secret');
  await change({ user_name: 'feeder', password: 'hidden', password_changed: true });
  await expect(open('feeder', 'cloud', 'secret')).rejects.toThrow('Refused');
  await open('feeder', 'cloud', 'hidden');
});

test('changed rights reach the open app of that user and hold at once, fixed ones stay', async () => {
  begin();
  const [owner, app, other] = [await open('farmer'), await open('helper'), await open('herdsman')];
  expect(await app.ask({ cmd: 'ADD_USER', data: milker })).toMatchObject({ message: 'ERROR' });
  await owner.ask({ cmd: 'GET_ALL_FARM_USERS' });
  const { user_id, user_access } = accountIn(owner, 'helper');
  const settings = {
    ...recordOf(recordOf(user_access)['settings']),
    settings_user_management: { access: 'granted', manage: 'granted' },
  };
  const wanted = { ...recordOf(user_access), settings, start_page: { access: 'none' }, barn: {} };
  const data = { user_id, user_access: wanted };
  expect(await owner.ask({ cmd: 'UPDATE_USER_ACCESS', data })).toMatchObject({
    message: 'SUCCESS',
  });
  await quiet();
  expect(app.said.find(({ cmd }) => cmd === 'GET_USER_ACCESS')?.['data']).toEqual({
    ...recordOf(user_access),
    settings,
  });
  expect(other.said.map(({ cmd }) => cmd)).not.toContain('GET_USER_ACCESS');
  expect(await app.ask({ cmd: 'ADD_USER', data: milker })).toMatchObject({ message: 'SUCCESS' });
});

test.each([
  ['helper', 'UPDATE_USER', 'farmer', 'ERROR'],
  ['helper', 'UPDATE_USER', 'helper', 'SUCCESS'],
  ['helper', 'DELETE_USER', 'herdsman', 'ERROR'],
  ['helper', 'DELETE_USER', 'helper', 'SUCCESS'],
  ['helper', 'UPDATE_USER_ACCESS', 'helper', 'ERROR'],
  ['farmer', 'UPDATE_USER', 'service', 'ERROR'],
  ['farmer', 'DELETE_USER', 'farmer', 'ERROR'],
  ['farmer', 'DELETE_USER', 'service', 'SUCCESS'],
  ['farmer', 'UPDATE_USER_ACCESS', 'service', 'ERROR'],
  ['farmer', 'UPDATE_USER_ACCESS', 'developer', 'ERROR'],
])('%s sends %s for %s: %s', async (user, cmd, whose, message) => {
  begin();
  const [app, owner] = [await open(user), await open('farmer')];
  await owner.ask({ cmd: 'GET_ALL_FARM_USERS' });
  const account = accountIn(owner, whose);
  expect(await app.ask({ cmd, data: { ...account, password_changed: false } })).toMatchObject({
    message,
  });
});

test('an account that is deleted is out at once, and no other one gets its id', async () => {
  begin();
  const owner = await open('farmer');
  await owner.ask({ cmd: 'ADD_USER', data: milker });
  const [app, window] = [
    await open('milker', 'local', 'secret'),
    await open('milker', 'cloud', 'secret'),
  ];
  const { user_id } = accountIn(owner, 'milker');
  expect(await app.ask({ cmd: 'DELETE_USER', data: { user_id } })).toMatchObject({
    message: 'SUCCESS',
  });
  expect([app.closed, window.closed]).toEqual([false, true]);
  expect(await app.ask({ cmd: 'GET_DEVICES' })).toBeUndefined();
  await owner.ask({ cmd: 'ADD_USER', data: milker });
  expect(accountIn(owner, 'milker')['user_id']).not.toBe(user_id);
});

test('a farm that is deleted is gone from the cloud, and its server goes on', async () => {
  begin();
  const [near, app, other] = [
    await open('farmer'),
    await open('farmer', 'cloud'),
    await open('helper', 'cloud'),
  ];
  for (const one of [near, other]) {
    expect(await one.ask({ cmd: 'DELETE_FARM' })).toMatchObject({ message: 'ERROR' });
  }
  expect(await app.ask({ cmd: 'DELETE_FARM' })).toMatchObject({ message: 'SUCCESS' });
  expect([near.closed, other.closed]).toEqual([false, true]);
  expect(near.said.at(-1)).toMatchObject({ cmd: 'VELNET_STATE', data: { farm_name: '' } });
  await expect(open('farmer', 'cloud')).rejects.toThrow('Refused');
  await open('farmer');
});
