import { expect, test } from 'vitest';
import { merge } from './merge';

/** Each item is a letter, its key, and a figure that can change. */
test.each([
  // base, mine, theirs, merged
  ['both add', 'a1 b1', 'a1 b1 m1', 'a1 b1 t1', 'a1 b1 m1 t1'],
  ['each changes another one', 'a1 b1', 'a2 b1', 'a1 b3', 'a2 b3'],
  ['both change one', 'a1', 'a2', 'a3', 'a2'],
  ['they delete what I left alone', 'a1 b1', 'a1 b2', 'b1', 'b2'],
  ['they delete what I have changed', 'a1 b1', 'a2 b1', 'b1', 'a2 b1'],
  ['I delete what they have changed', 'a1 b1', 'b1', 'a2 b1', 'b1'],
  ['they arrange, I add', 'a1 b1 c1', 'a1 m1 b1 c1', 'c1 a1 b1', 'c1 a1 m1 b1'],
  ['I arrange, they add', 'a1 b1 c1', 'c1 b1 a1', 'a1 t1 b1 c1', 'c1 b1 a1 t1'],
  ['a key stands twice', 'a1 a2', 'a1 a2 m1', 'a1 a2 t1', 'a1 a2 m1 t1'],
])('two people edit a list: %s', (_, base, mine, theirs, merged) => {
  const items = (text: string) => text.split(' ');
  const keyOf = (item: unknown) => String(item).slice(0, 1);
  const entry = { value: items(mine), base: items(base) };
  expect(merge(entry, items(theirs), { keyOf }).value).toEqual(items(merged));
});
