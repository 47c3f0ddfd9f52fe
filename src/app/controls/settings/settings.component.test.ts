import { Component, signal } from '@angular/core';
import { expect, test } from 'vitest';
import { injectDraft } from '../../core/editing/draft';
import { FieldFaults } from '../../core/editing/field-faults';
import { injectSaving } from '../../core/editing/saving';
import { openScreen } from '../../testing/open-screen';
import { SaveComponent } from './save.component';
import type { SettingField } from './setting-field';
import { SettingFieldsComponent } from './setting-fields.component';

interface Settings {
  limit?: number;
  mode: string;
  speed?: number | string;
  unknown: string;
}

const fields: readonly SettingField<Settings>[] = [
  {
    name: 'limit',
    label: 'amount',
    kind: 'float',
    min: 4,
    max: 20,
    digits: 1,
    measure: {
      shown: (stored) => Math.round(Number(stored) / 100) / 10,
      stored: (typed) => typed * 1000,
    },
  },
  { name: 'mode', label: 'age', kind: 'tick', states: ['static', 'dhcp'] },
  { name: 'speed', label: 'weight', kind: 'integer', min: 1, max: 9 },
];

@Component({
  selector: 'app-test-panel',
  imports: [SaveComponent, SettingFieldsComponent],
  template: `
    <app-setting-fields [fields]="fields" [draft]="draft" />
    <app-save [saving]="saving" />
  `,
  providers: [FieldFaults],
})
class PanelComponent {
  readonly fields = fields;
  readonly told = signal<Settings>({ limit: 4599, mode: 'static', unknown: 'stays' });
  readonly draft = injectDraft(this.told);
  readonly saving = injectSaving(this.draft, (data, ask) =>
    ask({ message: { cmd: 'SET_ALL_NOTIFICATIONS_READ', data }, timeout: 1000 }),
  );
}

async function openPanel() {
  const screen = await openScreen(PanelComponent, {}, { user: 'farmer' });
  const { farm, fixture, settle, tap } = screen;
  const saved = () =>
    farm.heard().findLast(({ cmd }) => cmd === 'SET_ALL_NOTIFICATIONS_READ')?.['data'];
  const save = async () => {
    await tap('Save');
    await settle(() => !fixture.componentInstance.saving.isSaving());
  };
  return { ...screen, panel: fixture.componentInstance, save, saved };
}

test('what nobody has touched goes back as it was received', async () => {
  const { field, save, saved, tap, text } = await openPanel();
  expect(text()).not.toContain('Weight');
  expect(field('Quantity').value).toBe('4.6');
  await tap('Age');
  await save();
  expect(saved()).toEqual({ limit: 4599, mode: 'dhcp', unknown: 'stays' });
});

test('a number that a machine writes as text is no entry', async () => {
  const { field, panel, settle } = await openPanel();
  panel.told.set({ mode: 'static', speed: '7', unknown: '' });
  await settle();
  expect(field('Weight').value).toBe('7');
  expect(panel.draft.hasChanges()).toBe(false);
});

test('entries stay when the machine tells something else, and when it refuses', async () => {
  const { farm, panel, save, saved, settle, text, type } = await openPanel();
  await type('Quantity', '7.5');
  panel.told.set({ limit: 4599, mode: 'dhcp', unknown: 'new' });
  await settle();
  expect(text()).toContain('Not saved yet');
  farm.disturbance.mishaps = [{ cmd: 'SET_ALL_NOTIFICATIONS_READ', nth: 1, refuse: true }];
  await save();
  expect(text()).toContain('Farm server has refused it. What you entered is still here.');
  await save();
  expect(saved()).toEqual({ limit: 7500, mode: 'dhcp', unknown: 'new' });
  expect(text()).toContain('Saved');
});

test('a save without an answer is no failure any more once the farm tells that it has all of it', async () => {
  const { farm, panel, save, settle, text, type } = await openPanel();
  await type('Quantity', '7.5');
  farm.disturbance.drop = ['SET_ALL_NOTIFICATIONS_READ'];
  await save();
  expect(text()).toContain('It is not certain what was saved');
  panel.told.set({ ...panel.told(), limit: 7500 });
  await settle();
  expect(text()).not.toContain('It is not certain what was saved');
});

test('a wrong entry blocks the button, which says why', async () => {
  const { button, text, type } = await openPanel();
  await type('Quantity', '3');
  expect(button('Save').disabled).toBe(true);
  expect(text()).toContain('Quantity: Only enter values between 4 and 20');
});
