import { expect, test, vi } from 'vitest';
import type { Answer } from '../transport/ask';
import { reportSave } from './save-report';

const reply = {};
const answers: Record<Answer['state'], Answer> = {
  done: { state: 'done', data: undefined, reply },
  refused: { state: 'refused', word: 'ERROR', reply },
  timeout: { state: 'timeout' },
  offline: { state: 'offline' },
  aborted: { state: 'aborted' },
};

test('what has not arrived by the word of the machine is not saved', () => {
  const openModal = vi.fn();
  const answer: Answer = { state: 'timeout', isMissing: true };
  reportSave({ openModal }, [{ name: 'Note', answer }]);
  expect(openModal.mock.calls).toMatchObject([[{ header: 'nothing_saved' }]]);
});

test('whoever gives up a wait reads all the same what it means for his calves', () => {
  const openModal = vi.fn();
  reportSave({ openModal }, [{ name: 'Curve', answer: answers.aborted }], 'fed_in_part');
  expect(openModal.mock.calls).toMatchObject([[{ content: 'fed_in_part' }]]);
});

test.each<[Answer['state'][], boolean, string | undefined]>([
  [['done', 'done'], true, undefined],
  [['done', 'refused', 'aborted'], false, 'saved_in_part'],
  [['refused', 'offline'], false, 'nothing_saved'],
  // A machine that did not answer may have done it.
  [['timeout', 'refused'], false, 'perhaps_saved'],
  [['aborted', 'aborted'], false, undefined],
])('after %j, saved is %s and the user reads %s', (states, isSaved, header) => {
  const openModal = vi.fn();
  const parts = states.map((state) => ({ name: state, answer: answers[state] }));
  expect(reportSave({ openModal }, parts)).toBe(isSaved);
  const dialogs = openModal.mock.calls.map(([request]) => (request as { header: string }).header);
  expect(dialogs).toEqual(header ? [header] : []);
});
