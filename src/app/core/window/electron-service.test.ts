import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Environment } from '../../platform/build-settings';
import { MemoryStore, testPlatform } from '../../testing/test-platform';
import { testServices } from '../../testing/test-services';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/** The desktop shell as the app meets it: `resized` plays its report of a new window size. */
async function shellAround(store: MemoryStore, environment: Environment = 'VELMORA.APP') {
  const sent: unknown[] = [];
  const handlers: ((value: unknown) => void)[] = [];
  const shell = {
    send: (channel: string, value: unknown) => void sent.push([channel, value]),
    receive: (_: string, handler: (value: unknown) => void) => void handlers.push(handler),
  };
  const platform = { ...testPlatform({ kind: 'desktop', store }), shell };
  const services = testServices({ platform, settings: { environment } });
  const { storage, permissionsService, electronService } = services;
  for (const service of [storage, permissionsService, electronService]) {
    service.initClasses(services);
  }
  await vi.advanceTimersByTimeAsync(0);
  return {
    electronService,
    sent,
    resized: (value: unknown) => handlers.forEach((on) => on(value)),
  };
}

test('the window comes back as it was left', async () => {
  const store = new MemoryStore();
  const first = await shellAround(store);
  expect(first.sent).toEqual([]);
  const set = vi.spyOn(store, 'set');
  for (const width of [1, 2, 3]) {
    first.resized({ width });
    await vi.advanceTimersByTimeAsync(199);
  }
  expect(set).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(1);
  expect(set).toHaveBeenCalledOnce();

  const second = await shellAround(store);
  expect(second.sent).toEqual([['setWindowSettingsToMain', { width: 3 }]]);
  expect((await shellAround(store, 'VELMORA.LOCAL')).sent).toEqual([]);
});

test('links go to the system browser or to a window of the shell', async () => {
  const { electronService, sent } = await shellAround(new MemoryStore());
  electronService.openExternalLink('https://a.example');
  electronService.openInternalLink('https://b.example');
  expect(sent).toEqual([
    ['openExternalLink', { url: 'https://a.example' }],
    ['openInternalLink', { url: 'https://b.example' }],
  ]);
});
