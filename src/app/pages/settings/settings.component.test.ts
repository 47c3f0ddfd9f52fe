import { expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import type { Settings } from '../../core/store/records';
import { openScreen } from '../../testing/open-screen';
import { GeneralSettingsComponent } from './general-settings.component';
import { NotificationSettingsComponent } from './notification-settings.component';
import { SettingsComponent } from './settings.component';

type Screen = Awaited<ReturnType<typeof openScreen<unknown>>>;

const saved = ({ farm }: Screen) =>
  farm.heard().findLast(({ cmd }) => cmd === 'SET_SETTINGS')?.['data'];

/** A farm server that has nothing but this of its users. */
function farmWith(settings: Settings): Farm {
  const farm = new Farm();
  for (const user of farm.accounts.users) user.settings = { ...settings };
  return farm;
}

async function save(screen: Screen, button: string): Promise<void> {
  await screen.tap(button);
  await screen.settle(() => screen.text().includes('Saved'));
}

test('what the server has not named is left out, and a hidden panel sends what it holds', async () => {
  const farm = farmWith({ weight: 3, speed: '21', life_id: { life_id_length: 9 } });
  const screen = await openScreen(GeneralSettingsComponent, {}, { user: 'farmer', farm });
  const chosen = [...screen.element.querySelectorAll('app-ov-radiobutton')]
    .filter((button) => button.querySelector('input')?.checked)
    .map((button) => button.textContent.trim());
  expect(chosen).toEqual(['lb', 'oz/min']);
  await save(screen, 'Save');
  expect(saved(screen)).toEqual({
    language: 'en',
    weight: 3,
    speed: '21',
    lom: {},
    rest_feeding_state: 'PER_DAY',
    life_id: { country: 'DE', life_id_length: 9 },
  });
});

test('what another device has changed of an ear tag stays as it is there', async () => {
  const farm = farmWith({ life_id: { country: 'DE', life_id_length: 9 } });
  const screen = await openScreen(GeneralSettingsComponent, {}, { user: 'farmer', farm });
  await screen.settle();
  [...screen.element.querySelectorAll('summary')][1]?.click();
  await screen.settle(() => screen.text().includes('DE'));
  const digits = [...screen.element.querySelectorAll('label')];
  digits.find(({ textContent }) => textContent.trim() === '11')?.click();
  const { dataHandler } = screen.services;
  dataHandler.setSettings({
    ...dataHandler.getSettings(),
    life_id: { country: 'FR', life_id_length: 9 },
  });
  await save(screen, 'Save');
  expect(saved(screen)).toMatchObject({ life_id: { country: 'FR', life_id_length: 11 } });
});

test('a save right after an interruption keeps what others have saved during it', async () => {
  const screen = await openScreen(GeneralSettingsComponent, {}, { user: 'farmer' });
  await screen.settle();
  screen.services.devicesService.setDevicesAndFeederOffline();
  for (const user of screen.farm.accounts.users) user.settings['volume'] = 7;
  await save(screen, 'Save');
  expect(saved(screen)).toMatchObject({ volume: 7 });
});

test('the short page always sends the switches that it does not show', async () => {
  const farm = farmWith({ language: 'et', lom: { lom_length: 12 } });
  const screen = await openScreen(SettingsComponent, {}, { user: 'farmer', farm });
  screen.find('summary').click();
  await screen.settle(() => screen.text().includes('Estonian'));
  await save(screen, 'Save general settings');
  const switches = { fix_notch: true, mobile_usage: true, helppopup: false };
  expect(saved(screen)).toEqual({ language: 'et', ...switches });
});

/** French is picked, and not saved. */
async function openWithFrench() {
  const screen = await openScreen(GeneralSettingsComponent, {}, { user: 'farmer' });
  const { config } = screen.services;
  await screen.tap('English');
  const [list] = config.open_modals();
  if (list) config.closeModal({ key: 'fr', value: 'Français' }, list);
  await screen.settle(() => screen.text().includes('French'));
  return screen;
}

test('a picked language is stored at once, and given back with all that is given up', async () => {
  const screen = await openWithFrench();
  const { canDeactive, dataHandler } = screen.services;
  expect(dataHandler.getSettings().language).toBe('fr');
  canDeactive.forget();
  expect(dataHandler.getSettings().language).toBe('en');
});

test('a saved language keeps nobody on the page while its texts are still on their way', async () => {
  const screen = await openWithFrench();
  const { canDeactive, dataHandler } = screen.services;
  expect(canDeactive.hasChange()).toBe(true);
  vi.spyOn(dataHandler, 'receiveSettings').mockResolvedValue();
  await save(screen, 'Save');
  expect(canDeactive.hasChange()).toBe(false);
});

test('a category keeps the form in which the server writes its state', async () => {
  const category = { color: '#CCE5FF', name: 'notification_info', own: 'stays' };
  const states = ['1', 0, 'true', true];
  const categories = states.map((state, type) => ({ ...category, type, state }));
  const farm = farmWith({ message_categories: categories });
  const screen = await openScreen(NotificationSettingsComponent, {}, { user: 'farmer', farm });
  for (const box of screen.element.querySelectorAll<HTMLElement>('[type=checkbox]')) box.click();
  await save(screen, 'Save message settings');
  const message_categories = ['0', 1, 'false', false].map((state, type) => ({
    ...category,
    type,
    state,
  }));
  expect(saved(screen)).toEqual({ message_categories });
});

test('a colour that is chosen slowly leaves the switch beside it as somebody else has set it', async () => {
  const category = { color: '#CCE5FF', name: 'notification_info', type: 1 };
  const farm = farmWith({ message_categories: [{ ...category, state: true }] });
  const screen = await openScreen(NotificationSettingsComponent, {}, { user: 'farmer', farm });
  const { config, dataHandler } = screen.services;
  screen.find('li button').click();
  await screen.settle(() => config.open_modals().length > 0);
  const message_categories = [{ ...category, state: false }];
  dataHandler.setSettings({ ...dataHandler.getSettings(), message_categories });
  const [picker] = config.open_modals();
  if (picker) config.closeModal({ selected_color: '#F8D7DA' }, picker);
  await save(screen, 'Save message settings');
  expect(saved(screen)).toMatchObject({
    message_categories: [{ color: '#F8D7DA', state: false }],
  });
});

async function allowMobileData() {
  const farm = farmWith({ mobile_usage: false });
  const surroundings = { user: 'farmer', environment: 'VELMORA.APP', farm } as const;
  const screen = await openScreen(NotificationSettingsComponent, {}, surroundings);
  const { config, login, wsHandler } = screen.services;
  config.network_type = 'mobile';
  wsHandler.networkTypeChanged('mobile');
  await screen.settle(() => login.getOnlineState() === 'LOGGED_IN_OFFLINE');
  return screen;
}

test('mobile data are allowed over mobile data, once the cloud is reached', async () => {
  const screen = await allowMobileData();
  screen.find('[type=checkbox]').click();
  await save(screen, 'Save message settings');
  expect(saved(screen)).toMatchObject({ mobile_usage: true });
  expect(screen.services.config.override_mobile_settings).toBe(false);
});

test('whoever gives the wait for mobile data up has changed nothing but his choice', async () => {
  const screen = await allowMobileData();
  const { config, dataHandler, login } = screen.services;
  screen.farm.disturbance.refuse = true;
  screen.find('[type=checkbox]').click();
  await screen.tap('Save message settings');
  await screen.settle(() => config.loadingscreen().state === 'WAIT_WIFI');
  config.closeLoadingScreen();
  await screen.settle(() => !config.override_mobile_settings);
  expect(dataHandler.getSettings().mobile_usage).toBe(false);
  expect(login.getOnlineState()).toBe('LOGGED_IN_OFFLINE');
  expect(screen.find<HTMLInputElement>('[type=checkbox]').checked).toBe(true);
  expect(saved(screen)).toBeUndefined();
});
