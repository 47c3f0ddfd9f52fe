import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { expect, onTestFinished, test } from 'vitest';
import { announcePage, firstLoadSize } from './first-load.ts';

const index =
  '<link rel="modulepreload" href="a.js"><link rel="stylesheet" href="s.css"><body><script src="main.js" type="module"></script></body>';
const first = {
  'main.js': 'import{x}from"./a.js";import"./b.js";const page=()=>import("./page-12345678.js");',
  'a.js': 'export{x}from"./b.js";',
  'b.js': 'export const x=1;',
  's.css': 'body{margin:0}',
};
const page = {
  'page-12345678.js': 'import{x}from"./b.js";import"./c.js";const next=()=>import("./next.js");',
  'c.js': 'export const y=2;',
};

const sizeOf = (...texts: string[]) => texts.reduce((sum, text) => sum + gzipSync(text).length, 0);

test('the first load holds what index.html needs at once, each file once, and the page it announces', () => {
  const folder = mkdtempSync(join(tmpdir(), 'first-load-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const files = { 'index.html': index, ...first, ...page, 'next.js': 'export const z=3;' };
  for (const [name, text] of Object.entries(files)) writeFileSync(join(folder, name), text);
  expect(firstLoadSize(folder)).toBe(sizeOf(index, ...Object.values(first)));

  announcePage(folder, 'page');
  const announcing = readFileSync(join(folder, 'index.html'), 'utf8');
  expect(announcing.match(/\w+-12345678.js|\bc.js/g)).toEqual(['page-12345678.js', 'c.js']);
  const all = [announcing, ...Object.values(first), ...Object.values(page)];
  expect(firstLoadSize(folder)).toBe(sizeOf(...all));
  expect(() => announcePage(folder, 'missing')).toThrow('missing');
});
