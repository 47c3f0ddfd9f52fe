import { get } from 'node:https';
import type { AddressInfo } from 'node:net';
import type { TLSSocket } from 'node:tls';
import { expect, test } from 'vitest';
import { secureServer } from './secure-server.ts';

test('it answers over https, each time with the same certificate', async () => {
  const fingerprints = [];
  for (const name of ['first', 'second']) {
    const server = await secureServer(({ url }) => Promise.resolve(new Response(url)));
    await new Promise<void>((resolve) => server.listen(0, resolve));
    const { port } = server.address() as AddressInfo;
    const [text, fingerprint] = await new Promise<string[]>((resolve) => {
      get({ port, path: `/${name}`, rejectUnauthorized: false, agent: false }, (response) => {
        const { fingerprint256 } = (response.socket as TLSSocket).getPeerCertificate();
        response.setEncoding('utf8').on('data', (body: string) => resolve([body, fingerprint256]));
      });
    });
    server.close();
    expect(text).toBe(`https://localhost/${name}`);
    fingerprints.push(fingerprint);
  }
  expect(fingerprints[0]).toBe(fingerprints[1]);
});
