import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { newGroup, newQuestion, newSop, newStep } from '../../../../areas/instructions/sop-births';
import { SopColors } from '../../../../areas/instructions/sop-icons';
import type { Sop, SopGroup, SopStep } from '../../../../areas/instructions/sop-records';
import { componentsOf, stepsOf } from '../../../../areas/instructions/sop-tree';
import { DeskComponent } from '../../../../testing/desk.component';
import { openScreen } from '../../../../testing/open-screen';
import { replaceStep } from '../writing';
import { SopEditStepComponent } from './sop-edit-step.component';

const sop = signal<Sop>(newSop({}));
const edited = signal('');
const deleted = signal(false);

const steps = () => sop().groups.flatMap(stepsOf);

@Component({
  selector: 'app-some-editor',
  imports: [SopEditStepComponent],
  template: `
    @for (step of steps(); track step.id) {
      @if (step.id === edited()) {
        <sop-edit-step
          [step]="step"
          [sop]="sop()"
          (changed)="replace($event)"
          (delete)="deleted.set(true)"
        />
      }
    }
  `,
})
class SomeEditor {
  protected readonly sop = sop;
  protected readonly steps = steps;
  protected readonly edited = edited;
  protected readonly deleted = deleted;
  protected replace(step: SopStep): void {
    sop.update((sop) => replaceStep(sop, step));
  }
}

/** Edits the step with this title. */
async function edit(title: string, make: (group: SopGroup) => readonly SopStep[]) {
  const manual = newSop({});
  const group = Object.assign(newGroup(manual.id), { title: 'First milk' });
  sop.set(Object.assign(manual, { groups: [Object.assign(group, { steps: make(group) })] }));
  deleted.set(false);
  const find = () => steps().find((step) => step.title === title) as SopStep;
  edited.set(find().id ?? '');
  const screen = await openScreen(DeskComponent, { page: SomeEditor }, { user: 'farmer' });
  /** Dialogs are fetched when they are first opened. */
  const tap = async (...texts: string[]) => {
    for (const text of texts) {
      await expect.poll(() => screen.button(text)).toBeDefined();
      await screen.tap(text);
    }
  };
  return { ...screen, step: find, tap };
}

const titled = (group: SopGroup, title: string) => Object.assign(newStep(group), { title });

test('a step gets a text and a warning with its sign, and loses one of them', async () => {
  const { tap, type, step } = await edit('Heat', (group) => [titled(group, 'Heat')]);
  await tap('Add part');
  await type('Text', 'Use gloves.\nBoth.');
  await tap('Use gloves', 'Add part');
  await type('Text', 'Hot!');
  // What was written stays with another type.
  await tap('Text', 'Warning', 'Fire', 'Red');
  const { id, sop_id } = step();
  const [text, warning] = componentsOf(step());
  expect(text).toMatchObject({ type: 'TEXT', text: { text: 'Use gloves.\nBoth.' }, owner_id: id });
  const sign = { type: 'ICON', icon: 'heat', color: SopColors.Red, owner_id: warning?.id, sop_id };
  expect(warning).toMatchObject({ type: 'WARNING', text: { text: 'Hot!' }, media: sign });

  await tap('Hot!', 'Use gloves');
  await tap('Delete: Text', 'Abort');
  expect(componentsOf(step())).toHaveLength(2);
  await tap('Delete: Text', 'Delete');
  expect(componentsOf(step())).toEqual([warning]);
});

test('an answer leads to a step that its author finds by its title', async () => {
  const { tap, type, text, find, settle, step } = await edit('Does it drink?', (group) => [
    titled(group, 'Warm the milk'),
    Object.assign(newQuestion(group), { title: 'Does it drink?' }),
    // This step has no title.
    Object.assign(newStep(group), {
      components: [{ id: 't', type: 'TEXT', text: 'Feed by tube' }],
    }),
    titled(group, 'Write it down'),
  ]);
  const [milk, , tube] = steps();
  find('[type=checkbox]').click();
  await settle();
  await tap('Add answer');
  await type('Answer', 'Yes');
  await tap('Action', 'Leave out', 'Choose');
  await expect.poll(text).toContain('Choose a step Leave out: up to');
  expect(text()).not.toContain('Warm the milk');
  await tap('Feed by tube', 'Appearance: Yes');
  await tap('Green');
  const yes = { text: { text: 'Yes' }, class: 'btn btn-success' };
  const skips = { type: 'EXCLUDE', to: tube?.id };
  expect(step()).toMatchObject({ required: true, interactions: [{ ...yes, action: skips }] });

  // Whoever looks at what it does, and leaves it so, keeps where it leads.
  await tap('Leave out', 'Leave out');
  expect(step()).toMatchObject({ interactions: [{ action: skips }] });
  await tap('Leave out', 'Repeat', 'Choose', 'Warm the milk');
  const action = { type: 'REPEAT', from: milk?.id };
  expect(step()).toMatchObject({ interactions: [{ ...yes, action }] });

  await tap('Delete: Yes', 'Delete');
  expect(step()).toMatchObject({ interactions: [] });
});

test('a step goes once its author was asked', async () => {
  const { tap } = await edit('Heat', (group) => [titled(group, 'Heat')]);
  await tap('Delete step', 'Abort');
  expect(deleted()).toBe(false);
  await tap('Delete step', 'Delete');
  expect(deleted()).toBe(true);
});
