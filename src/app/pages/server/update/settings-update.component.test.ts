import { expect, test } from 'vitest';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { SettingsUpdateComponent } from './settings-update.component';

async function openUpdates(user = 'farmer') {
  const surroundings = { user, environment: 'VELMORA.NET' } as const;
  const screen = await openScreen(SettingsUpdateComponent, {}, surroundings);
  const { farm, services, settle, tap, text } = screen;
  await settle(() => text().includes('2.8.4'));
  const install = async () => {
    await tap('Install firmware');
    const [changes] = services.config.open_modals();
    if (changes) services.config.closeModal(true, changes);
  };
  /** The farm's clock goes on, and the page draws what was told. */
  const pass = async (seconds: number) => {
    farm.advance(seconds);
    await settle();
  };
  return { ...screen, install, pass };
}

test('an update is followed through the restart of its server', async () => {
  const { element, install, pass, settle, text } = await openUpdates();
  await install();
  await settle(() => text().includes('The farm server is being updated'));
  for (let second = 0; second < 45; second++) await pass(1);
  await settle(() => text().includes('Offline') || element.querySelector('progress') !== null);
  expect(text()).toContain('The farm server is being updated');
  expect(text()).not.toContain('No data available');
  await pass(30);
  await settle(() => text().includes('2.9.0'));
  expect(text()).not.toContain('New version available');
});

test('the last report was lost: the page asks once the server is back', async () => {
  const { farm, install, pass, settle, text } = await openUpdates();
  await install();
  await settle(() => text().includes('The farm server is being updated'));
  farm.hangUp('cloud');
  farm.advance(120);
  await settle(() => text().includes('2.9.0'));
  await pass(1);
  expect(text()).not.toContain('is being updated');
});

test('a damaged update can be tried again, on the server that was chosen', async () => {
  const { farm, install, pass, settle, tap, text } = await openUpdates();
  await tap('Old barn');
  await settle(() => text().includes('2.8.4'));
  await install();
  await settle(() => text().includes('is being updated'));
  await pass(18);
  await settle(() => text().includes('Install firmware'));
  expect(text()).toContain('failed');
  const sent = farm.heard().findLast(({ cmd }) => cmd === 'INSTALL_UPDATE');
  const [, other] = Object.keys(farm.home.devices);
  expect(sent).toMatchObject({ velmora: other, data: { firmware_candidat: 'S-2.9.0' } });
  await tap('Farm office');
  await settle(() => text().includes('Install firmware'));
  expect(text()).not.toContain('failed');
});

test('a server that refuses to install says so', async () => {
  const { farm, install, services, settle } = await openUpdates();
  farm.disturbance.mishaps = [{ cmd: 'INSTALL_UPDATE', refuse: true }];
  await install();
  await settle(() => services.config.open_modals().length > 0);
  expect(services.config.open_modals()).toMatchObject([{ refusal: { word: 'ERROR' } }]);
});

test('an update cannot begin without a connection, and this is told', async () => {
  const { farm, install, services, settle } = await openUpdates();
  farm.disturbance.silent = true;
  farm.hangUp('cloud');
  await settle(() => services.login.getOnlineState() !== 'LOGGED_IN_ONLINE');
  await install();
  await settle(() => services.config.loadingscreen().state === 'OFFLINE');
});

test('during a step that the app does not know nothing else can be begun', async () => {
  const { farm, settle, text } = await openUpdates();
  const [velmora] = Object.keys(farm.home.devices);
  const data = { update: { firmware_candidat: 'S-2.9.0', install: { stage: 'REBOOT' } } };
  farm.home.tell({ cmd: 'EVENT_UPDATE_SETTINGS', velmora, data });
  farm.advance(0);
  await settle(() => text().includes('is being updated'));
  expect(text()).not.toContain('Install firmware');
});

test('a developer chooses another channel, whatever the server repeats meanwhile', async () => {
  const { farm, services, settle, tap, text } = await openUpdates('developer');
  const other = await logIn(farm, 'cloud');
  const told = async () => (await other.ask({ cmd: 'GET_UPDATE_SETTINGS' }))?.['data'];
  await tap('stable');
  const [choice] = services.config.open_modals();
  if (choice) services.config.closeModal('preview', choice);
  const [velmora] = Object.keys(farm.home.devices);
  farm.home.tell({ cmd: 'EVENT_UPDATE_SETTINGS', velmora, data: await told() });
  farm.advance(0);
  await settle();
  await tap('Save');
  await settle(() => text().includes('Saved'));
  expect(await told()).toMatchObject({ v_update_stage: { value: 'preview' } });
});

test('whoever still reads what is new when another person installs it begins nothing', async () => {
  const { farm, services, settle, tap, text } = await openUpdates();
  await tap('Install firmware');
  const [changes] = services.config.open_modals();
  const [velmora] = Object.keys(farm.home.devices);
  const data = { update: { firmware_candidat: 'S-2.9.0', install: { stage: 'INSTALL' } } };
  farm.home.tell({ cmd: 'EVENT_UPDATE_SETTINGS', velmora, data });
  farm.advance(0);
  await settle(() => text().includes('is being updated'));
  if (changes) services.config.closeModal(true, changes);
  await settle();
  expect(farm.heard().map(({ cmd }) => cmd)).not.toContain('INSTALL_UPDATE');
});
