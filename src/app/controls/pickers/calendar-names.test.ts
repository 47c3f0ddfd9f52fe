import { expect, test } from 'vitest';
import { monthNames, weekdayNames } from './calendar-names';

test('names come from the list in their label, weekdays from Monday on', () => {
  expect(monthNames("['Jan', 'Feb','Mär']")).toEqual(['Jan', 'Feb', 'Mär']);
  expect(weekdayNames("['Sun','Mon','Tue','Wed','Thu','Fri','Sat']").join()).toBe(
    'Mon,Tue,Wed,Thu,Fri,Sat,Sun',
  );
});

test('a label without a list leaves the English names', () => {
  expect(monthNames('short_months (n.t.)')).toHaveLength(12);
  expect(weekdayNames('weekdays_short (n.t.)').join()).toBe('Mo,Tu,We,Th,Fr,Sa,Su');
});
