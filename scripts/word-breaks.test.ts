import { expect, test } from 'vitest';
import { wordBreaks } from './word-breaks.ts';

test.each<[string, string[], string, string[]]>([
  // Never a few letters alone at an end.
  ['de', ['Die Gewichtsgruppen', 'aktivieren'], '', ['Gewichts|gruppen', 'akti|vieren']],
  ['de', ['Tränkeautomat'], 'Tränke|auto|mat', ['Tränke|auto|mat']],
  ['en', ['Short words', 'concentrate, concentrate'], '', ['con|cen|trate']],
  ['se', ['temperatur'], '', ['tem|pe|ratur']],
  ['jp', ['abcdefghijklmnop'], '', []],
])('%s: the long words of %j break, with %j known, as %j', (language, texts, known, expected) => {
  expect(wordBreaks(language, texts, known)).toEqual(expected);
});
