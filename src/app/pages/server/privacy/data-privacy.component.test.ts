import { expect, test } from 'vitest';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { DataPrivacyComponent } from './data-privacy.component';

test('one switch is saved, and what others have switched stays', async () => {
  const screen = await openScreen(DataPrivacyComponent, {}, { user: 'farmer' });
  const { farm, services, settle, tap, text } = screen;
  await settle(() => text().includes('Velmora Cloud'));
  const other = await logIn(farm);
  const held = async () => (await other.ask({ cmd: 'GET_INTERNET' }))?.['data'];

  await tap('Remote access');
  const [choice] = services.config.open_modals();
  if (choice) services.config.closeModal({ key: 0, value: 'Off' }, choice);
  // The same switch, as another version of the app writes it: there is nothing to ask.
  const data = { v_internet_cloud: '0', v_internet_remote: '0' };
  await other.ask({ cmd: 'SET_INTERNET_SETTINGS', data });
  await tap('Save');
  await settle(() => text().includes('Saved'));
  expect(await held()).toEqual({
    internet: '1',
    v_internet_access: 1,
    v_internet_cloud: '0',
    v_internet_remote: 0,
  });
});

test('through the cloud, what would cut the server off is asked about first', async () => {
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET' } as const;
  const screen = await openScreen(DataPrivacyComponent, {}, surroundings);
  const { farm, services, settle, tap, text } = screen;
  await settle(() => text().includes('Velmora Cloud'));
  const answer = (result?: object) => {
    const [dialog] = services.config.open_modals();
    if (dialog) services.config.closeModal(result, dialog);
  };
  const sent = () => farm.heard().some(({ cmd }) => cmd === 'SET_INTERNET_SETTINGS');

  await tap('Velmora Cloud');
  answer({ key: 0, value: 'Off' });
  await tap('Save');
  await settle(() => services.config.open_modals().length > 0);
  // Whatever covers the page covers the question, too.
  expect(services.config.loadingscreen().state).toBe('');
  answer();
  await settle(() => text().includes('Not saved yet'));
  expect(sent()).toBe(false);
  await tap('Save');
  await settle(() => services.config.open_modals().length > 0);
  answer({ delete_dialog: true });
  await settle(sent);
});
