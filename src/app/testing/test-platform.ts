/** A device without a browser: texts in memory, sockets that lead straight to a simulated farm. */
import type { Farm, Side } from '../../../farm/farm';
import { MemoryStore } from '../platform/memory-store';
import type {
  Bluetooth,
  OtherWindows,
  Platform,
  PlatformKind,
  Socket,
  SocketEvents,
  Sockets,
} from '../platform/platform';

export { MemoryStore };

/** Sockets to the farm: "…/velnet_websocket" is the relay, any other address the farm server. */
class FarmSockets implements Sockets {
  constructor(private readonly options: TestPlatformOptions) {}

  connectBytes(): WebSocket {
    throw new Error('Only a browser draws the displays of machines.');
  }

  connect(url: string, events: SocketEvents): Socket {
    const side: Side = url.includes('/velnet_websocket') ? 'cloud' : 'local';
    let peer: ReturnType<Farm['connect']>;
    let closed = false;
    const close = () => {
      if (closed) return;
      closed = true;
      peer?.close();
      queueMicrotask(() => events.close());
    };
    queueMicrotask(() => {
      if (closed) return;
      const { farm } = this.options;
      const server = typeof farm === 'function' ? farm() : farm;
      peer = server?.connect(side, { message: (text) => events.message(text), close });
      if (peer) events.open();
      else events.error();
      if (!peer) close();
    });
    return {
      get isOpen() {
        return peer !== undefined && !closed;
      },
      send: (text) => peer?.receive(text),
      close,
    };
  }
}

/** The windows that share a store, each as the function that the others call. */
const windows = new WeakMap<MemoryStore, ((text: string) => void)[]>();

/** One more window of the browser that has the store. */
function openWindow(store: MemoryStore, isDeaf = false): OtherWindows {
  const all = windows.get(store) ?? [];
  windows.set(store, all);
  const callbacks: ((text: string) => void)[] = [];
  const told = (text: string) => callbacks.forEach((callback) => callback(text));
  all.push(told);
  return {
    tell: (text) => queueMicrotask(() => all.forEach((other) => other !== told && other(text))),
    onTold: (callback) => void (isDeaf || callbacks.push(callback)),
  };
}

export interface TestPlatformOptions {
  kind?: PlatformKind;
  /** Asked for at every connection: another one may have taken its place. */
  farm?: Farm | (() => Farm | undefined);
  /** Carried over to play a restart. */
  store?: MemoryStore;
  /** Of one window: carried over to play its reload. */
  session?: Map<string, string>;
  /** Hears nothing of the other windows with the same store. */
  isDeaf?: boolean;
  connectionType?: string;
  /** Of a phone. */
  bluetooth?: Bluetooth;
  /** Files shipped with the app, by path. */
  shipped?: Record<string, unknown>;
}

export interface TestPlatform extends Platform {
  readonly store: MemoryStore;
  /** Plays what the device reports: "pause", "resume", "back", "keyboard", "online", "offline". */
  report(event: string): void;
  /** What the app asked the device to do, in order. */
  readonly asked: { what: string; value: unknown }[];
}

export function testPlatform(options: TestPlatformOptions = {}): TestPlatform {
  const listeners: { event: string; callback: () => void }[] = [];
  const on = (event: string) => (callback: () => void) => void listeners.push({ event, callback });
  const asked: TestPlatform['asked'] = [];
  const ask = (what: string, value: unknown) => void asked.push({ what, value });
  const kind = options.kind ?? 'web';
  const session = options.session ?? new Map<string, string>();
  const store = options.store ?? new MemoryStore();
  return {
    kind,
    asked,
    report: (event) =>
      listeners
        .filter((listener) => listener.event === event)
        .forEach(({ callback }) => callback()),
    store,
    bluetooth: options.bluetooth,
    otherWindows: openWindow(store, options.isDeaf),
    windowStore: {
      get: (key) => session.get(key),
      set: (key, text) => void (text === undefined ? session.delete(key) : session.set(key, text)),
      keys: () => [...session.keys()],
    },
    sockets: new FarmSockets(options),
    device: {
      ready: () => Promise.resolve(),
      platforms: () => [kind === 'web' ? 'desktop' : kind],
      userAgent: () => (options.bluetooth ? 'test on Android' : 'test'),
      host: () => 'farm.local',
      isSecurePage: () => false,
      windowSize: () => ({ width: 1280, height: 800 }),
      // That of `Date`, by which calendars go.
      timezone: () => Intl.DateTimeFormat().resolvedOptions().timeZone,
      onPause: on('pause'),
      onResume: on('resume'),
      onBackButton: on('back'),
      onKeyboardHide: on('keyboard'),
      askBeforeUnload: () => undefined,
      showPage: () => ask('showPage', undefined),
    },
    network: {
      connectionType: () => Promise.resolve(options.connectionType ?? 'wifi'),
      onChange: (callback) => {
        on('online')(() => callback(true));
        on('offline')(() => callback(false));
      },
    },
    push: {
      available: kind === 'android' || kind === 'ios',
      requestPermission: () => Promise.resolve(true),
      register: (registered) => Promise.resolve(on('registered')(() => registered('push-token'))),
    },
    notices: {
      show: (id, title, body) => ask('notice', { id, title, body }),
      openChannel: (id, name) => Promise.resolve(ask('channel', { id, name })),
    },
    camera: { takePhoto: () => Promise.resolve(undefined) },
    files: {
      offer: (name, content) => Promise.resolve(ask('file', { name, content })),
      readShipped: (path) => Promise.resolve(options.shipped?.[path]),
    },
    links: { open: (url, external) => ask('link', { url, external }) },
    clipboard: {
      write: (text) => {
        ask('clipboard', text);
        return Promise.resolve(true);
      },
    },
  };
}
