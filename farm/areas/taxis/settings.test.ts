import { afterEach, expect, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { taxisOf } from './taxis.ts';

const farm = new Farm({ now: () => Date.UTC(2026, 5, 10, 9), timezone: 'UTC' });
afterEach(() => farm.stop());
const [taxi, other] = taxisOf(farm.home);
const to = { pvn4_taxi_id: taxi?.mac, velmora: taxi?.velmora };

test('a taxi takes a curve whose days rise, tells it to all, and leaves the other taxis theirs', async () => {
  const app = await logIn(farm);
  const curveOf = async (pvn4_taxi_id: unknown) =>
    ((await app.ask({ cmd: 'GET_pvn4_curves', ...to, pvn4_taxi_id }))?.['data'] as Message[])[0];
  const before = await curveOf(other?.mac);
  const save = (points: Message[]) => {
    const data = { curve_number: 1, point_count: points.length, points, crc: null };
    return app.ask({ cmd: 'SET_pvn4_curves', ...to, data });
  };
  const points = [
    { x: 0, y: 4000 },
    { x: 9, y: 6400 },
  ];
  expect(await save([...points, { x: 9, y: 1 }])).toMatchObject({ answer: 'ERROR' });
  expect(await save(points)).toMatchObject({ answer: 'SUCCESS' });
  await quiet();
  const told = app.said.findLast(({ cmd }) => cmd === 'EVENT_pvn4_curves');
  expect(told).toMatchObject({ pvn4_taxi_id: taxi?.mac });
  expect(await curveOf(taxi?.mac)).toMatchObject({ points });
  expect(await curveOf(other?.mac)).toEqual(before);
});

test('a file of the taxis comes whole once it is made, and tells how far it is meanwhile', async () => {
  const app = await logIn(farm);
  const now = farm.home.now();
  const data = { export_settings: {}, timestamp_start: now - 5 * 86400, timestamp_end: now };
  const reply = app.ask({ cmd: 'GET_boxes_export', data });
  for (let second = 0; second < 5; second++) farm.advance(1);
  expect(recordOf((await reply)?.['data'])).toMatchObject({ filename: 'boxes.xlsx' });
  const progress = app.said.filter(({ cmd }) => cmd === 'GET_boxes_export_progress');
  expect(progress.map((one) => recordOf(one['data'])['progress'])).toContain(50);
});

test('a file that is fetched can leave the machine', async () => {
  const app = await logIn(farm);
  const ask = (cmd: string, data: Message) => app.ask({ cmd, ...to, data });
  const names = async () =>
    ((await ask('GET_pvn4_folder', { path: '/var/log/pump' }))?.['data'] as Message[]).map(
      ({ name }) => name,
    );
  const file = { path: '/var/log/pump/', file: 'valves.csv', delete_after_download: true };
  expect(await names()).toContain('valves.csv');
  expect(await ask('GET_pvn4_file', file)).toMatchObject({ answer: 'SUCCESS' });
  expect(await names()).not.toContain('valves.csv');
  expect(await ask('GET_pvn4_file', file)).toMatchObject({ answer: 'ERROR' });
});
