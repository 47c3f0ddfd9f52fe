import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { injectDraft } from './draft';

interface Tank {
  name: string;
  litres: number;
}

@Component({ template: '' })
class TanksComponent {
  readonly told = signal<{ tanks: Tank[] }>({ tanks: [] });
  readonly draft = injectDraft(this.told, {
    tell: ({ tanks }) => tanks.map(({ name, litres }) => [{ given: name }, `${litres} l`]),
  });
}

test('what somebody has named keeps its name in the question, also where it is called like a text of the app, or twice', async () => {
  const { services, fixture } = await openScreen(TanksComponent);
  const { told, draft } = fixture.componentInstance;
  const tanks = (...litres: number[]) => ({
    tanks: litres.map((litres) => ({ name: 'save', litres })),
  });
  told.set(tanks(1, 1));
  draft.change(tanks(1, 2));
  told.set(tanks(1, 3));
  void draft.toSave();
  const { content_no_label } = services.config.open_modals().at(-1) as {
    content_no_label?: { html: string };
  };
  const question = document.createElement('div');
  question.innerHTML = content_no_label?.html ?? '';
  expect(question.querySelector('strong')?.textContent).toBe('save');
  expect([...question.querySelectorAll('dd')].map(({ textContent }) => textContent)).toEqual([
    '2 l',
    '3 l',
  ]);
});
