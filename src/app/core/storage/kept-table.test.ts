import { signal } from '@angular/core';
import { expect, test } from 'vitest';
import { KeptTable } from './kept-table';

test('what a device has no room for is there again when its user comes back, and nobody else meets it', async () => {
  const owner = signal('farmer');
  const kept = {
    read: () => Promise.resolve(new Map()),
    keep: () => Promise.resolve(false),
    drop: () => Promise.resolve(true),
  };
  const table = new KeptTable(kept, 'checks', owner, String);
  expect(await table.keep('1', 'ill')).toBe(false);
  const found = [];
  for (const user of ['', 'helper', 'farmer']) {
    owner.set(user);
    await table.read();
    found.push([...table.all().values()]);
  }
  expect(found).toEqual([[], [], ['ill']]);
  await table.drop('1');
  owner.set('');
  owner.set('farmer');
  expect(table.all().size).toBe(0);
});
