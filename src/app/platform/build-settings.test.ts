import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { loadBuildSettings, readBuildSettings } from './build-settings';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

test('a setting that makes no sense keeps its default', () => {
  const defaults = readBuildSettings(undefined);
  expect(defaults).toMatchObject({ environment: 'VELMORA.LOCAL', local_port: 2105 });
  expect(readBuildSettings({ easy_key: defaults.easy_key })).toEqual(defaults);
  const senseless = {
    environment: 'VELMORA.MOON',
    easy_key: 'short',
    local_port: '80',
    service_user_name: '',
    test_client: 'yes',
    other: 1,
  };
  expect(readBuildSettings(senseless)).toEqual(defaults);
  expect(readBuildSettings([])).toEqual(defaults);
  const wanted = {
    environment: 'VELMORA.NET',
    test_client: true,
    relay_url: 'wss://relay.example',
  };
  expect(readBuildSettings(wanted)).toEqual({ ...defaults, ...wanted });
});

test.each([
  [
    'a network that fails for a moment',
    [undefined, '{"environment":"VELMORA.NET"}'],
    'VELMORA.NET',
  ],
  [
    'a server that is overloaded for a moment',
    [503, '{"environment":"VELMORA.NET"}'],
    'VELMORA.NET',
  ],
  ['a server without the file', [404], 'VELMORA.LOCAL'],
  ['a page in place of the file', ['<!doctype html>'], 'VELMORA.LOCAL'],
  ['no network at all', [undefined, undefined, undefined], 'VELMORA.LOCAL'],
])('with %s the environment is found', async (_, answers, environment) => {
  const fetch = vi.fn(() => {
    const answer = answers[fetch.mock.calls.length - 1];
    if (!answer) return Promise.reject(new TypeError());
    const isText = typeof answer === 'string';
    return Promise.resolve(isText ? new Response(answer) : new Response('', { status: answer }));
  });
  vi.stubGlobal('fetch', fetch);
  const loading = loadBuildSettings();
  await vi.advanceTimersByTimeAsync(10_000);
  expect((await loading).environment).toBe(environment);
  expect(fetch).toHaveBeenCalledTimes(answers.length);
});
