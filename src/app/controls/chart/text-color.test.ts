import { expect, test } from 'vitest';
import { textColor } from './text-color';

test.each([
  ['#003977', '#003977'],
  ['#ffffff', '#737373'],
  ['green', 'green'],
])('figures of the colour %s are written in %s', (color, expected) => {
  expect(textColor(color)).toBe(expected);
});
