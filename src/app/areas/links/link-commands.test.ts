import { expect, test } from 'vitest';
import { linkManualAddress } from './link-commands';

test.each([
  ['de', 'a&b=#c', 'https://links.example/velmora_link/de/index.php?hash=a%26b%3D%23c'],
  ['fr', 'abc', 'https://links.example/velmora_link/en/index.php?hash=abc'],
])('the manual for a farm in %s opens with its whole key %s', (language, hash, address) => {
  expect(linkManualAddress('links.example', language, hash)).toBe(address);
});
