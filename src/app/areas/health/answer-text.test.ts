import { expect, test } from 'vitest';
import { testMeasures } from '../../testing/test-measures';
import { answerText } from './answer-text';

test.each([
  ['38.5 °C – 39.5°C', 11, '101.3 °F – 103.1°F'],
  ['37,7–38,5 °C', 11, '99,9–101,3 °F'],
  ['> 40 °C', 11, '> 104 °F'],
  ['> 40 °C', 13, '> 40 °C'],
  ['38,5 °C – 39,5 °C', 13, '38,5 °C – 39,5 °C'],
  // Nobody is logged in.
  ['> 40 °C', undefined, '> 40 °C'],
  ['More than 10 times', 11, 'More than 10 times'],
])('"%s" is read in unit %s as "%s"', (text, temp, read) => {
  const converters = { getLabel: () => text, measures: testMeasures({ temp }) };
  expect(answerText(converters, 'temp_1')).toBe(read);
});
