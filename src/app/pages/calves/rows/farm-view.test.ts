import { signal } from '@angular/core';
import { Subject } from 'rxjs';
import { afterEach, expect, test, vi } from 'vitest';
import { Converters } from '../../../core/format/converters';
import { fakeServices } from '../../../testing/fake-services';
import { testPlatform } from '../../../testing/test-platform';
import { timeOnFeeders } from './farm-view';

afterEach(() => void vi.useRealTimers());

test.each([
  ['Europe/Berlin', '2026-01-28T12:30Z'],
  ['Pacific/Auckland', '2026-01-29T00:30Z'],
])(
  'in %s, feeders tell half past eleven in UTC as %s, wherever the device is',
  (timezone, wall) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-28T11:30Z') });
    const { config } = fakeServices({
      config: {
        automatic_timezone: 'America/Los_Angeles',
        is_demo_version: signal(false),
        minute: signal(0),
      },
    });
    const converters = new Converters(testPlatform());
    const dataHandler = {
      getSettings: () => ({ timezone }),
      getMessage: () => new Subject<never>(),
    };
    converters.initClasses(fakeServices({ config, dataHandler }));
    expect(timeOnFeeders(config, converters).local_time).toBe(Date.parse(wall) / 1000);
  },
);
