import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { connect, credentials, logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

const farms: Farm[] = [];
afterEach(() => farms.splice(0).forEach((farm) => farm.stop()));

function begin(): Farm {
  const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
  farms.push(farm);
  return farm;
}

const idsIn = (reply: Message | undefined) =>
  (reply?.['data'] as Message[]).map(({ taxi_id }) => taxi_id);

test('a paired taxi works at once, and is in reach again when it was removed', async () => {
  const app = await logIn(begin());
  const [taxi, ...others] = idsIn(await app.ask({ cmd: 'GET_unused_taxis' }));
  expect(await app.ask({ cmd: 'SET_used_taxi', data: taxi })).toMatchObject({ answer: 'SUCCESS' });
  expect(await app.ask({ cmd: 'SET_used_taxi', data: taxi })).toMatchObject({ answer: 'ERROR' });
  expect(idsIn(await app.ask({ cmd: 'GET_unused_taxis' }))).toEqual(others);
  const pvn4_taxi_id = String(taxi);
  expect(app.said.findLast(({ cmd }) => cmd === 'EVENT_pvn4_box')).toMatchObject({
    data: { taxi_id: pvn4_taxi_id },
  });
  const curve = { curve_number: 3, point_count: 1, points: [{ x: 0, y: 4000 }] };
  await app.ask({ cmd: 'SET_pvn4_curves', pvn4_taxi_id, data: curve });
  const curves = await app.ask({ cmd: 'GET_pvn4_curves', pvn4_taxi_id });
  expect((curves?.['data'] as Message[])[2]).toMatchObject(curve);

  await app.ask({ cmd: 'REMOVE_DEVICE', pvn4_taxi_id, data: { type: 'PVN4', pvn4_taxi_id } });
  expect(idsIn(await app.ask({ cmd: 'GET_unused_taxis' }))).toEqual([taxi, ...others]);
});

test('a hub is paired by its number, as text', async () => {
  const farm = begin();
  const app = await logIn(farm, 'cloud');
  const [velmora = '', second] = Object.keys(farm.home.devices);
  const [hub] = idsIn(await app.ask({ cmd: 'GET_unused_lumoras', velmora }));
  const pair = { cmd: 'SET_used_taxi', data: String(hub) };
  expect(await app.ask({ ...pair, velmora: second })).toMatchObject({ answer: 'ERROR' });
  expect(await app.ask({ ...pair, velmora })).toMatchObject({ answer: 'SUCCESS' });
  const { devices } = recordOf((await app.ask({ cmd: 'GET_DEVICES' }))?.['data']);
  expect(recordOf(recordOf(devices)[velmora])['devices']).toMatchObject({
    [String(hub)]: { type: 'LM', device_name: '' },
  });
});

test('a taxi gets its serial number after a while, once, from those who are trained', async () => {
  const farm = begin();
  const order = { cmd: 'SET_pvn4_sernr', data: { sernr: '4711' } };
  expect(await (await logIn(farm)).ask(order)).toMatchObject({ answer: 'ERROR' });
  const app = connect(farm);
  await app?.ask({ ...credentials, user_name: 'service', password: 'service' });
  expect(await app?.ask(order)).toBeUndefined();
  expect(await app?.ask(order)).toMatchObject({ answer: 'SERIAL_NUMBER_EXISTS' });
  farm.advance(8);
  await quiet();
  expect(app?.said.findLast(({ cmd }) => cmd === 'SET_pvn4_sernr')).toMatchObject({
    answer: 'SUCCESS',
  });
  expect(idsIn(await app?.ask({ cmd: 'GET_unused_taxis' }))).toContain(4711);
});
