import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import type { Platform, Push } from '../../platform/platform';
import { testPlatform } from '../../testing/test-platform';
import { testServices } from '../../testing/test-services';
import type { TestPlatformOptions } from '../../testing/test-platform';
import * as wiring from './wiring';

/** A device with its services, of which none is wired: only whether and when that happens counts. */
function device(options: TestPlatformOptions, push: Partial<Push> = {}) {
  const wire = vi.spyOn(wiring, 'wireServices').mockReturnValue();
  const base = testPlatform(options);
  const platform: Platform = { ...base, push: { ...base.push, ...push } };
  const services = testServices({ platform });
  vi.spyOn(services.login, 'restored').mockResolvedValue();
  const networkTypeChanged = vi.spyOn(services.wsHandler, 'networkTypeChanged').mockReturnValue();
  const report = (event: string) => base.report(event);
  return { ...services, asked: base.asked, report, wire, networkTypeChanged };
}

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe('the services are wired', () => {
  const denied = { requestPermission: () => Promise.resolve(false) };
  const failing: Partial<Push> = {
    register: (_, failed) => {
      failed();
      return Promise.resolve();
    },
  };
  const refusing = { register: () => Promise.reject(new Error('no push service')) };

  test.each([
    ['at once in a web page', 'web', {}, 0],
    ['at once in the desktop shell', 'desktop', {}, 0],
    ['at once on iOS', 'ios', {}, 0],
    ['at once without the permission', 'android', denied, 0],
    ['after a failed registration', 'android', failing, 0],
    ['after a refused registration', 'android', refusing, 0],
    ['after 5 s without an answer', 'android', {}, 5000],
  ] as const)('%s', async (_, kind, push, ms) => {
    const { config, wire } = device({ kind }, push);
    config.start();
    if (ms) {
      await wait(ms - 1);
      expect(wire).not.toHaveBeenCalled();
    }
    await wait(1);
    expect(wire).toHaveBeenCalledOnce();
    expect(config.getFirebaseRegistrationId()).toBe(false);
    config.stop();
  });

  test('on Android with the registration, and only once', async () => {
    const { config, wire, report } = device({ kind: 'android' });
    config.start();
    await wait(1000);
    expect(wire).not.toHaveBeenCalled();
    report('registered');
    await wait(0);
    expect(config.getFirebaseRegistrationId()).toEqual({ registrationId: 'push-token' });
    report('registered');
    await wait(10_000);
    expect(wire).toHaveBeenCalledOnce();
    config.stop();
  });
});

test.each([
  ['android', 'wifi', 'wifi'],
  ['android', 'ethernet', 'wifi'],
  ['android', '4g', 'mobile'],
  ['ios', 'unknown', 'mobile'],
  ['ios', 'cellular', 'disconnected'],
  ['ios', 'none', 'disconnected'],
  ['android', 'bluetooth', 'wifi'],
  ['web', 'cellular', 'wifi'],
  ['desktop', 'none', 'wifi'],
] as const)('%s on %s counts as %s', async (kind, connectionType, expected) => {
  const { config, networkTypeChanged } = device({ kind, connectionType });
  await config.getNetworkType();
  expect(networkTypeChanged).toHaveBeenCalledExactlyOnceWith(expected);
});

test('a new connection is read after 2 s, a lost one at once, none in the demo', async () => {
  const { config, networkTypeChanged, report } = device({ kind: 'ios' });
  config.start();
  await wait(0);
  const reads = async (event: string, ms: number) => {
    networkTypeChanged.mockClear();
    report(event);
    await wait(ms);
    return networkTypeChanged.mock.calls.length;
  };
  expect(await reads('online', 1500)).toBe(0);
  expect(await reads('online', 1999)).toBe(0);
  expect(await reads('offline', 0)).toBe(1);
  expect(await reads('online', 5000)).toBe(1);
  config.is_demo_version.set(true);
  expect(await reads('offline', 5000)).toBe(0);
  config.stop();
});

test('a pause keeps the calves of whoever is logged in', async () => {
  const { config, dataHandler, login, report } = device({ kind: 'ios' });
  const save = vi.spyOn(dataHandler, 'saveCalvesListIso').mockResolvedValue();
  config.start();
  await wait(0);
  report('pause');
  expect(save).not.toHaveBeenCalled();
  vi.spyOn(login, 'getUserLoggedIn').mockReturnValue(true);
  report('pause');
  expect(save).toHaveBeenCalledExactlyOnceWith(true);
  config.stop();
});

test('the device shows notifications from 5 s after the app came back and is online', async () => {
  const { config, dataHandler, login, report, asked } = device({ kind: 'ios' });
  const online = vi.spyOn(login, 'getOnlineState').mockReturnValue('LOGGED_IN_OFFLINE');
  const settings = { notification_display: true };
  vi.spyOn(dataHandler, 'getSettings').mockReturnValue(settings);
  const shows = () => {
    asked.length = 0;
    config.showSystemNotification('Alarm', 'Calf 12');
    return asked.some(({ what }) => what === 'notice');
  };
  config.start();
  await wait(60_000);
  expect(shows()).toBe(false);
  report('pause');
  report('resume');
  await wait(60_000);
  expect(shows()).toBe(false);
  dataHandler.sendMessageCallback('EVENT_ONLINE');
  await wait(4999);
  expect(shows()).toBe(false);
  await wait(1);
  expect(shows()).toBe(true);
  settings.notification_display = false;
  expect(shows()).toBe(false);
  settings.notification_display = true;
  online.mockReturnValue('LOGGED_IN_ONLINE');
  report('resume');
  await wait(4999);
  report('pause');
  await wait(60_000);
  expect(shows()).toBe(false);
  config.stop();
});
