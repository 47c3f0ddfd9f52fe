import { expect, test } from 'vitest';
import { findIn } from './source';

test('a search marks every place, whatever its signs mean elsewhere', () => {
  const text = '{"text": "Half (50 %) or HALF"}';
  const found = (words: string) =>
    findIn(text, words)
      .filter(({ isFound }) => isFound)
      .map((piece) => piece.text);
  expect(found('half')).toEqual(['Half', 'HALF']);
  expect(found('(50 %)')).toEqual(['(50 %)']);
  expect(found('.*')).toEqual([]);
  expect(
    findIn(text, 'a')
      .map((piece) => piece.text)
      .join(''),
  ).toBe(text);
});
