import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { createServer, request } from 'node:http';
import type { IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test } from 'vitest';
import { Page } from './page.ts';

const root = mkdtempSync(join(tmpdir(), 'page-'));
mkdirSync(join(root, 'dist'));
writeFileSync(join(root, 'secret.txt'), 'secret');
writeFileSync(join(root, 'dist/index.html'), '<h1>Velmora</h1>');
writeFileSync(join(root, 'dist/chunk-_-MqO-dG.js'), 'start()');
writeFileSync(join(root, 'dist/navel 2.jpg'), 'picture');
writeFileSync(join(root, 'dist/settings.json'), '{"maker_phone":"1","environment":"old"}');

const page = new Page(join(root, 'dist'));
const server = createServer((request, response) => {
  const own = { manual_host: 'manuals.example', qr_code_url: 'https://codes.example:2106/' };
  void page.answer(request.url ?? '', request, response, own);
});
await new Promise<void>((resolve) => server.listen(0, resolve));
const { port } = server.address() as AddressInfo;
afterAll(() => {
  server.close();
  rmSync(root, { recursive: true });
});

/** The path goes out as it stands: `fetch` would tidy it up. */
const get = (path: string, headers: IncomingHttpHeaders = {}) =>
  new Promise<{ status?: number | undefined; headers: IncomingHttpHeaders; body: string }>(
    (resolve) => {
      request({ port, path, headers }, (response) => {
        let body = '';
        response.setEncoding('utf8').on('data', (part: string) => (body += part));
        response.on('end', () =>
          resolve({ status: response.statusCode, headers: response.headers, body }),
        );
      }).end();
    },
  );

test.each([
  '/../secret.txt',
  '/./../secret.txt',
  '/assets/../../secret.txt',
  '//../secret.txt',
  '/%2e%2e%2fsecret.txt',
])('%s does not leave the folder', async (path) =>
  expect(await get(path)).toMatchObject({ status: 404 }),
);

test('every address of the app leads to its start page, a missing file to nothing', async () => {
  expect(await get('/')).toMatchObject({ body: '<h1>Velmora</h1>' });
  expect(await get('/app-calf-list')).toMatchObject({ status: 200, body: '<h1>Velmora</h1>' });
  expect(await get('/main-OLDOLD99.js')).toMatchObject({ status: 404 });
});

test('a name may hold a blank, which browsers send as a code', async () => {
  expect(await get('/navel%202.jpg')).toMatchObject({ status: 200, body: 'picture' });
  expect(await get('/100%.jpg')).toMatchObject({ status: 404 });
});

test('a file whose name changes with its content is kept for good, others are asked for', async () => {
  const { headers } = await get('/chunk-_-MqO-dG.js', { 'accept-encoding': 'gzip' });
  expect(headers).toMatchObject({ 'content-encoding': 'gzip' });
  expect(headers['cache-control']).toContain('immutable');
  const start = await get('/');
  expect(start.headers).toMatchObject({ 'cache-control': 'no-cache' });
  expect(await get('/', { 'if-none-match': start.headers.etag })).toMatchObject({ status: 304 });
});

test('settings of the build stay, those of the server are put in', async () => {
  const settings = JSON.parse(await page.settings({ environment: 'VELMORA.LOCAL' })) as unknown;
  expect(settings).toEqual({ maker_phone: '1', environment: 'VELMORA.LOCAL' });
});

test('no file is taken for another type, and no other site learns which page led to it', async () => {
  for (const path of ['/', '/chunk-_-MqO-dG.js']) {
    expect((await get(path)).headers).toMatchObject({
      'x-content-type-options': 'nosniff',
      'referrer-policy': 'same-origin',
    });
  }
});

test('only the manuals and the QR codes may be shown in a frame', async () => {
  const { headers } = await get('/');
  expect(headers['content-security-policy']).toContain(
    'frame-src https://manuals.example https://codes.example:2106',
  );
});
