import { expect, test } from 'vitest';
import { Farm } from '../../../../../../farm/farm';
import { logIn } from '../../../../../../farm/test-app';
import { openScreen } from '../../../../testing/open-screen';
import { PvnSettingsAlertsComponent } from './pvn-settings-alerts.component';

test.each([
  ['a text', 'Farm server has refused this'],
  [[{ alarm_setting_id: 1, name: 'Cold', error: 'Heizen' }], 'cannot be read here: 1'],
])('rules that cannot be read, such as %j, are not taken for none', async (data, words) => {
  const farm = new Farm();
  const refuse = { message: 'SUCCESS', data };
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_alarm_settings', nth: 1, refuse }];
  const screen = await openScreen(PvnSettingsAlertsComponent, {}, { user: 'farmer', farm });
  const { settle, text } = screen;
  await settle(() => text().includes(words));
  expect(text()).not.toContain('No alarm rules yet');
});

test('a rule that somebody else deletes while the question is open is not deleted once more', async () => {
  const { farm, services, settle, tap, text } = await openScreen(
    PvnSettingsAlertsComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => text().includes('Milk too cold'));
  await tap('Delete');
  const [question] = services.config.open_modals();
  const other = await logIn(farm);
  await other.ask({ cmd: 'DELETE_pvn4_alarm_setting', data: { alarm_setting_id: 1 } });
  await settle(() => !text().includes('Milk too cold'));
  if (question) services.config.closeModal({ delete_dialog: true }, question);
  const told = () => JSON.stringify(services.config.open_modals());
  await settle(() => told().includes('“Milk too cold”'));
  expect(farm.heard().filter(({ cmd }) => cmd === 'DELETE_pvn4_alarm_setting')).toHaveLength(1);
});
