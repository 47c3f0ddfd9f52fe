/** The whole app without its screens, in as many windows as a test opens, against a simulated farm. */
import { afterEach, beforeEach, vi } from 'vitest';
import { Farm } from '../../../farm/farm';
import type { Environment } from '../platform/build-settings';
import type { PlatformKind } from '../platform/platform';
import type { Services } from '../services';
import { MemoryStore, testPlatform } from './test-platform';
import { TestRouter } from './test-router';
import { testServices } from './test-services';

interface Start {
  environment?: Environment;
  /** Another window of the same browser, or its next start, has the same store. */
  store?: MemoryStore;
  /** What a window remembers when it is loaded again. */
  session?: Map<string, string>;
  /** The window hears nothing of the others, as one that sleeps in the background. */
  isDeaf?: boolean;
  address?: string;
  app_version?: string;
  kind?: PlatformKind;
  connectionType?: string;
  /** Files that come with this version of the app beside the few that all have. */
  shipped?: Record<string, unknown>;
  /** Where the device finds another farm than the others do, or none. */
  farm?: () => Farm | undefined;
}

export interface App extends Services {
  store: MemoryStore;
  session: Map<string, string>;
  /** Files shipped with the app, by path; one that is missing cannot be read. */
  shipped: Record<string, unknown>;
  /** Plays what the device reports. */
  report: (event: string) => void;
}

/** The storage as the next start finds it, when no window is left. */
export function copyOf({ texts }: MemoryStore): MemoryStore {
  const copy = new MemoryStore();
  for (const [key, text] of texts) copy.texts.set(key, text);
  return copy;
}

export class World {
  /** A test may put another one in its place, as a restart does. */
  farm!: Farm;
  private readonly running: Services[] = [];

  constructor() {
    beforeEach(() => {
      vi.useFakeTimers({ now: new Date('2027-03-05T07:00:00Z') });
      this.farm = new Farm();
    });
    afterEach(() => {
      this.farm.stop();
      for (const { config } of this.running.splice(0)) config.stop();
      vi.useRealTimers();
    });
  }

  start = async (options: Start = {}): Promise<App> => {
    const { environment = 'VELMORA.LOCAL', address, app_version, ...device } = options;
    const session = options.session ?? new Map<string, string>();
    const shipped: App['shipped'] = {
      './assets/label/en.json': { ok: 'Ok' },
      './assets/label/languages.json': ['de', 'en'],
      ...options.shipped,
    };
    const platform = testPlatform({ farm: () => this.farm, ...device, session, shipped });
    const services = testServices({
      platform,
      settings: { environment, app_version },
      router: new TestRouter(address),
    });
    this.running.push(services);
    services.config.start();
    await vi.advanceTimersByTimeAsync(500);
    return {
      ...services,
      store: platform.store,
      session,
      shipped,
      report: (event) => platform.report(event),
    };
  };

  /** What the login page sends. Gives the server's word, or why there was none. */
  logIn = async (
    { wsHandler }: App,
    user_name = 'farmer',
    password = user_name,
    patience = 1000,
  ): Promise<string | undefined> => {
    const farm_name = wsHandler.getVelmoraConnectionType() === 'CLOUD' ? 'Sonnenhof' : 'local';
    const message = { cmd: 'LOGIN', farm_name, user_name, password, version: '1.5.17' };
    let word: string | undefined;
    wsHandler.sendWithResponse(message, (reply, state) => (word = reply?.message ?? state));
    await vi.advanceTimersByTimeAsync(patience);
    return word;
  };

  /** How often the farm has received a command. */
  sent = (cmd: string): number =>
    this.farm.heard().filter((message) => message['cmd'] === cmd).length;
}
