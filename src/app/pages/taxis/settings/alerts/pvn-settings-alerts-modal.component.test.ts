import { signal } from '@angular/core';
import { expect, test } from 'vitest';
import type { AlarmSetting } from '../../../../areas/taxis/alarm-rules';
import { openScreen } from '../../../../testing/open-screen';
import { PvnSettingsAlertsModalComponent } from './pvn-settings-alerts-modal.component';

const rule: AlarmSetting = {
  alarm_setting_id: 1,
  name: 'Milk too cold',
  number: 36,
  type: 'Fuettern',
  subtype: 'Minimum dosing temperature',
};

async function openDialog(alarm_setting_id?: number) {
  const rules = signal<readonly AlarmSetting[]>([rule]);
  const settings = { type: 'pvn-settings-alerts-modal', server: {}, rules, alarm_setting_id };
  const inputs = { settings: settings as never };
  const screen = await openScreen(PvnSettingsAlertsModalComponent, inputs, { user: 'farmer' });
  const fieldOf = (label: string) => {
    const labels = [...screen.element.querySelectorAll('label')];
    return labels.find(({ textContent }) => textContent.trim() === label)
      ?.control as HTMLInputElement;
  };
  const happen = async (field: HTMLInputElement, event: string) => {
    field.dispatchEvent(new Event(event));
    await screen.settle();
  };
  const type = async (label: string, text: string) => {
    const field = fieldOf(label);
    await happen(field, 'focus');
    field.value = text;
    await happen(field, 'input');
  };
  const leave = (label: string) => happen(fieldOf(label), 'blur');
  /** Each in the list that has nothing chosen yet. */
  const choose = async (...keys: string[]) => {
    const { config } = screen.services;
    for (const key of keys) {
      await screen.tap('...');
      const [request] = config.open_modals();
      if (request) config.closeModal({ key, value: key }, request);
      await screen.settle();
    }
  };
  return { ...screen, rules, fieldOf, type, leave, choose };
}

test('a new rule has no limit until somebody enters one', async () => {
  const { button, choose, fieldOf, text, type } = await openDialog();
  await type('Name', 'Cold');
  await choose('Fuettern', 'Minimum dosing temperature');
  expect(fieldOf('Limit').value).toBe('');
  expect(button('Save').disabled).toBe(true);
  expect(text()).toContain('Limit: Please enter a number.');
  await type('Limit', '36');
  expect(button('Save').disabled).toBe(false);
});

test('a name that was too long or is taken away for a moment hides nothing and locks nothing for good', async () => {
  const { button, choose, fieldOf, leave, text, type } = await openDialog();
  await type('Name', 'Cold');
  await type('Name', '');
  expect(text()).toContain('Type');
  await type('Name', 'x'.repeat(41));
  await choose('Heizen', 'Maximum duration');
  await type('Limit', '100');
  expect(button('Save').disabled).toBe(true);
  await leave('Name');
  expect(fieldOf('Name').value).toHaveLength(40);
  expect(button('Save').disabled).toBe(false);
});

test('whoever changes a limit is told when it has become that of something else meanwhile', async () => {
  const { farm, rules, services, settle, tap, type } = await openDialog(1);
  await type('Limit', '30');
  rules.set([{ ...rule, subtype: 'Maximum time interval between dosings', number: 300 }]);
  await settle();
  await tap('Save');
  await settle(() => services.config.open_modals().length > 0);
  const [question] = services.config.open_modals();
  expect(JSON.stringify(question)).toContain('Maximum time interval between dosings: 5');
  expect(farm.heard().some(({ cmd }) => cmd === 'SET_pvn4_alarm_setting')).toBe(false);
});

test('a rule that watches what only a newer server knows can have another name', async () => {
  const { button, rules, settle, type } = await openDialog(1);
  rules.set([{ ...rule, type: 'Mischen', subtype: 'Maximum speed' }]);
  await settle();
  await type('Name', 'Mixer');
  expect(button('Save').disabled).toBe(false);
});
