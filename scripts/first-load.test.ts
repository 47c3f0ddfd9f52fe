import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { firstLoadSize } from './first-load.ts';

test('the first load holds what the page imports at once, each file once, and no lazy page', () => {
  const folder = mkdtempSync(join(tmpdir(), 'first-load-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const first = {
    'index.html':
      '<link rel="modulepreload" href="a.js"><link rel="stylesheet" href="s.css"><script src="main.js" type="module"></script>',
    'main.js': 'import{x}from"./a.js";import"./b.js";const page=()=>import("./lazy.js");',
    'a.js': 'export{x}from"./b.js";',
    'b.js': 'export const x=1;',
    's.css': 'body{margin:0}',
  };
  const files = { ...first, 'lazy.js': 'export const page=1;' };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text);

  const expected = Object.values(first).reduce((sum, text) => sum + gzipSync(text).length, 0);
  expect(firstLoadSize(folder)).toBe(expected);
});
