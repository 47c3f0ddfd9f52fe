// Prints what the messages of a farm of 2,000 calves and 12 feeders cost: from the login until the
// store is complete, and during 20 minutes with a list of all calves open. One app logs in to the
// simulated farm; what it was told is then told to new apps, so that only their work is measured.
// Time passes second by second on a clock of its own, which the farm and the apps share.
import { readFileSync } from 'node:fs';
import { performance } from 'node:perf_hooks';
import { mock } from 'node:test';
import { setImmediate as turn } from 'node:timers/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { Injector, runInInjectionContext } from '@angular/core';
import { createViteServer } from 'vitest/node';
import { Farm } from '../../farm/farm.ts';
import type * as Unpack from '../../src/app/core/transport/unpack.ts';
import type * as Rows from '../../src/app/pages/calves/rows/calf-rows.ts';
import type { SocketEvents, Sockets } from '../../src/app/platform/platform.ts';
import type * as Provide from '../../src/app/provide-services.ts';
import type { Services } from '../../src/app/services.ts';
import type * as TestPlatform from '../../src/app/testing/test-platform.ts';
import type * as TestServices from '../../src/app/testing/test-services.ts';
import { writeLabels } from '../labels.ts';
import { median, round, sum } from './figures.ts';

const rounds = 5;
const morning = Date.UTC(2026, 5, 1, 7);
/** Seconds. The app asks for the farm's data as soon as it is logged in. */
const untilComplete = 10;
const withList = 20 * 60;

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
const { unpack } = await load<typeof Unpack>('core/transport/unpack');
const { CalfRows } = await load<typeof Rows>('pages/calves/rows/calf-rows');
const { provideServices } = await load<typeof Provide>('provide-services');
const { testPlatform } = await load<typeof TestPlatform>('testing/test-platform');
const { testServices } = await load<typeof TestServices>('testing/test-services');

writeLabels();
const shipped = Object.fromEntries(
  ['languages', 'en', 'de'].map((name) => {
    const content = readFileSync(`generated/assets/label/${name}.json`, 'utf8');
    return [`./assets/label/${name}.json`, JSON.parse(content) as unknown];
  }),
);

/** Forgets the timers of all apps before, which would go on working. */
function resetClock(): void {
  mock.timers.reset();
  mock.timers.enable({ apis: ['setTimeout', 'setInterval', 'Date'], now: morning });
}

/** Lets time pass, and every promise go on that could. */
async function passSeconds(seconds: number): Promise<void> {
  mock.timers.tick(seconds * 1000);
  await settled();
}
const settled = () => new Promise<void>((resolve) => process.nextTick(resolve));

/** Milliseconds of the work, with what it leaves to promises. */
async function timed(work: () => unknown): Promise<number> {
  const began = performance.now();
  work();
  await settled();
  return performance.now() - began;
}

/** An app that has reached the server and waits for a login. */
async function startApp(sockets: Pick<Sockets, 'connect'>) {
  const platform = testPlatform({ shipped });
  platform.sockets.connect = sockets.connect;
  const services = testServices({ platform, settings: { environment: 'VELMORA.LOCAL' } });
  services.config.start();
  for (let tries = 0; services.login.getOnlineState() !== 'LOGGED_OUT_ONLINE'; tries++) {
    if (tries > 100) throw new Error('The app does not reach the server.');
    await passSeconds(0.1);
    await turn();
  }
  return { ...services, store: platform.store };
}

/** An app takes a login only while it waits for one, so the replays ask for theirs as well. */
function logIn({ wsHandler }: Services): void {
  const login = { cmd: 'LOGIN', user_name: 'farmer', password: 'farmer', version: '1.5.17' };
  wsHandler.sendWithResponse(login, () => undefined);
}

/** What the farm said in each second from the login on. */
async function record(): Promise<string[][]> {
  resetClock();
  const farm = new Farm({ size: 'large' });
  const { sockets } = testPlatform({ farm });
  let heard: string[] = [];
  const app = await startApp({
    connect: (url, events) =>
      sockets.connect(url, {
        ...events,
        message(text) {
          heard.push(text);
          events.message(text);
        },
      }),
  });
  const seconds: string[][] = [];
  while (seconds.length < untilComplete + withList) {
    heard = [];
    seconds.push(heard);
    if (seconds.length === 1) logIn(app);
    await turn();
    await passSeconds(1);
    farm.live();
    await turn();
  }
  const calves = Object.keys(app.dataHandler.getCalvesListIso()).length;
  console.log(`\n${calves} calves on ${app.devicesService.getFeedersAsArray().length} feeders`);
  return seconds;
}

/** The rows of the calf list, as its page shows them. */
function listOf(services: Services) {
  const injector = Injector.create({ providers: provideServices(services) });
  return runInInjectionContext(injector, () => new CalfRows()).rows;
}

/** The least that any app must do with a message. */
function parse(text: string): void {
  const { data, zip } = JSON.parse(text) as { data?: unknown; zip?: boolean };
  if (zip) unpack(String(data));
}

