/*
 * Tables of cases pin down how a text becomes a result and a result becomes a message, without a
 * field or a browser. The path is the one that typing takes: accept repairs the text, has check
 * judge what is left and lays the marks of the repair over that verdict, and problemOf turns the
 * outcome into a label key with its values. Values from a record go to check alone, which must
 * leave them as they are. The rule objects are shared by many rows, so a row that needs a variant
 * spreads one into a new object and does not change it.
 */
import { expect, test } from 'vitest';
import { accept, check, problemOf, type InputResult, type InputRules } from './input-rules';

/**
 * Only a strict true counts, so the entry's own `value`, a string or a number, never slips in. The
 * names come in the order in which check writes its fields, because marks spread over them later
 * replace a value without moving its key. That is why the rows say 'error_length warning_length'
 * in this order; moving the fields in check would break them.
 */
const marksOf = (result: InputResult) =>
  Object.entries(result)
    .filter(([, value]) => value === true)
    .map(([name]) => name)
    .join(' ');

const from0to99: InputRules = { type: 'integer', min: 0, max: 99 };
/**
 * A lowest value above 9 makes the first digit too small: '4' must stay, with an error, or 45
 * could never be typed.
 */
const from20to60: InputRules = { type: 'integer', min: 20, max: 60 };
const around0: InputRules = { type: 'integer', min: -100, max: 100 };
/**
 * Both bounds lie below zero. Behind a minus the repair compares with min only, so '-2' survives
 * on its way to '-20' although it is above -5, while '7' is above max and is cut to nothing.
 */
const frost: InputRules = { type: 'integer', min: -20, max: -5 };
const litres: InputRules = { type: 'float', min: 0, max: 20, digits: 1 };
/**
 * For texts the bounds count characters, here 1 to 5, so an empty entry is an error unless
 * may_be_empty is set.
 */
const name: InputRules = { type: 'text', min: 1, max: 5 };
const device: InputRules = { type: 'ascii_text', min: 0, max: 5 };
const mail: InputRules = { type: 'mail', max: 50 };
const ip: InputRules = { type: 'ip' };

// The marks of repair and verdict can meet: '61' exceeds 60 and is cut to '6', which earns the
// warning, and 6 is below 20, which earns the error. '20.5' loses only its last character, as
// '20.' is worth 20 and fits. '-5' becomes '5' without a mark because the sign is dropped before
// the comparison, but in ' -5' the space shields the sign, and nothing is left. 'Bertas' keeps its
// error although 'Berta' is a fitting length, since the marks of the repair have the last word.
test.each<[InputRules, typed: string, text: string, value: string | number, marks: string]>([
  [from0to99, '12a', '12', 12, 'warning_length'],
  [from0to99, '4x5', '45', 45, 'warning_length'],
  [from0to99, '12.7', '12', 12, 'warning_length'],
  [from0to99, '-5', '5', 5, ''],
  [from0to99, '05', '5', 5, ''],
  [from0to99, '0', '0', 0, ''],
  [from0to99, '150', '15', 15, 'warning_length'],
  [from0to99, '', '', NaN, 'error_length'],
  [from20to60, '4', '4', 4, 'error_length'],
  [from20to60, '45', '45', 45, ''],
  [from20to60, '61', '6', 6, 'error_length warning_length'],
  [around0, '-', '-', NaN, 'error_length'],
  [around0, '-150', '-15', -15, 'warning_length'],
  [frost, '-2', '-2', -2, 'error_length'],
  [frost, '-20', '-20', -20, ''],
  [frost, '7', '', NaN, 'error_length warning_length'],
  [litres, '1,5', '1.5', 1.5, ''],
  [litres, '1.', '1.', 1, ''],
  [litres, '.5', '.5', 0.5, ''],
  [litres, '1.55', '1.5', 1.5, 'warning_length'],
  [litres, '1.5+', '1.5', 1.5, 'warning_length'],
  [litres, ' -5', '', NaN, 'error_length warning_length'],
  [litres, '3-4', '3', 3, 'warning_length'],
  [around0, '−5', '-5', -5, ''],
  [litres, '1.5.', '1.5', 1.5, 'warning_length'],
  [litres, '20.5', '20.', 20, 'warning_length'],
  [{ ...litres, digits: 0 }, '7.', '7', 7, 'warning_length'],
  [name, 'Berta', 'Berta', 'Berta', ''],
  [name, 'Bertas', 'Berta', 'Berta', 'error_length warning_length'],
  [device, 'Grüße', 'Gre', 'Gre', 'error_validation'],
  [ip, '192.168,a1.1', '192.168.1.1', '192.168.1.1', 'warning_validation'],
  [ip, '192.168.1.', '192.168.1.', '192.168.1.', 'error_validation'],
])('%o: typing "%s" leaves "%s", worth %s with [%s]', (rules, typed, text, value, marks) => {
  const entry = accept(typed, rules);
  expect(entry.text).toBe(text);
  // toBe compares with Object.is, so a row can expect NaN, which would not equal itself under ===.
  expect(entry.result.value).toBe(value);
  expect(marksOf(entry.result)).toBe(marks);
});

