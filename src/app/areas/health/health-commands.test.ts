import { expect, test } from 'vitest';
import { getHealthscorerSettings } from './health-commands';

test.each([
  [{ 'excrement = 2': { do: [] } }, true],
  // As some servers write what is empty.
  [[], true],
  [undefined, false],
])('a farm that has laid down %j has answered: %s', (data, isDone) => {
  const { isDone: hasAnswered } = getHealthscorerSettings();
  expect(hasAnswered?.({ cmd: 'GET_HEALTHSCORER_SETTINGS', data })).toBe(isDone);
});
