import { expect, test } from 'vitest';
import { mergeAreas, usedKeys } from './labels.ts';

test('a key in two areas of one language is refused with both places', () => {
  const areas = { 'en/calf.json': { name: 'Name' }, 'en/farm.json': { name: 'Farm' } };
  expect(() => mergeAreas(areas)).toThrow('"name" stands in both en/calf.json and en/farm.json');
});

test.each([
  ["this.labels.getLabel('ok')", ['ok']],
  ['getExtLabel("calf.count", { n: 3 })', ['calf.count']],
  ["{{ label('ok') }} <b [title]=\"'cancel' | label\">", ['ok', 'cancel']],
  ["label(\n  'long',\n)", ['long']],
  ['label(key) + label(`group.${name}`)', []],
  ["mylabel('no') || 'no' | labels", []],
])('%j uses the labels %j', (source, keys) => {
  expect(usedKeys(source)).toEqual(keys);
});
