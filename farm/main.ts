// Runs the simulated farm: the farm server's websocket, the cloud relay and the page with the app.
import { existsSync } from 'node:fs';
import { createServer } from 'node:http';
import type { IncomingMessage, Server as WebServer, ServerResponse } from 'node:http';
import type { AddressInfo, Server } from 'node:net';
import { networkInterfaces } from 'node:os';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { WebSocketServer } from 'ws';
import { answerData } from './areas/instructions/data-server.ts';
import { answerCode } from './areas/instructions/qr-codes.ts';
import { control } from './control.ts';
import { Farm } from './farm.ts';
import type { Side } from './farm.ts';
import { helpDocument } from './help-documents.ts';
import { Page } from './page.ts';
import { secureServer } from './secure-server.ts';

const help = `Options, such as "npm start -- --port 8081":
  --port 8080            port of the page and of the cloud relay; 0 takes any free one
  --farm-port 2105       port of the farm server
  --data-port 2106       port of the server with the pictures of work instructions
  --host 127.0.0.1       who can reach it: only this machine, or with 0.0.0.0 its whole network
  --page dist            folder with the built app
  --no-page              serve no app, only the relay
  --setting farm         who serves the page: farm (the farm server), cloud, or app (as on a phone)
  --override '{ … }'     what settings.json says besides
  --size normal          normal, or large: 2,000 calves on 12 feeders, 600 boxes
  --seed 1               another number makes another farm`;

const environments = { farm: 'VELMORA.LOCAL', cloud: 'VELMORA.NET', app: 'VELMORA.APP' } as const;

function fail(message: string): never {
  console.error(message);
  process.exit(1);
}

function readOptions() {
  try {
    const { values } = parseArgs({
      options: {
        port: { type: 'string', default: '8080' },
        'farm-port': { type: 'string' },
        'data-port': { type: 'string' },
        host: { type: 'string', default: '127.0.0.1' },
        page: { type: 'string', default: 'dist' },
        'no-page': { type: 'boolean' },
        setting: { type: 'string', default: 'farm' },
        override: { type: 'string', default: '{}' },
        size: { type: 'string', default: 'normal' },
        seed: { type: 'string', default: '1' },
        help: { type: 'boolean' },
      },
    });
    return values;
  } catch (error) {
    return fail(`${error instanceof Error ? error.message : String(error)}\n\n${help}`);
  }
}

const options = readOptions();
if (options.help) {
  console.log(help);
  process.exit();
}
const environment = environments[options.setting as keyof typeof environments];
const size = options.size;
const override = JSON.parse(options.override) as object;
if (!environment || (size !== 'normal' && size !== 'large')) fail(help);

const farm = new Farm({
  seed: Number(options.seed),
  size,
  slowest: 40,
  unanswered: (name) => console.warn(`The farm has no answer to "${name}".`),
});
setInterval(() => farm.live(), 1000);
setInterval(() => farm.disturbance.restless && farm.repeat(), 250);
const page = options['no-page'] ? undefined : new Page(options.page);
if (page && !existsSync(join(options.page, 'index.html'))) {
  fail(`There is no built app in ${options.page}. "npm run build" makes one.`);
}

/** Who takes a connection; nobody where it is refused. */
type Reception = (events: {
  message(frame: string | Uint8Array): void;
  close(): void;
}) => { receive(frame: string | Uint8Array): void; close?(): void } | undefined;

function accept(
  server: WebServer,
  receptionOf: (request: IncomingMessage) => Reception | undefined,
) {
  const sockets = new WebSocketServer({ noServer: true });
  server.on('upgrade', (request, socket, head) => {
    const receive = receptionOf(request);
    if (!receive) {
      socket.destroy();
      return;
    }
    sockets.handleUpgrade(request, socket, head, (app) => {
      const peer = receive({ message: (frame) => app.send(frame), close: () => app.close() });
      app.on('message', (data, isBinary) =>
        peer?.receive(isBinary ? (data as Buffer) : (data as Buffer).toString()),
      );
      app.on('error', () => app.terminate());
      app.on('close', () => peer?.close?.());
    });
  });
}

/** The name by which an app has found this machine: a phone knows it by its address. */
const hostOf = ({ headers }: IncomingMessage) => headers.host?.replace(/:\d+$/, '') ?? 'localhost';

function appsOf(side: Side, request: IncomingMessage): Reception | undefined {
  const dataHost = `${hostOf(request)}:${data_port}`;
  return farm.refuses(side) ? undefined : (events) => farm.connect(side, { ...events, dataHost });
}

