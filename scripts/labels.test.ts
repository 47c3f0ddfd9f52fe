import { expect, test } from 'vitest';
import { allLanguages, mergeAreas, misfits, repeated, untranslated, usedKeys } from './labels.ts';

test('a key in two areas of one language is refused with both places', () => {
  const areas = { 'en/calf.json': { name: 'Name' }, 'en/farm.json': { name: 'Farm' } };
  expect(() => mergeAreas(areas)).toThrow('"name" stands in both en/calf.json and en/farm.json');
});

test('a key that stands twice in one file is found', () => {
  expect(repeated('{\n  "ok": "OK",\n  "no": "No",\n  "ok": "Fine"\n}')).toEqual(['ok']);
});

test('a text without a translation is shown in English, one with it is not', () => {
  const { en, de, bg } = allLanguages();
  expect(Object.keys(bg ?? {}).sort()).toEqual(Object.keys(en ?? {}).sort());
  expect(bg?.['log_out']).toBe(en?.['log_out']);
  expect(de?.['log_out']).not.toBe(en?.['log_out']);
});

test.each([
  ["this.labels.getLabel('ok')", ['ok']],
  ['getExtLabel("calf.count", { n: 3 })', ['calf.count']],
  ["{{ label('ok') }} <b [title]=\"'cancel' | label\">", ['ok', 'cancel']],
  ["label(\n  'long',\n)", ['long']],
  ['label(key) + label(`group.${name}`)', []],
  ["(isOn() ? 'on' : 'off') | label", ['on', 'off']],
  ["mylabel('no') || 'no' | labels", []],
  ["getLabel(is('on') && state === 'no' ? 'yes' : name ?? 'none')", ['yes', 'none']],
  ["getExtLabel('age', old ? 'no' : days)", ['age']],
  ["{ header: 'caution', content: '', type: 'no', ok_button: key }", ['caution']],
  ["{ text: 'loading', picture: 'no' }", ['loading']],
  ['<app-ov-select headline="farm" id="no" />', ['farm']],
])('%j uses the labels %j', (source, keys) => {
  expect(usedKeys(source)).toEqual(keys);
});

test('a translation takes as many values as the English text', () => {
  const english = { age: '%VALUE% days', ok: 'OK', range: '%VALUE% to %VALUE%' };
  expect(misfits(english, { age: 'Tage', range: '%VALUE% bis %VALUE%' })).toEqual(['age']);
});

test('a text that is missing or still English is none of the language, unless it is meant so', () => {
  const english = { calf: 'Calf', ok: 'OK', pen: 'Pen', save: 'Save' };
  expect(untranslated(english, { calf: 'Kalb', ok: 'OK', save: 'Save' }, ['ok'])).toEqual([
    'pen',
    'save',
  ]);
});
