import { randomBytes } from 'node:crypto';
import { deflateSync } from 'node:zlib';
import { strToU8, zlibSync } from 'fflate';
import { expect, test } from 'vitest';
import { unpack } from './unpack';

const pack = (text: string) => Buffer.from(zlibSync(strToU8(text))).toString('base64');

test('a long text comes back whole, also where a character lies across two portions', () => {
  const names = Array.from({ length: 20_000 }, (_, at) => `Kälbchen №${Math.sin(at)} 🐄`);
  expect(unpack(pack(JSON.stringify(names)))).toEqual(names);
});

test('a large file comes whole', () => {
  const file = randomBytes(18_000_000).toString('base64');
  const packed = deflateSync(JSON.stringify({ file }), { level: 1 }).toString('base64');
  // Compared by hand, as a failing `toEqual` would print both.
  expect((unpack(packed) as { file: string }).file === file).toBe(true);
});

test.each([
  ['is cut short', pack('[1,2,3]').slice(0, -12)],
  ['swells from 40 kB to 40 MB', pack(`${' '.repeat(40_000_000)}1`)],
])('a text that %s is refused', (_, text) => {
  expect(() => unpack(text)).toThrow();
});
