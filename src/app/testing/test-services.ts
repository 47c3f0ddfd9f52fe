/** Every service of the app, on a device in memory and without pages. */
import { readBuildSettings, type BuildSettings } from '../platform/build-settings';
import type { Platform } from '../platform/platform';
import { buildServices, type Services } from '../services';
import { testPlatform } from './test-platform';
import { TestRouter } from './test-router';

export interface TestServicesOptions {
  settings?: Partial<BuildSettings>;
  platform?: Platform;
  router?: TestRouter;
}

/** Built, but not wired: `config.start()` or a service's own `initClasses` does that. */
export function testServices(options: TestServicesOptions = {}): Services {
  const { settings = {}, platform = testPlatform(), router = new TestRouter() } = options;
  return buildServices(platform, readBuildSettings(settings), router);
}
