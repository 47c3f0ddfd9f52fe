import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { InfoSettingsComponent } from './info-settings.component';

test.each([
  ['farmer', 'VELMORA.LOCAL', true],
  ['helper', 'VELMORA.LOCAL', false],
  ['farmer', 'VELMORA.NET', false],
] as const)('%s on %s may reset the server: %s', async (user, environment, mayReset) => {
  const { settle, text } = await openScreen(InfoSettingsComponent, {}, { user, environment });
  await settle(() => text().includes('Time zone'));
  expect(text().includes('Reset to factory settings')).toBe(mayReset);
});

test('only two answers reset the server, and a refusal leaves the user where he is', async () => {
  const screen = await openScreen(InfoSettingsComponent, {}, { user: 'farmer' });
  const { farm, services, settle, tap } = screen;
  const answer = async (result?: object | true) => {
    const [dialog] = services.config.open_modals();
    if (dialog) services.config.closeModal(result, dialog);
    await settle();
  };
  const asked = () => farm.heard().some(({ cmd }) => cmd === 'RESET_TO_FACTORY_DEFAULTS');
  farm.disturbance.mishaps = [{ cmd: 'RESET_TO_FACTORY_DEFAULTS', refuse: true }];
  await tap('Reset to factory settings');
  await answer({ delete_dialog: true });
  await answer();
  expect(asked()).toBe(false);
  await tap('Reset to factory settings');
  await answer({ delete_dialog: true });
  await answer(true);
  await settle(() => services.config.isModalOpen());
  expect(services.config.open_modals()).toMatchObject([{ refusal: { word: 'ERROR' } }]);
  expect(services.login.getUserLoggedIn()).toBe(true);
});
