import { expect, test } from 'vitest';
import { hostInUrl, isServerAddress } from './server-address';

test.each([
  'velmora',
  'Farm-Server.local',
  'localhost',
  '192.168.0.17',
  '::1',
  'fe80::1:22',
  '::ffff:10.0.0.1',
])('%s is the address of a server', (text) => {
  expect(isServerAddress(text)).toBe(true);
  expect(URL.canParse(`ws://${hostInUrl(text)}:2105`)).toBe(true);
});

test.each([
  '',
  ' ',
  'farm server',
  ' velmora',
  'velmora:2105',
  'velmora/path',
  'user@velmora',
  'ws://velmora',
  'a..b',
  '.velmora',
  '192.168.0.256',
  '192.168.17',
  '192.168.0.017',
  '1:2',
  '[::1]',
  'fe80::1%eth0',
  'velmora#',
])('"%s" is none', (text) => expect(isServerAddress(text)).toBe(false));
