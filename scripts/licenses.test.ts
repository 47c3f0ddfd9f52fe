import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { completeLicenses } from './licenses.ts';

test('the licenses name also whoever drew the flags, and whose code stands within that of others', () => {
  const folder = mkdtempSync(join(tmpdir(), 'licenses-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const list = join(folder, '3rdpartylicenses.txt');
  writeFileSync(list, 'Package: tslib\n');
  completeLicenses(folder);
  const text = readFileSync(list, 'utf8');
  expect(text).toMatch(/^Package: tslib$/m);
  for (const owner of [
    'Panayiotis Lipiridis',
    'The Apache Software Foundation',
    'Mike Bostock',
    'Vitaly Puzrin',
    'Widget Workshop',
    'Jef Poskanzer',
  ]) {
    expect(text).toMatch(new RegExp(`^Copyright.*${owner}`, 'm'));
  }
  expect(text).not.toMatch(/^const /m);
});
