import { signal } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { Changes } from '../store/changes';
import { draftOf, type DraftOptions } from './draft';

interface Feeder {
  name?: string;
  limit: number;
  curve: number[];
  filters: { name: string; value: number }[];
  tags?: { country: string; digits: number };
}

/** A store like those of the app: it changes its records in place. */
function open(options: DraftOptions<Feeder> = {}) {
  const changes = new Changes();
  const records: Record<string, Feeder> = {
    a: { name: 'A', limit: 1, curve: [1, 2], filters: [{ name: 'old', value: 1 }] },
    b: { name: 'B', limit: 2, curve: [], filters: [] },
  };
  const id = signal('a');
  const ask = vi.fn(() => Promise.resolve(false));
  const source = () => (changes.watch(), records[id()]);
  const draft = draftOf(source, { id, ...options }, ask);
  return {
    draft,
    id,
    ask,
    records,
    tell: (part?: Partial<Feeder>) => {
      if (part) Object.assign(records['a'] ?? {}, structuredClone(part));
      else delete records['a'];
      changes.tell();
    },
  };
}

test('what was touched stays, and everything else follows the store', async () => {
  const { draft, tell } = open();
  draft.change({ name: 'Mine' });
  tell({ name: 'Theirs', limit: 7 });
  expect(draft.value()).toMatchObject({ name: 'Mine', limit: 7 });
  expect(await draft.toSave()).toMatchObject({ name: 'Mine', limit: 7 });
  draft.change({ name: 'Theirs' });
  expect(draft.hasChanges()).toBe(false);
  tell({ name: 'Newer' });
  expect(draft.value()?.name).toBe('Newer');
  tell({ name: undefined });
  expect(draft.value()?.name).toBeUndefined();
});

test('a store that repeats itself changes nothing that a page draws', () => {
  const { draft, tell } = open();
  draft.change({ limit: 5 });
  const before = draft.value();
  tell({ curve: [1, 2] });
  expect(draft.value()).toBe(before);
  tell({ name: 'New' });
  expect(draft.value()?.curve).toBe(before?.curve);
});

test('what a machine has taken stays on show until the store tells something newer', async () => {
  const { draft, tell } = open();
  draft.change({ limit: 5, name: 'Mine' });
  await draft.toSave();
  draft.change({ name: 'Typed on' });
  draft.saved({ limit: 5, name: 'Mine' });
  expect(draft.value()).toMatchObject({ limit: 5, name: 'Typed on' });
  draft.change({ name: 'Mine' });
  expect(draft.hasChanges()).toBe(false);
  tell({ curve: [3] });
  expect(draft.value()?.limit).toBe(5);
  tell({ limit: 6 });
  expect(draft.value()?.limit).toBe(6);

  draft.change({ limit: 8 });
  await draft.toSave();
  tell({ limit: 9 });
  draft.saved({ limit: 8 });
  expect(draft.value()?.limit).toBe(9);
});

test('another record empties the form, also for an answer that comes late', async () => {
  const { draft, id } = open();
  draft.change({ name: 'Mine' });
  const sent = await draft.toSave();
  id.set('b');
  expect(draft.value()).toMatchObject({ name: 'B' });
  draft.saved(sent ?? {});
  expect(draft.value()).toMatchObject({ name: 'B' });
  expect(draft.hasChanges()).toBe(false);
});

test('a record that is gone keeps its entries, but is not saved', async () => {
  const { draft, tell } = open();
  draft.change({ name: 'Mine' });
  tell();
  expect(draft.value()).toMatchObject({ name: 'Mine', limit: 1 });
  expect(draft.isThere()).toBe(false);
  expect(await draft.toSave()).toBeUndefined();
});

test('what is edited whole is never overwritten unasked', async () => {
  const tellCurve = (curve: number[]) => curve.join('-');
  const { draft, tell, ask } = open({ tell: { curve: tellCurve } });
  draft.change({ curve: [1, 9] });
  tell({ curve: [1, 2], limit: 3 });
  expect(await draft.toSave()).toMatchObject({ curve: [1, 9] });
  expect(ask).not.toHaveBeenCalled();

  tell({ curve: [4, 4] });
  draft.change({ curve: [1, 8] });
  expect(await draft.toSave()).toBeUndefined();
  expect(ask).toHaveBeenCalledWith(['4-4']);
  ask.mockResolvedValue(true);
  expect(await draft.toSave()).toMatchObject({ curve: [1, 8] });
  await draft.toSave();
  expect(ask).toHaveBeenCalledTimes(2);
});

test('of a record inside the record the parts that nobody touched follow the store', async () => {
  const { draft, tell } = open();
  tell({ tags: { country: 'DE', digits: 10 } });
  draft.change({ tags: { country: 'DE', digits: 12 } });
  tell({ tags: { country: 'FR', digits: 10 } });
  expect((await draft.toSave())?.tags).toEqual({ country: 'FR', digits: 12 });
  tell({ tags: { country: 'FR', digits: 12 } });
  expect(draft.hasChanges()).toBe(false);
});

test('lists whose items have a key are merged', async () => {
  const { draft, tell } = open({ keys: { filters: ({ name }) => name } });
  draft.change({ filters: [...(draft.value()?.filters ?? []), { name: 'mine', value: 1 }] });
  tell({
    filters: [
      { name: 'old', value: 2 },
      { name: 'theirs', value: 1 },
    ],
  });
  const names = (filters?: Feeder['filters']) => filters?.map(({ name, value }) => name + value);
  expect(names(draft.value()?.filters)).toEqual(['old2', 'mine1', 'theirs1']);
  draft.change({ filters: draft.value()?.filters.filter(({ name }) => name !== 'old') });
  tell({ filters: [{ name: 'old', value: 3 }] });
  expect(names((await draft.toSave())?.filters)).toEqual(['mine1']);
});