/** Gives the port in use. */
function open(server: Server, port: string, option: string): Promise<number> {
  return new Promise((resolve) => {
    server.on('error', (error: NodeJS.ErrnoException) =>
      fail(
        error.code === 'EADDRINUSE'
          ? `Port ${port} is taken by another program. Choose another one with ${option}, or free ones with --port 0.`
          : `Port ${port} cannot be opened: ${error.message}`,
      ),
    );
    server.listen(Number(port), options.host, () =>
      resolve((server.address() as AddressInfo).port),
    );
  });
}

// Whoever takes any port for the page does so because several farms run side by side.
const portOf = (option: 'farm-port' | 'data-port', usual: string) =>
  options[option] ?? (options.port === '0' ? '0' : usual);

const accepted = 'The certificate is accepted. The app shows pictures and QR codes from now on.';
const dataServer = await secureServer(async (request) => {
  const answer = (await answerData(farm, request)) ?? answerCode(request);
  return answer ?? new Response(accepted);
});
const data_port = await open(dataServer, portOf('data-port', '2106'), '--data-port');

const farmServer = createServer((_, response) => response.writeHead(404).end());
accept(farmServer, (request) => appsOf('local', request));
const local_port = await open(farmServer, portOf('farm-port', '2105'), '--farm-port');

/** What the app must know of this server: who serves it, and where its peers are. */
function settingsFor(request: IncomingMessage): object {
  const relay_url = `ws://${request.headers.host}`;
  return {
    environment,
    local_port,
    // A phone on the same network finds the farm server where it found the page.
    default_local_url: hostOf(request),
    qr_code_url: `https://${hostOf(request)}:${data_port}/`,
    relay_url,
    display_relay_url: relay_url,
    feeder_demo_url: `${relay_url}/feeder_demo`,
    scale_demo_url: `${relay_url}/scale_demo`,
    ...override,
  };
}

async function answerSettings(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const text = await new Page(options.page).settings(settingsFor(request));
  response.setHeader('content-type', 'application/json').setHeader('cache-control', 'no-cache');
  response.end(text);
}

function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
  const path = URL.parse(request.url ?? '', 'http://farm')?.pathname ?? '/';
  if (path === '/farm/control') return control(farm, request, response);
  if (path === '/settings.json') return answerSettings(request, response);
  const help = helpDocument(path);
  if (help !== undefined) {
    response.setHeader('content-type', 'application/json').end(JSON.stringify(help));
    return Promise.resolve();
  }
  if (page) return page.answer(path, request, response, settingsFor(request));
  response.writeHead(404).end();
  return Promise.resolve();
}

// Node keeps the compiled code for the next start only when a program ends by itself.
process.on('SIGTERM', () => process.exit());

const pageServer = createServer((request, response) => {
  answer(request, response).catch((error: unknown) => {
    response.writeHead(500).end(String(error));
  });
});
accept(pageServer, (request) => {
  const { url = '', headers } = request;
  if (/^\/velnet_websocket(_test)?$/.test(url)) return appsOf('cloud', request);
  if (farm.displays.refuses(url)) return undefined;
  return (events) => farm.displays.connect(url, headers['sec-websocket-protocol'] ?? '', events);
});
const port = await open(pageServer, options.port, '--port');

const isClosed = options.host === '127.0.0.1';
const isOpen = ['0.0.0.0', '::'].includes(options.host);
const neighbours = Object.values(networkInterfaces())
  .flatMap((addresses) => addresses ?? [])
  .flatMap(({ internal, family, address }) => (internal || family === 'IPv6' ? [] : address));
/** What people call this machine, on itself and on its network. */
const names = isClosed ? ['localhost'] : isOpen ? ['localhost', ...neighbours] : [options.host];
const reachedAt = (scheme: string, port: number) =>
  names.map((name) => `${scheme}://${name}:${port}/`).join(' or ');

const farmField = options.setting === 'farm' ? '' : `farm ${farm.home.farm_name}, `;
console.log(`
${page ? 'Velmora runs' : 'The cloud relay answers'} on ${reachedAt('http', port)}
The simulated farm "${farm.home.farm_name}" answers on port ${local_port}.

  Log in with ${farmField}user farmer, password farmer.
  Other users: helper (may look, not change), newcomer (is asked for the privacy agreement),
  technician (several farms, through the cloud). Each one's password is the user's name.
${isClosed && page ? '\n  Phones on your network can open it after: npm start -- --host 0.0.0.0\n' : ''}
  The pictures of work instructions and their QR codes come over https. Open
  ${reachedAt('https', data_port)} once and accept its certificate, or the app goes without them.

Ctrl+C ends the farm.`);
