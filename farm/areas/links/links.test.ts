import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { connect, credentials, logIn } from '../../test-app.ts';
import type { TestApp } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
afterEach(() => farm.stop());

const linksFor = async (app: TestApp) =>
  recordOf((await app.ask({ cmd: 'GET_VELMORA_LINKS' }))?.['data']);

test('a program comes every quarter of an hour until its token is replaced', async () => {
  const app = await logIn(farm);
  const before = recordOf((await linksFor(app))['_VelmoraLink']);
  farm.advance(900);
  const last_data_timestamp = Number(before['last_data_timestamp']) + 900;
  const later = recordOf((await linksFor(app))['_VelmoraLink']);
  expect(later).toEqual({ ...before, last_data_timestamp });

  const generate = { cmd: 'GENERATE_VELMORA_LINK_CONNECTION_TOKEN' };
  expect(await app.ask({ ...generate, data: { product: '_VIDORarar' } })).toMatchObject({
    message: 'ERROR',
  });
  const made = await app.ask({ ...generate, data: { product: '_VelmoraLink' } });
  const { token } = recordOf(made?.['data']);
  expect(token).not.toBe(before['token']);
  farm.advance(3600);
  expect((await linksFor(app))['_VelmoraLink']).toEqual({ token, last_data_timestamp });
});

test('the settings are kept whole, and only fields that the server knows', async () => {
  const app = await logIn(farm);
  const helper = connect(farm);
  await helper?.ask({ ...credentials, user_name: 'helper', password: 'helper' });
  const settings = recordOf((await linksFor(app))['velmora_link_settings']);
  const { decimal_separator, ...shown } = settings;
  const save = (one: TestApp | undefined, data: object) =>
    one?.ask({ cmd: 'SET_VELMORA_LINK_SETTINGS', data });
  const wanted = { ...shown, decimal_separator, weight: 2 };
  expect(await save(app, shown)).toMatchObject({ message: 'ERROR' });
  expect(await save(app, { ...wanted, hide_lom: true })).toMatchObject({ message: 'ERROR' });
  expect(await save(helper, wanted)).toMatchObject({ message: 'ERROR' });
  expect(await save(app, wanted)).toMatchObject({ message: 'SUCCESS' });
  expect((await linksFor(app))['velmora_link_settings']).toEqual(wanted);
});
