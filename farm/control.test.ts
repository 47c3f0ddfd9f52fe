import { createServer, request } from 'node:http';
import type { OutgoingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterAll, expect, test } from 'vitest';
import { control } from './control.ts';
import { Farm } from './farm.ts';

const farm = new Farm();
const server = createServer((request, response) => void control(farm, request, response));
await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
afterAll(() => {
  farm.stop();
  server.close();
});

async function post(wish: unknown): Promise<[number, string]> {
  const { port } = server.address() as AddressInfo;
  const body = JSON.stringify(wish);
  const response = await fetch(`http://127.0.0.1:${port}/`, { method: 'POST', body });
  return [response.status, await response.text()];
}

test.each<[string, OutgoingHttpHeaders, number]>([
  ['a journey is heard', {}, 200],
  [
    'the farm’s own page is heard',
    { host: 'localhost:8080', origin: 'http://localhost:8080' },
    200,
  ],
  [
    'another page of this machine is refused',
    { host: 'localhost:8080', origin: 'http://localhost:4200' },
    403,
  ],
  ['any website is refused', { host: 'localhost:8080', origin: 'https://barn.example' }, 403],
  ['a page that belongs to nobody is refused', { host: 'localhost:8080', origin: 'null' }, 403],
  [
    'a website whose name leads to this machine is refused',
    { host: 'barn.example:8080', origin: 'http://barn.example:8080' },
    403,
  ],
])('%s', async (_, headers, status) => {
  const { port } = server.address() as AddressInfo;
  const answer = await new Promise<number | undefined>((resolve) => {
    request({ port, host: '127.0.0.1', method: 'POST', headers }, ({ statusCode }) =>
      resolve(statusCode),
    ).end('{}');
  });
  expect(answer).toBe(status);
});

test('a wish that the farm does not understand is told and changes nothing', async () => {
  const good = [{ cmd: 'SET_NOTE', nth: 2, refuse: true }];
  expect(await post({ mishaps: good, delay: 5 })).toEqual([
    200,
    expect.stringContaining('"delay":5'),
  ]);
  for (const [wish, word] of [
    [{ delays: 3 }, 'delays'],
    [{ delay: '3' }, 'delay'],
    [{ mishaps: [{ refuse: true }] }, 'cmd'],
    [{ mishaps: [{ cmd: 'SET_NOTE', refused: true }] }, 'refused'],
  ] as const) {
    expect(await post(wish)).toEqual([400, expect.stringContaining(`"${word}"`)]);
  }
  expect(farm.disturbance).toMatchObject({ mishaps: good, delay: 5 });
  await post({ calm: true });
  expect(farm.disturbance).toMatchObject({ mishaps: [], delay: 0 });
});

test('a journey finds calves and feeders by their numbers, and moves a calf', async () => {
  const names = async () =>
    JSON.parse((await post({ names: true }))[1]) as Record<string, Record<string, object>>;
  const { feeders, calves } = await names();
  expect(calves?.['1']).toMatchObject(feeders?.['1'] ?? {});
  await post({ move: { calf: 1, feeder: 2 } });
  expect((await names())['calves']?.['1']).toMatchObject(feeders?.['2'] ?? {});
  expect((await post({ move: { calf: 1, feeder: 99 } }))[0]).toBe(400);
});
