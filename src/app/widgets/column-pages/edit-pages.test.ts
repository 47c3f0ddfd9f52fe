import { expect, test } from 'vitest';
import { canMove } from './edit-pages';

test.each([
  // Which of the columns can go up, and which down.
  [2, 'taxi box age count', 'count', 'age'],
  [2, 'taxi box age', '', ''],
  [1, 'number age tag', 'tag', 'age'],
])('%i first columns of "%s" stay where they are', (fixed, page, up, down) => {
  const columns = page.split(' ');
  const movable = (isUp: boolean) =>
    columns.filter((_, index) => canMove(columns, index, isUp, fixed)).join(' ');
  expect([movable(true), movable(false)]).toEqual([up, down]);
});
