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
  const remove = (data: object) => app.ask({ cmd: 'REMOVE_DEVICE', velmora, data });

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

test('a machine is added once somebody has entered its code, however long that takes', async () => {
  const { farm, app } = await visit();
  await app.ask({ cmd: 'GET_REGISTRATION_ID' });
  expect(await app.ask({ cmd: 'ADD_DEVICE', token: 'N77' })).toBeUndefined();
  farm.advance(10);
  await quiet();
  const [push, reply] = app.said.slice(-2);
  expect(reply).toMatchObject({ cmd: 'ADD_DEVICE', token: 'N77', message: 'SUCCESS' });
  const { initial_device: device_mac, type, registration_id } = recordOf(push?.['data']);
  await app.ask({ cmd: 'ADD_DEVICE_TO_FARM', data: { device_mac, type, registration_id } });
  expect((await machines(app))['PJ']).toContain(device_mac);
});
