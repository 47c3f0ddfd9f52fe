// Prints what the app's services cost on a farm of 2,000 calves and 12 feeders. One app logs in to
// the simulated farm; what it was told is then told to new apps, so that only their work is measured.
import { readFileSync } from 'node:fs';
import { performance } from 'node:perf_hooks';
import { setImmediate as turn, setTimeout as pause } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { createViteServer } from 'vitest/node';
import { Farm } from '../../farm/farm.ts';
import type * as Unpack from '../../src/app/core/transport/unpack.ts';
import type * as BuildSettings from '../../src/app/platform/build-settings.ts';
import type { SocketEvents, Sockets } from '../../src/app/platform/platform.ts';
import type * as AppServices from '../../src/app/services.ts';
import type * as TestPlatform from '../../src/app/testing/test-platform.ts';
import type * as TestRouter from '../../src/app/testing/test-router.ts';
import { writeLabels } from '../labels.ts';

const rounds = 5;
/** Changed calves are told to the screens and written to the storage up to 3 s later. */
const lastTimer = 3500;

setFlagsFromString('--expose-gc');
const collectGarbage = runInNewContext('gc') as () => void;

// The app's files import each other without extension, which Node alone does not understand.
const vite = await createViteServer({
  configFile: false,
  logLevel: 'error',
  appType: 'custom',
  server: { middlewareMode: true, watch: null, ws: false },
});
const load = async <T>(file: string) => (await vite.ssrLoadModule(`/src/app/${file}.ts`)) as T;
const { buildServices } = await load<typeof AppServices>('services');
const { readBuildSettings } = await load<typeof BuildSettings>('platform/build-settings');
const { unpack } = await load<typeof Unpack>('core/transport/unpack');
const { testPlatform } = await load<typeof TestPlatform>('testing/test-platform');
const testRouter = await load<typeof TestRouter>('testing/test-router');

writeLabels();
const shipped = Object.fromEntries(
  ['languages', 'en', 'de'].map((name) => {
    const content = readFileSync(`generated/assets/label/${name}.json`, 'utf8');
    return [`./assets/label/${name}.json`, JSON.parse(content) as unknown];
  }),
);

/** Runs when every promise that could go on has done so. */
const settled = () => new Promise<void>((resolve) => process.nextTick(resolve));

/** Milliseconds for each text, with what its handler leaves to promises. */
async function timeEach(texts: readonly string[], action: (text: string) => void) {
  const times: number[] = [];
  for (const text of texts) {
    const began = performance.now();
    action(text);
    await settled();
    times.push(performance.now() - began);
    await turn();
  }
  return times;
}

/** The least that any app must do with a message. */
function parse(text: string): void {
  const { data, zip } = JSON.parse(text) as { data?: unknown; zip?: boolean };
  if (zip) unpack(String(data));
}

/** An app that has reached the server and waits for a login. */
async function startApp(sockets: Sockets) {
  const platform = { ...testPlatform({ shipped }), sockets };
  const settings = readBuildSettings({ environment: 'VELMORA.LOCAL' });
  const services = buildServices(platform, settings, new testRouter.TestRouter());
  services.config.start();
  await services.login.restored();
  for (let tries = 0; services.login.getOnlineState() !== 'LOGGED_OUT_ONLINE'; tries++) {
    if (tries > 500) throw new Error('The app does not reach the server.');
    await pause(10);
  }
  return { ...services, platform };
}

/** An app takes a login only while it waits for one, so the replays ask for theirs as well. */
function logIn({ wsHandler }: AppServices.Services): void {
  const login = { cmd: 'LOGIN', user_name: 'farmer', password: 'farmer', version: '1.5.17' };
  wsHandler.sendWithResponse(login, () => undefined);
}

/**
 * Every message from the login reply on, until the farm has nothing more to say, and then those that
 * it sends by itself within ten minutes.
 */
async function record(): Promise<{ texts: string[]; untilComplete: number }> {
  const farm = new Farm({ size: 'large' });
  const { sockets } = testPlatform({ farm });
  const texts: string[] = [];
  const app = await startApp({
    connect: (url, events) =>
      sockets.connect(url, {
        ...events,
        message(text) {
          texts.push(text);
          events.message(text);
        },
      }),
  });
  texts.length = 0;
  logIn(app);
  for (let heard = -1; heard !== texts.length; await pause(1000)) heard = texts.length;
  const untilComplete = texts.length;
  farm.advance(600);
  await pause(1000);
  farm.disturbance.refuse = true; // the app would come back and log in anew
  farm.stop();
  const calves = Object.keys(app.dataHandler.getCalvesListIso()).length;
  console.log(`${calves} calves on ${app.devicesService.getFeedersAsArray().length} feeders`);
  return { texts, untilComplete };
}

/** Milliseconds for each message, those spent later by timers, and the bytes held in the end. */
async function replay(texts: readonly string[]) {
  collectGarbage();
  const before = process.memoryUsage().heapUsed;
  let socket: SocketEvents | undefined;
  const app = await startApp({
    connect(_url, events) {
      socket = events;
      queueMicrotask(() => events.open());
      return { isOpen: true, send: () => undefined, close: () => undefined };
    },
  });
  logIn(app);
  const handled = await timeEach(texts, (text) => socket?.message(text));
  if (!app.login.getUserLoggedIn()) throw new Error('The app did not take the login.');
  const busy = performance.eventLoopUtilization();
  await pause(lastTimer);
  const later = performance.eventLoopUtilization(busy).active;
  app.platform.store.texts.clear(); // on a phone they are not in the app's memory
  collectGarbage();
  return { handled, later, held: process.memoryUsage().heapUsed - before };
}

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;
const sum = (values: number[]) => values.reduce((total, value) => total + value, 0);
const round = (value: number) => Number(value.toPrecision(3));

const { texts, untilComplete } = await record();
const measure = async () => ({ ...(await replay(texts)), parsed: await timeEach(texts, parse) });
const runs = [await measure()];
while (runs.length < rounds) runs.push(await measure());

const messages = texts.map((text, at) => {
  const { event_type, cmd } = JSON.parse(text) as { event_type?: string; cmd?: string };
  return {
    kind: event_type ?? cmd ?? '',
    size: text.length / 1e6,
    handled: median(runs.map(({ handled }) => handled[at] ?? 0)),
    parsed: median(runs.map(({ parsed }) => parsed[at] ?? 0)),
  };
});

/** One line of the table: all messages of a kind together. */
function line(all: typeof messages) {
  const handled = sum(all.map((message) => message.handled));
  const parsed = sum(all.map((message) => message.parsed));
  return {
    messages: all.length,
    MB: round(sum(all.map(({ size }) => size))),
    'app ms': round(handled),
    'parse ms': round(parsed),
    times: round(handled / parsed),
  };
}

const kinds = Object.entries(Object.groupBy(messages, ({ kind }) => kind))
  .map(([kind, all = []]) => [kind, line(all)] as const)
  .sort(([, a], [, b]) => b['app ms'] - a['app ms']);
console.table({
  'login reply to complete store': line(messages.slice(0, untilComplete)),
  ...Object.fromEntries(kinds),
});
console.log(`Later, by timers: ${round(median(runs.map(({ later }) => later)))} ms`);
console.log(`Memory held: ${round(median(runs.map(({ held }) => held)) / 1e6)} MB`);
process.exit(); // the apps' timers never end
