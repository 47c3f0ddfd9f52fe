import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { injectDraft } from '../../core/editing/draft';
import { openScreen } from '../../testing/open-screen';
import { FoldComponent } from './fold.component';

@Component({
  selector: 'app-test-form',
  template: `<button type="button" (click)="draft.change({ age: 8 })">Enter</button>`,
})
class FormComponent {
  readonly draft = injectDraft(signal({ age: 7 }));
}

@Component({
  selector: 'app-test-page',
  imports: [FoldComponent, FormComponent],
  template: `
    <app-fold heading="Form" group="one" [open]="true">
      <ng-template><app-test-form /></ng-template>
    </app-fold>
    <app-fold heading="Chart" group="one"><ng-template>A curve</ng-template></app-fold>
    <app-fold heading="Notes"><ng-template>No notes</ng-template></app-fold>
  `,
})
class PageComponent {}

test('of a group one section is open, and entries keep it open until they are given up', async () => {
  const { element, services, settle, tap, text } = await openScreen(PageComponent);
  const shows = (expected: string) => settle(() => text() === expected);
  const press = (title: string) => {
    const summaries = [...element.querySelectorAll('summary')];
    summaries.find(({ textContent }) => textContent.includes(title))?.click();
  };
  const answer = async (result?: { text_dialog: true }) => {
    await settle(() => services.config.isModalOpen());
    const [request] = services.config.open_modals();
    if (request) services.config.closeModal(result, request);
  };
  await shows('Form Enter Chart Notes');
  press('Notes');
  await shows('Form Enter Chart Notes No notes');

  await tap('Enter');
  press('Chart');
  await answer();
  await settle();
  expect(text()).toBe('Form Enter Chart Notes No notes');
  press('Chart');
  await answer({ text_dialog: true });
  await shows('Form Chart A curve Notes No notes');
  press('Chart');
  await shows('Form Chart Notes No notes');
});
