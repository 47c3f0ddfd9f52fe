import { spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, resolve } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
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

/** What the check says of a small project: its exit code, its words, and the German texts it made. */
function check(changes: Record<string, string> = {}) {
  const project = mkdtempSync(join(tmpdir(), 'labels-'));
  onTestFinished(() => rmSync(project, { recursive: true }));
  const files = {
    'labels/languages.json': '["en", "de", "cs", "pl"]',
    'labels/untranslated.json': '{ "every": [], "de": ["ok"], "cs": ["ok"], "pl": [] }',
    'labels/en/all.json': '{ "age": "%VALUE% days", "ok": "OK", "save": "Save" }',
    'labels/de/all.json': '{ "age": "%VALUE% Tage", "ok": "OK", "save": "Speichern" }',
    'labels/cs/all.json': '{ "age": "%VALUE% dní", "ok": "OK", "save": "Uložit" }',
    'labels/pl/all.json': '{ "age": "%VALUE% dni", "ok": "Dobrze", "save": "Zapisz" }',
    'src/page.ts': "label('save')",
    ...changes,
  };
  for (const [file, text] of Object.entries(files)) {
    mkdirSync(join(project, dirname(file)), { recursive: true });
    writeFileSync(join(project, file), text);
  }
  const script = resolve('scripts/labels.ts');
  const run = spawnSync(process.execPath, [script], { cwd: project, encoding: 'utf8' });
  const german = readFileSync(join(project, 'generated/assets/label/de.json'), 'utf8');
  return { ...run, german: JSON.parse(german) as Record<string, string> };
}

test('what waits for its translation is shown in English and listed by language, and fails nothing', () => {
  expect(check()).toMatchObject({ status: 0, stdout: '', stderr: '' });
  const { status, stdout, german } = check({
    'labels/de/all.json': '{ "age": "", "ok": "OK" }',
    'labels/cs/all.json': '{ "ok": "OK" }',
    'labels/pl/all.json': '{ "age": "%VALUE% dni", "ok": "Dobrze", "save": "Save" }',
  });
  expect(status).toBe(0);
  expect(german).toMatchObject({ age: '%VALUE% days', save: 'Save' });
  expect(stdout.split('\n').slice(1, -1)).toEqual(['  de, cs: age, save', '  pl: save']);
});

test('a lost place for a value, an unknown key and a doubled one fail', () => {
  const { status, stderr } = check({
    'labels/pl/all.json': '{ "age": "dni", "ok": "Dobrze", "save": "Zapisz" }',
    'labels/cs/all.json': '{ "age": "%VALUE% dní", "ok": "OK", "sve": "Uložit" }',
    'labels/de/all.json': '{\n"age": "%VALUE% Tage",\n"save": "Sichern",\n"save": "Speichern"\n}',
    'src/page.ts': "label('sav')",
  });
  expect(status).toBe(1);
  expect(stderr.trim().split('\n')).toEqual([
    expect.stringContaining('label "sav" is missing'),
    expect.stringContaining('two texts for "save"'),
    expect.stringContaining('cs: "sve" is missing'),
    expect.stringContaining('"age" takes another number of values'),
  ]);
});
