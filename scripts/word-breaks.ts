// Finds where the long words of the app's texts may break. Only some browsers know that themselves,
// and the desktop shell does not.
import { createRequire } from 'node:module';
import { languageTag } from '../src/app/core/format/languages.ts';

interface Hyphenator {
  hyphenateSync: (text: string, options: object) => string;
}

const require = createRequire(import.meta.url);
/** Their words break anywhere. */
const withoutSyllables = ['jp', 'zh'];
const shortest = 10;

/**
 * The long words of a language with their breaks, such as "Gewichts|grup|pen". Those in `known` break
 * as they say there, where the rules of the language do not find the parts of a word.
 */
export function wordBreaks(language: string, texts: readonly string[], known = ''): string[] {
  if (withoutSyllables.includes(language)) return [];
  const { hyphenateSync } = require(`hyphen/${languageTag(language)}`) as Hyphenator;
  const found = new Set(texts.join(' ').match(new RegExp(`\\p{L}{${shortest},}`, 'gu')));
  const words = known.split(' ').filter(Boolean);
  for (const word of words) found.delete(word.replaceAll('|', ''));
  const broken = Array.from(found, (word) =>
    withoutStubs(hyphenateSync(word, { hyphenChar: '|', minWordLength: shortest })),
  );
  return [...words, ...broken.filter((word) => word.includes('|'))];
}

/** No few letters are left alone at an end of a word, and no single one within it. */
function withoutStubs(word: string): string {
  return word.replace(/^(.{1,2})\||\|(.{1,3})$|\|(.)(?=\|)/gu, '$1$2$3');
}
