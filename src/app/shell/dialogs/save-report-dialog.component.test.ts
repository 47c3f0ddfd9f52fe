import { expect, test } from 'vitest';
import type { SavedPart } from '../../core/editing/save-report';
import { openScreen } from '../../testing/open-screen';
import { SaveReportDialogComponent } from './save-report-dialog.component';

const message = { cmd: 'SET_NOTE', vorda_api: 'gone' };
const refused = (word: string) => ({ state: 'refused', word, reply: {}, message }) as const;

test('a report begins with what was refused, and says why', async () => {
  const parts: SavedPart[] = [
    { name: 'Age', answer: { state: 'done', data: undefined, reply: {} } },
    { name: 'Group', answer: { state: 'timeout', message } },
    { name: 'Note', answer: { state: 'timeout', message, isMissing: true } },
    { name: 'Box 3 (Farm server)', answer: { state: 'timeout', message } },
    { name: 'Ear tag', answer: refused('ERROR') },
    { name: 'Credit', answer: refused('BUSY') },
    { name: 'Number', answer: refused('ERROR'), why: 'Calf 7 has it.' },
  ];
  const { element, text, tap, told } = await openScreen(SaveReportDialogComponent, {
    settings: { type: 'save_report', header: 'saved_in_part', content: 'fed_in_part', parts },
  });
  const rows = [...element.querySelectorAll('li')].map((row) =>
    [...row.querySelectorAll('strong, .why, .word')].map((part) => part.textContent),
  );
  expect(rows).toEqual([
    ['Ear tag', 'Farm server: The machine gives no reason.', 'Refused'],
    ['Credit', 'Farm server: The machine answers “BUSY”.', 'Refused'],
    ['Number', 'Calf 7 has it.', 'Refused'],
    ['Group', 'Farm server', 'No answer'],
    ['Note', 'Farm server: Nothing has arrived there so far. You can save it again.', 'No answer'],
    ['Box 3 (Farm server)', 'No answer'],
    ['Age', 'Saved'],
  ]);
  expect(text()).toContain('The feeder may have only a part');
  expect(text()).toContain('may be saved all the same');
  await tap('OK');
  expect(told.close).toHaveLength(1);
});
