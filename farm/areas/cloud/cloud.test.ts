import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { connect, credentials, logIn, quiet } from '../../test-app.ts';
import type { TestApp } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
afterEach(() => farm.stop());

const linkIn = ({ said }: TestApp) =>
  recordOf(said.findLast(({ cmd }) => cmd === 'VELNET_STATE')?.['data']);

test('the farm server leaves its farm in the cloud, and comes back with a code from there', async () => {
  const [near, far] = [await logIn(farm), await logIn(farm, 'cloud')];
  const serversFor = async (app: TestApp) => {
    const list = await app.ask({ cmd: 'GET_DEVICES' });
    return Object.keys(recordOf(recordOf(list?.['data'])['devices']));
  };
  const enter = (registration_token?: unknown) =>
    near.ask({ cmd: 'SET_REGISTRATION_TOKEN', data: { registration_token } });
  const { device_mac: velmora, farm_name } = linkIn(near);
  expect(farm_name).toBe('Sonnenhof');
  const leave = { cmd: 'UNREGISTER_DEVICE', velmora };
  expect(await near.ask(leave)).toMatchObject({ message: 'SUCCESS' });
  expect(await near.ask(leave)).toMatchObject({ message: 'ERROR' });
  expect(linkIn(near)).toEqual({ state: true, farm_name: '', device_mac: velmora });
  expect(await serversFor(near)).toContain(velmora);
  expect(await serversFor(far)).not.toContain(velmora);

  const code = recordOf((await far.ask({ cmd: 'GET_REGISTRATION_ID' }))?.['data']);
  expect(code).toEqual({ registration_id: expect.any(String) as string });
  // Nobody else takes the code meanwhile.
  farm.advance(60);
  expect(await enter()).toMatchObject({ message: 'ERROR' });
  expect(await enter('ABCDEF')).toMatchObject({ message: 'ERROR' });
  expect(await enter(code['registration_id'])).toMatchObject({ message: 'SUCCESS' });
  await quiet();
  const push = far.said.findLast(({ cmd }) => cmd === 'SET_REGISTRATION_TOKEN')?.['data'];
  expect(push).toEqual({ ...code, initial_device: velmora, type: 'VL' });
  expect(linkIn(near)).toMatchObject({ farm_name: '' });
  await far.ask({ cmd: 'ADD_DEVICE_TO_FARM', data: { ...code, device_mac: velmora, type: 'VL' } });
  await quiet();
  expect(linkIn(near)).toMatchObject({ farm_name });
  expect(await serversFor(far)).toContain(velmora);
});

test('a new description is told to all, and only those who may manage the page give one', async () => {
  const [near, far] = [await logIn(farm), await logIn(farm, 'cloud')];
  const data = { velmora_description: 'Behind the tank' };
  const helper = connect(farm);
  await helper?.ask({ ...credentials, user_name: 'helper', password: 'helper' });
  for (const [app, text, message] of [
    [helper, 'Mine', 'ERROR'],
    [near, 'x'.repeat(256), 'ERROR'],
    [near, data.velmora_description, 'SUCCESS'],
  ] as const) {
    const command = { cmd: 'SET_VELMORA_DESCRIPTION', data: { velmora_description: text } };
    expect(await app?.ask(command)).toMatchObject({ message });
  }
  await quiet();
  expect(far.said.at(-1)).toMatchObject({ cmd: 'EVENT_VELMORA_DESCRIPTION', data });
});
