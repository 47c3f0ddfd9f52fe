import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { connect, credentials, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
afterEach(() => farm.stop());

test('a farm is registered once its code was entered on a machine, and its owner can log in', async () => {
  const first = connect(farm, 'cloud');
  const ids = recordOf((await first?.ask({ cmd: 'GET_REGISTRATION_ID' }))?.['data']);
  const owner = { farm: 'Auhof', username: 'farmer', password: 'secret', language: 'de' };
  const register = { cmd: 'REGISTER_FARM', data: { ...owner, ...ids } };
  expect(await first?.ask(register)).toMatchObject({ message: 'ERROR' });

  // The connection is lost while somebody walks to the machine.
  farm.hangUp('cloud');
  const app = connect(farm, 'cloud');
  expect(await app?.ask({ cmd: 'REGISTRATION_RECONNECT', data: ids })).toMatchObject({
    message: 'SUCCESS',
  });
  farm.advance(10);
  await quiet();
  expect(app?.said.at(-1)).toMatchObject({
    cmd: 'SET_REGISTRATION_TOKEN',
    message: 'SUCCESS',
    data: { initial_device: expect.any(String) as string },
  });

  expect(await app?.ask({ cmd: 'CHECK_FARM', data: 'sonnenhof' })).toMatchObject({
    message: 'FARM_EXISTS',
  });
  expect(await app?.ask({ cmd: 'CHECK_FARM', data: 'Auhof' })).toMatchObject({
    message: 'FARM_FREE',
  });
  expect(await app?.ask(register)).toMatchObject({ message: 'SUCCESS' });
  expect(await app?.ask(register)).toMatchObject({ message: 'ERROR' });

  const login = { ...credentials, farm_name: 'Auhof' };
  expect(await app?.ask(login)).toMatchObject({ message: 'DENIED' });
  expect(await app?.ask({ ...login, password: 'secret' })).toMatchObject({
    message: 'SUCCESS',
    data: { farm_name: 'Auhof', settings: { language: 'de' } },
  });
  expect(await app?.ask({ ...credentials, password: 'secret' })).toMatchObject({
    message: 'DENIED',
  });
});

test('a code is forgotten after an hour', async () => {
  const app = connect(farm, 'cloud');
  const { data } = (await app?.ask({ cmd: 'GET_REGISTRATION_ID' })) ?? {};
  farm.advance(3600);
  expect(await app?.ask({ cmd: 'REGISTRATION_RECONNECT', data })).toMatchObject({
    message: 'ERROR',
  });
});
