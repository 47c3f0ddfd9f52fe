// Serves the built app. Options: --port 8080 --page dist, or --no-page.
import { readFile } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';
import { parseArgs } from 'node:util';

const { values } = parseArgs({
  allowNegative: true,
  options: {
    port: { type: 'string', default: '8080' },
    page: { type: 'string', default: 'dist' },
    'no-page': { type: 'boolean' },
  },
});
const types: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
};

const server = createServer((request, response) => {
  const path = normalize(new URL(request.url ?? '/', 'http://farm').pathname);
  const file = extname(path) ? path : 'index.html';
  readFile(join(values.page, file)).then(
    (content) => response.setHeader('content-type', types[extname(file)] ?? '').end(content),
    () => response.writeHead(404).end(),
  );
});
server.listen(Number(values.port), () => {
  console.log(`Velmora runs on http://localhost:${(server.address() as AddressInfo).port}/`);
});
