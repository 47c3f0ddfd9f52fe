import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { newComponent, newQuestion, newStep } from '../../../../areas/instructions/sop-births';
import { SopColors } from '../../../../areas/instructions/sop-icons';
import type { SopStep } from '../../../../areas/instructions/sop-records';
import { componentsOf } from '../../../../areas/instructions/sop-tree';
import { DeskComponent } from '../../../../testing/desk.component';
import { openScreen } from '../../../../testing/open-screen';
import { SopEditMobileStepComponent } from './sop-edit-mobile-step.component';

const step = signal<SopStep>(newStep({}));

@Component({
  selector: 'app-some-card',
  imports: [SopEditMobileStepComponent],
  template: '<sop-edit-mobile-step [step]="step()" (changed)="step.set($event)" />',
})
class SomeCard {
  protected readonly step = step;
}

const open = (shown: SopStep) => {
  step.set(shown);
  return openScreen(DeskComponent, { page: SomeCard }, { user: 'farmer' });
};

test('all that a worker sees can be corrected in its place', async () => {
  const components = (['TEXT', 'ICON', 'WARNING'] as const).map((type) => newComponent(type, {}));
  const before = structuredClone(components);
  const { type, tap, button } = await open(Object.assign(newStep({}), { components }));
  await type('Title of the step', 'Heat the water');
  await type('Text', 'To 80 °C.\nNot more.');
  await type('Warning', 'Hot!');
  const [, sign] = document.querySelectorAll<HTMLElement>('[aria-label="Change the icon"]');
  sign?.click();
  await expect.poll(() => button('Fire')).toBeDefined();
  await tap('Fire', 'Yellow', 'OK');

  expect(step().title).toEqual({ label: '', text: 'Heat the water' });
  const [text, icon, warning] = componentsOf(step());
  expect(text).toMatchObject({ text: { text: 'To 80 °C.\nNot more.' } });
  expect(icon).toEqual(before[1]);
  const media = { icon: 'heat', color: SopColors.Yellow, owner_id: warning?.id };
  expect(warning).toMatchObject({ text: { text: 'Hot!' }, media });
  // What the author began with may be on show elsewhere.
  expect(components).toEqual(before);
});

test('of a question the title can be corrected, and its answers stay', async () => {
  const answer = { type: 'INTERACTION_PART', text: 'Yes', class: 'btn btn-primary' } as const;
  const { type } = await open(Object.assign(newQuestion({}), { interactions: [answer] }));
  await type('Title of the step', 'Does it drink?');
  expect(step()).toMatchObject({ title: { text: 'Does it drink?' }, interactions: [answer] });
});
