/** A message handler with both its servers in the hands of the test, and services that take notes. */
/* eslint-disable layers/construction -- these two run here without the services around them */
import { vi } from 'vitest';
import type { BuildSettings, Environment } from '../../platform/build-settings';
import type { Platform, Socket, SocketEvents } from '../../platform/platform';
import { testPlatform } from '../../testing/test-platform';
import type { OnlineState } from '../session/login-service';
import type { CommandMessage } from './protocol';
import { WebsocketService } from './websocket-service';
import { WsHandler } from './ws-handler';

/** The server's end of one connection. */
export class Peer implements Socket {
  isOpen = false;
  isClosed = false;
  readonly heard: CommandMessage[] = [];

  constructor(
    readonly url: string,
    private readonly events: SocketEvents,
  ) {}

  send = (text: string) => void this.heard.push(JSON.parse(text) as CommandMessage);
  /** The close event follows later, as in a browser. */
  close = () => void queueMicrotask(() => this.hangUp());

  accept(): this {
    this.isOpen = true;
    this.events.open();
    return this;
  }

  hangUp(): void {
    if (this.isClosed) return;
    this.isOpen = false;
    this.isClosed = true;
    this.events.close();
  }

  say(message: unknown): void {
    this.events.message(typeof message === 'string' ? message : JSON.stringify(message));
  }

  commands = () => this.heard.map(({ cmd }) => cmd).filter((cmd) => cmd !== 'CONFIRM');
}

export interface FixtureOptions {
  environment?: Environment;
  online?: OnlineState;
  settings?: Partial<BuildSettings>;
  device?: Partial<Platform['device']>;
  /** What the storage holds. */
  stored?: Record<string, unknown>;
}

/** Services without a body: every call is noted by name, and those in `answers` are carried out. */
function noted<T extends object>(notes: string[], answers: Record<string, unknown> = {}): T {
  return new Proxy(answers, {
    get: (target, name) =>
      name in target ? target[String(name)] : () => void notes.push(String(name)),
  }) as T;
}

export function transport(options: FixtureOptions = {}) {
  const { environment = 'VELMORA.NET', stored = {} } = options;
  const peers: Peer[] = [];
  const notes: string[] = [];
  const platform = testPlatform();
  Object.assign(platform.device, options.device);
  platform.sockets.connect = (url, events) => {
    const peer = new Peer(String(new URL(url)), events);
    peers.push(peer);
    return peer;
  };
  const settings = {
    environment,
    test_client: false,
    local_port: 2105,
    relay_url: 'wss://relay',
    default_local_url: 'farm-server',
    fair_demo_user_name: 'Fair',
    ...options.settings,
  } as BuildSettings;

  const state: {
    online: OnlineState;
    isRestored: boolean;
    settings: Record<string, unknown>;
    isDemo: boolean;
  } = {
    online: options.online ?? 'LOGGED_IN_ONLINE',
    isRestored: true,
    settings: {},
    isDemo: false,
  };
  const login = {
    getOnlineState: () => state.online,
    setOnlineState: vi.fn((online: OnlineState) => void (state.online = online)),
    getUserLoggedIn: () => state.online.startsWith('LOGGED_IN'),
    isRestored: () => state.isRestored,
    getAuthor: () => ({ farm: '1', user_id: '1' }),
    tryToReconnect: vi.fn(),
  };
  const config = {
    network_type: 'wifi',
    override_mobile_settings: false,
    is_demo_version: () => state.isDemo,
    getCurrentPage: () => 'app-home',
    getTechnicianFarmId: () => undefined,
    open_modals: () => dialogs,
    openModal: (dialog: { type: string }) => dialogs.push(dialog),
  };
  const dialogs: { type: string }[] = [];
  const dataHandler = {
    getSettings: () => state.settings,
    getCalvesListIso: () => ({ c1: { CALF_number: 7 }, c2: { CALF_number: 8 } }),
    sendMessageCallback: vi.fn((name: string) => void notes.push(`post ${name}`)),
    debugLog: vi.fn(),
  };
  const toldElsewhere: (() => void)[] = [];
  const storage = {
    isFull: false,
    /** It cannot be read. */
    isBroken: false,
    getStorage: (key: string, other: unknown) =>
      // eslint-disable-next-line @typescript-eslint/prefer-promise-reject-errors -- the storage does so
      storage.isBroken ? Promise.reject(other) : Promise.resolve(stored[key] ?? other),
    saveDataSync: (key: string, value: unknown) => Promise.resolve((stored[key] = value)),
    change: (key: string, change: (value: unknown) => unknown, failed?: () => void) => {
      const changed = change(stored[key]);
      if (storage.isFull) failed?.();
      else stored[key] = changed;
      return Promise.resolve(changed);
    },
    removeStorage: (key: string) => delete stored[key],
    onChangedElsewhere: (_: string, callback: () => void) => void toldElsewhere.push(callback),
    /** Another window has changed something. */
    tell: () => toldElsewhere.forEach((callback) => callback()),
  };
  const permissions = {
    isVelnet: () => environment === 'VELMORA.NET',
    isApp: () => environment.startsWith('VELMORA.APP'),
    isCloudApp: () => environment === 'VELMORA.APP',
    isLocal: () => environment.endsWith('LOCAL'),
  };

  const websocket = new WebsocketService(platform, settings);
  const handler = new WsHandler(websocket, settings);
  handler.initClasses({
    config: noted(notes, config),
    converters: noted(notes, { getLabel: (key: string) => key }),
    dataHandler: noted(notes, dataHandler),
    devicesService: noted(notes),
    login: noted(notes, login),
    notifications: noted(notes),
    permissionsService: noted(notes, permissions),
    pvnBoxesArchiveService: noted(notes),
    storage: noted(notes, storage),
  });
  return {
    websocket,
    handler,
    peers,
    notes,
    state,
    stored,
    storage,
    config,
    dataHandler,
    login,
    dialogs,
    /** The newest connection to an address that contains the text. */
    peer: (part = ''): Peer => {
      const found = peers.findLast(({ url }) => url.includes(part));
      if (!found) throw new Error(`Nobody connected to ${part}`);
      return found;
    },
  };
}

/** Logged in over an open connection to the cloud. */
export async function connected(options?: FixtureOptions) {
  const app = transport(options);
  await app.handler.startUp();
  const server = app.peer().accept();
  return { ...app, server };
}
