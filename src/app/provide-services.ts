import type { Provider } from '@angular/core';
import { PLATFORM } from './core/app/platform-token';
import type { Services } from './services';
import { BUILD_SETTINGS } from './shell/build-settings';

/** Makes the class of every service its token: a component gets one with `inject(Config)`. */
export function provideServices({ settings, platform, ...services }: Services): Provider[] {
  return [
    { provide: BUILD_SETTINGS, useValue: settings },
    { provide: PLATFORM, useValue: platform },
    ...Object.values(services).map((service: object) => ({
      provide: service.constructor,
      useValue: service,
    })),
  ];
}
