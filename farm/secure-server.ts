/** A server that speaks https, with a certificate that this machine has made for itself. */
import { X509Certificate } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import type { IncomingMessage } from 'node:http';
import { createServer } from 'node:https';
import type { Server } from 'node:https';
import { dirname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { recordOf, sentText } from './wire.ts';

interface Certificate {
  cert: string;
  key: string;
}

/** It outlives a start: browsers remember which one was accepted. */
const place = join(import.meta.dirname, '../node_modules/.cache/certificate.json');

function kept(): Certificate | undefined {
  try {
    const { cert, key } = recordOf(JSON.parse(readFileSync(place, 'utf8')));
    const isValid = Date.parse(new X509Certificate(sentText(cert)).validTo) > Date.now();
    return isValid ? { cert: sentText(cert), key: sentText(key) } : undefined;
  } catch {
    return undefined;
  }
}

async function made(): Promise<Certificate> {
  const { generate } = await import('selfsigned');
  const altNames = [
    { type: 2, value: 'localhost' } as const,
    { type: 7, ip: '127.0.0.1' } as const,
  ];
  const { cert, private: key } = await generate([{ name: 'commonName', value: 'localhost' }], {
    keyType: 'ec',
    algorithm: 'sha256',
    extensions: [{ name: 'subjectAltName', altNames }],
  });
  mkdirSync(dirname(place), { recursive: true });
  writeFileSync(place, JSON.stringify({ cert, key }), { mode: 0o600 });
  return { cert, key };
}

async function requestOf(message: IncomingMessage): Promise<Request> {
  const { url = '/', method = 'GET', headers } = message;
  const body = method === 'POST' ? { body: new Uint8Array(await buffer(message)) } : {};
  const named = Object.entries(headers).map(([name, value]) => [name, String(value)] as const);
  return new Request(new URL(url, 'https://localhost'), {
    method,
    headers: Object.fromEntries(named),
    ...body,
  });
}

/** It hangs up where `answer` rejects. */
export async function secureServer(
  answer: (request: Request) => Promise<Response>,
): Promise<Server> {
  return createServer(kept() ?? (await made()), (message, response) => {
    const respond = async () => {
      const { status, headers, body } = await answer(await requestOf(message));
      response.writeHead(status, Object.fromEntries(headers));
      response.end(body && new Uint8Array(await new Response(body).arrayBuffer()));
    };
    respond().catch(() => message.socket.destroy());
  });
}