test.each([
  ['0012', '00123', '00123'],
  ['0012', '001 2', '0012'],
  // A sixth digit typed in the middle.
  ['00123', '009123', '00123'],
])('digits: "%s" becomes "%s" by a key, and "%s" stays', (before, typed, text) => {
  // The third argument is what a refused key falls back to. Without it `before` would be '', and
  // the space in '001 2' would empty the field. Zeros in front stay, unlike in an integer.
  expect(accept(typed, { type: 'digits', max: 5 }, before).text).toBe(text);
});

test.each<[InputRules, text: string, value: string | number, marks: string]>([
  [from20to60, '610', 610, 'error_length'],
  [from20to60, '45.0', 45, ''],
  [from20to60, '45.5', 45.5, 'error_length'],
  [{ ...from0to99, forbidden_numbers: [5] }, '5', 5, 'warning_length'],
  [litres, '1e-7', 1e-7, ''],
  [litres, '12.345', 12.345, ''],
  [litres, 'n/a', NaN, 'error_length'],
  [{ ...litres, display_allowed_range: [5, 8] }, '3', 3, 'error_length'],
  [{ ...litres, display_allowed_range: [5, 8] }, '0', 0, ''],
  [name, 'Bertas Kalb', 'Bertas Kalb', 'error_length'],
  [name, '', '', 'error_length'],
  [{ ...name, may_be_empty: true }, '', '', ''],
  [{ ...name, min: 3, may_be_empty: true }, 'Bo', 'Bo', 'error_length'],
  [device, 'Süd', 'Süd', 'error_validation'],
  [ip, '10.0.0.256', '10.0.0.256', 'error_validation'],
  [ip, '1..2.3', '1..2.3', 'error_validation'],
  [ip, '', '', 'error_validation'],
  [{ ...ip, ignore_empty_ip: true }, '', '', ''],
])('%o: a record with "%s" keeps it, worth %s with [%s]', (rules, text, value, marks) => {
  const result = check(text, rules);
  expect(result.value).toBe(value);
  expect(marksOf(result)).toBe(marks);
});

// Several addresses pass only inside a named group that ends with a semicolon; a bare list with a
// comma does not. The last row has 10,000 characters and no @, enough for a pattern that
// backtracks heavily to show in the time the test takes.
test.each([
  ['anna@farm.example', true],
  ["anna.o'neil+calves@farm", true],
  ['"anna b"@[10.0.0.1]', true],
  ['Anna Berg <anna@farm.example>', true],
  ['Barn: anna@farm.example, Bo <bo@farm.example>;', true],
  ['', false],
  ['anna', false],
  ['anna@', false],
  ['anna@farm..example', false],
  ['anna berg@farm.example', false],
  ['änna@farm.example', false],
  ['anna@farm.example, bo@farm.example', false],
  ['a '.repeat(5000), false],
])('the mail address "%s" is valid: %s', (text, valid) => {
  // The mark says the opposite of the column, hence the negation. An empty text is malformed for
  // this type whatever the length rules say; only 'ip' has a switch for that.
  expect(check(text, { type: 'mail' }).error_validation).toBe(!valid);
});

test.each<[InputRules, typed: string, problem: unknown]>([
  [from0to99, '', ['error', 'only_integer', 0, '', 99, '']],
  [{ ...litres, unit: 'l' }, '25', ['warning', 'only_values', 0, '\u00a0l', 20, '\u00a0l']],
  [{ type: 'float', max: 9 }, '', ['error', 'enter_number']],
  [{ ...from0to99, forbidden_numbers: [1, 2] }, '2', ['warning', 'forbidden_numbers', '1, 2']],
  [{ ...from0to99, forbidden_numbers: [1, 2] }, '', ['error', 'only_integer', 0, '', 99, '']],
  [
    { ...litres, display_allowed_range: [5, 8] },
    '3',
    ['error', 'value_must_be_zero_or_inbetween', 5, 8],
  ],
  [name, '', ['error', 'entry_too_long', 1, 5]],
  [{ type: 'text', min: 1 }, '', ['error', 'entry_too_short', 1]],
  [{ ...name, type: 'password' }, '', ['error', 'password_too_long', 1, 5]],
  [device, 'Feeder', ['error', 'limit_input', 0, 5]],
  [device, 'Süd', ['error', 'ascii_error_lbl']],
  [mail, 'anna', ['error', 'mail_valid']],
  [ip, '1.2.3', ['error', 'enter_valid_ip']],
  [ip, '1.2.3.4a', undefined],
  [name, 'Bo', undefined],
])('%o: typing "%s" tells %j', (rules, typed, expected) => {
  // Both calls need the same rules: the result holds only marks and a value, and the bounds in the
  // message are read from the rules again.
  const problem = problemOf(accept(typed, rules).result, rules);
  expect(problem && [problem.style, ...problem.label]).toEqual(expected);
});
