import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import type { TestApp } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';

const farms: Farm[] = [];
afterEach(() => farms.splice(0).forEach((farm) => farm.stop()));

async function visit() {
  const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 10) });
  farms.push(farm);
  return { farm, app: await logIn(farm, 'cloud') };
}

/** MACs of all machines, by type, as the last device list names them. */
async function machines(app: TestApp): Promise<Record<string, string[]>> {
  await quiet();
  const list = app.said.findLast(({ cmd }) => cmd === 'GET_DEVICES')?.['data'];
  const servers = Object.values(recordOf(recordOf(list)['devices'])).map(recordOf);
  const all = servers.flatMap((server) => [
    server,
    ...Object.values(recordOf(server['devices'])).map(recordOf),
  ]);
  const found: Record<string, string[]> = {};
  for (const { type, device_mac, feeder } of all) {
    (found[String(type)] ??= []).push(String(device_mac));
    (found['feeder'] ??= []).push(...Object.keys(recordOf(feeder)));
  }
  return found;
}

test('a machine that is removed leaves alone, a feeder with its calves', async () => {
  const { farm, app } = await visit();
  await app.ask({ cmd: 'GET_DEVICES' });
  const before = await machines(app);
  const [feeder] = farm.home.feeders;
  const velmora = feeder?.controller.velmora;
  const remove = (data: object) =>
    app.ask({ cmd: 'REMOVE_DEVICE', velmora, feeder: feeder?.mac, data });
  farm.disturbance.off = [feeder?.mac ?? ''];

  const [pj] = before['PJ'] ?? [];
  expect(await remove({ type: 'PJ', velmora, pj })).toMatchObject({ message: 'SUCCESS' });
  expect(await remove({ type: 'PJ', velmora, pj })).toMatchObject({ message: 'ERROR' });
  await remove({ type: 'API', velmora, feeder_mac: feeder?.mac });
  expect(await machines(app)).toEqual({
    ...before,
    PJ: before['PJ']?.slice(1),
    feeder: before['feeder']?.filter((mac) => mac !== feeder?.mac),
  });
  expect([...farm.home.calves.values()].filter((calf) => calf.feeder === feeder)).toEqual([]);
});

test('a machine joins once its code was entered and an app has passed it on, however many do', async () => {
  const { farm, app } = await visit();
  const other = await logIn(farm, 'cloud');
  const types: unknown[] = [];
  for (const token of ['N77', 'N78']) {
    await app.ask({ cmd: 'GET_REGISTRATION_ID' });
    expect(await app.ask({ cmd: 'ADD_DEVICE', token })).toBeUndefined();
    farm.advance(10);
    await quiet();
    const push = other.said.findLast(({ cmd }) => cmd === 'SET_REGISTRATION_TOKEN');
    const { initial_device: device_mac, type, registration_id } = recordOf(push?.['data']);
    const add = (data: object) =>
      app.ask({ cmd: 'ADD_DEVICE_TO_FARM', data: { device_mac, type, registration_id, ...data } });
    expect(await add({ registration_id: 'ABCDEF' })).toMatchObject({ message: 'ERROR' });
    expect(await add({})).toMatchObject({ message: 'SUCCESS' });
    expect(await add({})).toMatchObject({ message: 'SUCCESS' });
    expect((await machines(app))[String(type)]?.filter((mac) => mac === device_mac)).toEqual([
      device_mac,
    ]);
    farm.advance(1);
    await quiet();
    expect(app.said.at(-1)).toMatchObject({ cmd: 'ADD_DEVICE', token, message: 'SUCCESS' });
    types.push(type);
  }
  expect(types).toEqual(['PJ', 'API']);
  const feeder = farm.home.feeders.at(-1);
  const calves = await app.ask({ cmd: 'GET_ALL_CALVES', ...feeder?.address });
  expect(calves).toMatchObject({ data: {} });
});

test('a server that is removed is gone for the cloud only', async () => {
  const { farm, app } = await visit();
  const near = await logIn(farm);
  const [velmora = '', second = ''] = Object.keys(farm.home.devices);
  const serversFor = async (one: TestApp) => {
    const list = await one.ask({ cmd: 'GET_DEVICES' });
    return Object.keys(recordOf(recordOf(list?.['data'])['devices']));
  };
  await app.ask({ cmd: 'REMOVE_DEVICE', velmora, data: { type: 'VL', velmora } });
  expect([await serversFor(app), await serversFor(near)]).toEqual([[second], [velmora, second]]);
  const feeder = farm.home.feeders[0]?.address;
  expect(await app.ask({ cmd: 'GET_LIST', ...feeder })).toBeUndefined();
  expect(await near.ask({ cmd: 'GET_LIST', ...feeder })).toBeDefined();
});
