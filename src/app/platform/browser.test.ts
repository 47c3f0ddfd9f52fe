import { afterEach, expect, test, vi } from 'vitest';
import { deviceKinds, openAddress } from './browser';

afterEach(() => void vi.unstubAllGlobals());

test.each([
  ['Mozilla/5.0 (iPhone; CPU iPhone OS 18_0 like Mac OS X)', 5, ['mobile', 'ios', 'iphone']],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 5, ['tablet', 'ios', 'ipad']],
  ['Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)', 0, ['desktop']],
  ['Mozilla/5.0 (Linux; Android 15) Mobile Safari/537.36', 5, ['mobile', 'android']],
  ['Mozilla/5.0 (Linux; Android 15) Safari/537.36', 5, ['tablet', 'android']],
  ['Mozilla/5.0 (Windows NT 10.0; Win64; x64)', 10, ['desktop']],
])('%s with %i touch points', (userAgent, touchPoints, kinds) => {
  expect(deviceKinds(userAgent, touchPoints)).toEqual(kinds);
});

test('only web and mail addresses are opened', () => {
  const open = vi.fn();
  const location = { href: '' };
  vi.stubGlobal('open', open);
  vi.stubGlobal('location', location);
  openAddress('javascript:alert(1)//https://a.example');
  openAddress('data:text/html,https://a.example');
  expect([open.mock.calls, location.href]).toEqual([[], '']);
  openAddress('https://a.example');
  openAddress('mailto:farm@a.example');
  expect(open.mock.calls).toEqual([['https://a.example', '_blank', 'noopener,noreferrer']]);
  expect(location.href).toBe('mailto:farm@a.example');
});
