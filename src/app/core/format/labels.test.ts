import { expect, it, test } from 'vitest';
import { builtInLabels } from './built-in-labels';
import { Labels } from './labels';

const unfilled = 'Value must be between %VALUE% and %VALUE%.';

function labels(): Labels {
  const table = new Labels();
  table.use({ ...builtInLabels, empty: '', one: 'Box %VALUE%', two: '%VALUE% or %VALUE%' });
  return table;
}

test('a label without text shows its key', () => {
  expect(new Labels().get('ok')).toBe('Ok');
  const shown = ['farm_name', 'constructor', 'empty'].map((key) => [
    labels().get(key),
    labels().getIfPresent(key),
  ]);
  expect(shown).toEqual([
    ['farm_name (n.t.)', ''],
    ['constructor (n.t.)', ''],
    ['empty (n.t.)', 'empty (n.t.)'],
  ]);
});

test('another language replaces the whole table', () => {
  const table = labels();
  table.use({ ok: 'OK', broken: 5 as unknown as string });
  expect(['ok', 'save', 'broken'].map((key) => table.get(key))).toEqual([
    'OK',
    'save (n.t.)',
    'broken (n.t.)',
  ]);
});

test.each([
  ['limit_input', [1, 10], 'Value must be between 1 and 10.'],
  ['limit_input', [[1, 10, 99]], 'Value must be between 1 and 10.'],
  ['limit_input', [1], `Parameter Fehler: 1 - ${unfilled}`],
  ['limit_input', [[1]], `Parameter Fehler: [1] - ${unfilled}`],
  ['limit_input', [], `Parameter Fehler:  - ${unfilled}`],
  ['ok', [5], 'Parameter Fehler: 5 - Ok'],
  ['ok', [], 'Ok'],
  ['missing', [1, 2, 3], 'missing (n.t.)'],
  ['one', [[]], 'Box '],
  ['one', [null], 'Box '],
  ['one', ['<b>$&</b>'], 'Box <b>$&</b>'],
  ['two', ['%VALUE%', 'b'], '%VALUE% or b'],
  ['two', ['ok', 'save', 'is_label'], 'Ok or Save'],
])('%s filled with %j reads "%s"', (key, values, text) => {
  expect(labels().getFilled(key, values)).toBe(text);
});

it.each([
  ['no reference, {{ neither', 'no reference, {{ neither'],
  ['{{ok}}{{save}}!', 'OkSave!'],
  ['{{limit_input@@0@@5}}', 'Value must be between 0 and 5.'],
  ['{{limit_input@@0}}', `Parameter Fehler: "0" - ${unfilled}`],
  ['{{two@@ok@@is_label}}', 'ok or is_label'],
  ['{{one@@{{ok}}', 'Box {{ok'],
  ['a{{empty}}b', 'ab'],
  ['{{missing@@1}}', '-->missing<--'],
])('expands %j to %j', (text, expanded) => {
  expect(labels().expand(text)).toBe(expanded);
});
