// Merges labels/<language>/<subject>.json into the one file per language that the app loads.
// Run as a program it also fails for every label that the code or a translation has and English lacks,
// that a file has twice, or whose translation takes another number of values, and lists what waits for a
// translation.
import { globSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { wordBreaks } from './word-breaks.ts';

type Labels = Record<string, string>;

const output = 'generated/assets/label';

function readJson<T>(file: string): T {
  return JSON.parse(readFileSync(file, 'utf8')) as T;
}

/** All texts of one language. A key that two areas define is an error. */
export function mergeAreas(areas: Record<string, Labels>): Labels {
  const owner = new Map<string, string>();
  const merged: Labels = {};
  for (const [area, labels] of Object.entries(areas)) {
    for (const [key, text] of Object.entries(labels)) {
      const other = owner.get(key);
      if (other) throw new Error(`Label "${key}" stands in both ${other} and ${area}`);
      owner.set(key, area);
      merged[key] = text;
    }
  }
  return merged;
}

function readLanguage(language: string): Labels {
  const files = globSync(`labels/${language}/*.json`).sort();
  if (files.length === 0) throw new Error(`labels/${language} has no texts`);
  return mergeAreas(Object.fromEntries(files.map((file) => [file, readJson<Labels>(file)])));
}

/** The texts of every language. Until one is translated it is shown in English. */
export function allLanguages(): Record<string, Labels> {
  const english = Object.entries(readLanguage('en'));
  const languages = readJson<string[]>('labels/languages.json');
  return Object.fromEntries(
    languages.map((language) => {
      const own = readLanguage(language);
      const borrowed = Object.fromEntries(english.filter(([key]) => !own[key]));
      const word_breaks = [...breaksOf('en', borrowed), ...breaksOf(language, own)].join(' ');
      return [language, { ...own, ...borrowed, word_breaks }];
    }),
  );
}

const breaksOf = (language: string, { word_breaks, ...texts }: Labels) =>
  wordBreaks(language, Object.values(texts), word_breaks);

export function writeLabels(): void {
  const languages = allLanguages();
  mkdirSync(output, { recursive: true });
  writeChanged('languages.json', Object.keys(languages));
  for (const [language, labels] of Object.entries(languages)) {
    writeChanged(`${language}.json`, labels);
  }
}

/** Leaves an equal file alone, as another build may be reading it. */
function writeChanged(name: string, content: unknown): void {
  const file = join(output, name);
  const text = JSON.stringify(content);
  if (globSync(file).length === 0 || readFileSync(file, 'utf8') !== text) writeFileSync(file, text);
}

/** The first argument of a call, with the literals that it may choose between. */
const call = /\b(?:getLabel|getExtLabel|label)\(((?:[^(),]|\([^()]*\))*)/g;
const choice = /(?:^|[?:|])\s*(['"`])([^'"`$]+)\1(?!\s*[!=]=)/g;
const pipe = /(['"`])([^'"`$]+)\1\s*\|\s*label\b/g;
const pipedChoice = /\(((?:[^()]|\([^()]*\))*)\)\s*\|\s*label\b/g;
/** Dialogs, menus, columns and waits name their texts in fields, and selects in their headline. */
const field =
  /\b(?:(?:header|content|text|ok_button|cancel_button|label): *|headline=)(['"])(\w+)\1/g;

/** The label keys that a source file or template names literally. */
export function usedKeys(source: string): string[] {
  const keys = (text: string, pattern: RegExp) =>
    Array.from(text.matchAll(pattern), ([, , key]) => key ?? '');
  const chosen = [call, pipedChoice].flatMap((pattern) =>
    Array.from(source.matchAll(pattern), ([, argument]) => keys(argument ?? '', choice)),
  );
  return [...chosen.flat(), ...keys(source, pipe), ...keys(source, field)];
}

/** Keys that a file has twice: whoever reads it gets the second text, wherever he wanted the first. */
export function repeated(file: string): string[] {
  const keys = Array.from(file.matchAll(/^ *"([^"]+)":/gm), ([, key = '']) => key);
  return keys.filter((key, at) => keys.indexOf(key) < at);
}

/** The keys whose text takes another number of values than the English one. An empty one only waits. */
export function misfits(english: Labels, other: Labels): string[] {
  const values = (text = '') => text.split('%VALUE%').length;
  return Object.keys(other).filter(
    (key) => other[key] && values(other[key]) !== values(english[key]),
  );
}

/** What is written as in English on purpose: names and units everywhere, some words in one language. */
type SameAsEnglish = Readonly<Record<string, readonly string[]>>;

/** Keys without a text of this language. Texts that are still English are such, unless it is meant. */
export function untranslated(english: Labels, own: Labels, meant: readonly string[]): string[] {
  const isMeant = new Set([...meant, 'word_breaks']);
  return Object.keys(english).filter((key) => {
    return !isMeant.has(key) && (!own[key] || own[key] === english[key]);
  });
}

if (import.meta.main) {
  writeLabels();
  const english = readLanguage('en');
  // Tests name what people type.
  const sources = globSync('src/**/*.{ts,html}').filter(
    (file) => !/\.test\.ts$|[\\/]testing[\\/]/.test(file),
  );
  const missing = sources.flatMap((file) =>
    usedKeys(readFileSync(file, 'utf8'))
      .filter((key) => !Object.hasOwn(english, key))
      .map((key) => `${file}: label "${key}" is missing in labels/en`),
  );
  const twice = globSync('labels/*/*.json').flatMap((file) =>
    repeated(readFileSync(file, 'utf8')).map((key) => `${file} has two texts for "${key}"`),
  );
  const misfitting = readJson<string[]>('labels/languages.json').flatMap((language) => {
    const own = readLanguage(language);
    const unknown = Object.keys(own).filter((key) => !Object.hasOwn(english, key));
    return [
      ...unknown.map((key) => `labels/${language}: "${key}" is missing in labels/en`),
      ...misfits(english, own).map(
        (key) => `labels/${language}: "${key}" takes another number of values than in labels/en`,
      ),
    ];
  });
  const faults = new Set([...missing, ...twice, ...misfitting]);
  for (const fault of faults) console.error(fault);
  if (faults.size > 0) process.exitCode = 1;
  // A language that has its list there is whole, apart from what is new. A new text mostly waits in
  // all of them, so languages that wait for the same share a line.
  const { every = [], ...whole } = readJson<SameAsEnglish>('labels/untranslated.json');
  const waiting = Map.groupBy(Object.entries(whole), ([language, meant]) =>
    untranslated(english, readLanguage(language), [...every, ...meant]).join(', '),
  );
  waiting.delete('');
  if (waiting.size > 0) console.log('Shown in English until they are translated:');
  for (const [keys, languages] of waiting) {
    console.log(`  ${languages.map(([language]) => language).join(', ')}: ${keys}`);
  }
}