/** Milliseconds, and what else a stretch of the app's life takes. */
interface Stretch {
  /** For each message in turn, and what parsing it takes at the same moment. */
  messages: { text: string; app: number; parsed: number }[];
  /** Work that the app left to its timers. */
  timers: number;
  list: number;
  /** How often the list was worked out anew. */
  lists: number;
  /** Characters given to the storage. */
  stored: number;
}

/** Tells an app what another one was told, and takes the time. */
async function replay(seconds: readonly string[][], round: number) {
  resetClock();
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
  const list = listOf(app);
  let stored = 0;
  const { set } = app.store;
  app.store.set = (key, text) => {
    stored += text.length;
    return set(key, text);
  };

  async function live(part: readonly string[][], isListOpen: boolean): Promise<Stretch> {
    const costs: Stretch = { messages: [], timers: 0, list: 0, lists: 0, stored: 0 };
    stored = 0;
    let shown = isListOpen && list();
    for (const texts of part) {
      for (const text of texts) {
        // Whoever comes second finds the processor warm.
        const parsesFirst = (costs.messages.length + round) % 2 === 0;
        const first = parsesFirst ? await timed(() => parse(text)) : 0;
        const handled = await timed(() => socket?.message(text));
        const parsed = parsesFirst ? first : await timed(() => parse(text));
        costs.messages.push({ text, app: handled, parsed });
      }
      if (isListOpen) {
        const previous = shown;
        costs.list += await timed(() => (shown = list()));
        if (shown !== previous) costs.lists++;
      }
      await turn();
      costs.timers += await timed(() => mock.timers.tick(1000));
    }
    return { ...costs, stored };
  }

  const login = await live(seconds.slice(0, untilComplete), false);
  if (!app.login.getUserLoggedIn()) throw new Error('The app did not take the login.');
  const day = await live(seconds.slice(untilComplete), true);
  if (!app.login.getUserLoggedIn()) throw new Error('The app lost its login.');
  app.store.texts.clear(); // on a phone they are not in the app's memory
  collectGarbage();
  return { login, day, held: process.memoryUsage().heapUsed - before };
}

const seconds = await record();
const runs: Awaited<ReturnType<typeof replay>>[] = [];
while (runs.length < rounds) runs.push(await replay(seconds, runs.length));

/** One line of the table, from the same stretch of every run. */
function line(stretches: readonly Stretch[]) {
  const of = (cost: (stretch: Stretch) => number) => median(stretches.map(cost));
  const messages = of((stretch) => sum(stretch.messages.map(({ app }) => app)));
  const floor = of((stretch) => sum(stretch.messages.map(({ parsed }) => parsed)));
  const [timers, list] = [of((stretch) => stretch.timers), of((stretch) => stretch.list)];
  return {
    messages: of((stretch) => stretch.messages.length),
    MB: round(of((stretch) => sum(stretch.messages.map(({ text }) => text.length))) / 1e6),
    'messages ms': round(messages),
    'timers ms': round(timers),
    'list ms': round(list),
    'all ms': round(messages + timers + list),
    'parse ms': round(floor),
    times: round((messages + timers + list) / floor),
    lists: of((stretch) => stretch.lists),
    'stored MB': round(of((stretch) => stretch.stored) / 1e6),
  };
}

const days = runs.map((run) => run.day);
console.table({
  'login until the store is complete': line(runs.map((run) => run.login)),
  '20 minutes with all calves listed': line(days),
});

/** What the messages of each kind cost in one run. */
function byKind({ login, day }: (typeof runs)[number]) {
  const kinds = new Map<string, { messages: number; app: number; parsed: number }>();
  for (const { text, app, parsed } of [...login.messages, ...day.messages]) {
    const { event_type, cmd = '' } = JSON.parse(text) as { event_type?: string; cmd?: string };
    const kind = event_type ?? cmd;
    const costs = kinds.get(kind) ?? { messages: 0, app: 0, parsed: 0 };
    kinds.set(kind, {
      messages: costs.messages + 1,
      app: costs.app + app,
      parsed: costs.parsed + parsed,
    });
  }
  return kinds;
}
const ofKinds = runs.map(byKind);
const dearest = Array.from(ofKinds[0] ?? [], ([kind, { messages }]) => {
  const of = (cost: 'app' | 'parsed') =>
    median(ofKinds.map((kinds) => kinds.get(kind)?.[cost] ?? 0));
  const [app, parsed] = [of('app'), of('parsed')];
  const figures = { messages, 'app ms': round(app), 'parse ms': round(parsed) };
  return [kind, { ...figures, times: round(app / parsed) }] as const;
}).sort(([, one], [, other]) => other['app ms'] - one['app ms']);
console.table(Object.fromEntries(dearest.slice(0, 12)));
console.log(`Memory held: ${round(median(runs.map(({ held }) => held)) / 1e6)} MB`);
process.exit(); // vite goes on
