import { signal } from '@angular/core';
import { expect, test, vi } from 'vitest';
import { Changes } from '../store/changes';
import { draftOf, type DraftOptions } from './draft';

interface Filter {
  name: string;
  value: number;
  color?: string;
}

const theirs: Filter = { name: 'theirs', value: 1 };

interface Feeder {
  name?: string;
  limit: number;
  curve: number[];
  filters: Filter[];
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
  tell({ limit: 7 });
  expect(draft.value()).toMatchObject({ name: 'Mine', limit: 7 });
  expect(await draft.toSave()).toMatchObject({ name: 'Mine', limit: 7 });
  tell({ name: 'Theirs' });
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

test('what is typed while the rest is being sent is not on its way', async () => {
  const { draft } = open();
  draft.change({ limit: 5 });
  await draft.toSave();
  draft.isBeingSent.set(true);
  expect(draft.isOnItsWay()).toBe(true);
  draft.change({ name: 'Typed on' });
  expect(draft.isOnItsWay()).toBe(false);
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

test('what others have changed is overwritten only by whoever has read it', async () => {
  const tell = ({ name = '', limit, curve }: Feeder) =>
    [
      ['name', name],
      ['limit', `${limit} l`],
      ['curve', curve.join('-')],
    ] as const;
  const { draft, tell: told, ask } = open({ tell });
  draft.change({ curve: [1, 9], limit: 5 });
  told({ curve: [1, 2], name: 'Theirs' });
  expect(await draft.toSave()).toEqual({ ...draft.value(), curve: [1, 9], limit: 5 });
  expect(ask).not.toHaveBeenCalled();

  told({ curve: [4, 4], limit: 7 });
  draft.change({ curve: [1, 8] });
  expect(await draft.toSave()).toBeUndefined();
  expect(ask).toHaveBeenCalledExactlyOnceWith([
    { name: 'limit', mine: '5 l', theirs: '7 l' },
    { name: 'curve', mine: '1-8', theirs: '4-4' },
  ]);
  // While he reads, the farm goes on.
  ask.mockImplementationOnce(() => (told({ limit: 8 }), Promise.resolve(true)));
  ask.mockResolvedValue(true);
  expect(await draft.toSave()).toMatchObject({ curve: [1, 8], limit: 5 });
  expect(ask).toHaveBeenLastCalledWith([{ name: 'limit', mine: '5 l', theirs: '8 l' }]);
  await draft.toSave();
  expect(ask).toHaveBeenCalledTimes(3);
});

test('what is typed back follows the farm again, and what was saved here is nobody else’s', async () => {
  const { draft, tell, ask } = open();
  draft.change({ limit: 5 });
  tell({ limit: 7 });
  draft.change({ limit: 1 });
  expect(draft.hasChanges()).toBe(false);
  expect(draft.value()?.limit).toBe(7);

  draft.change({ limit: 8 });
  await draft.toSave();
  draft.change({ limit: 9 });
  draft.saved({ limit: 8 });
  tell({ limit: 8 });
  expect(await draft.toSave()).toMatchObject({ limit: 9 });
  expect(ask).not.toHaveBeenCalled();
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

test('lists whose items have a key are merged, each item part by part', async () => {
  const { draft, tell, ask } = open({ keys: { filters: ({ name }) => name } });
  const change = (part: Partial<Filter>) =>
    draft.change({ filters: draft.value()?.filters.map((filter) => ({ ...filter, ...part })) });
  change({ value: 2 });
  tell({ filters: [{ name: 'old', value: 1, color: 'red' }, theirs] });
  draft.change({ filters: [...(draft.value()?.filters ?? []), { name: 'mine', value: 1 }] });
  const merged = [{ name: 'old', value: 2, color: 'red' }, theirs, { name: 'mine', value: 1 }];
  expect((await draft.toSave())?.filters).toEqual(merged);
  expect(ask).not.toHaveBeenCalled();

  // An item that they have deleted and I have changed, or the other way round, is a question.
  tell({ filters: [theirs] });
  expect((await draft.toSave())?.filters).toBeUndefined();
  draft.drop();
  draft.change({ filters: [] });
  tell({ filters: [{ ...theirs, value: 3 }] });
  await draft.toSave();
  expect(ask).toHaveBeenCalledTimes(2);
});
