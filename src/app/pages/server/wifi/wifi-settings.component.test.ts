import { expect, test } from 'vitest';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { WifiSettingsComponent } from './wifi-settings.component';

async function openWifi() {
  const screen = await openScreen(WifiSettingsComponent, {}, { user: 'farmer' });
  const { element, farm, settle, text } = screen;
  await settle(() => text().includes('Milking parlour'));
  return {
    ...screen,
    names: () =>
      [...element.querySelectorAll('app-wifi-networks .row span:first-child')].map(
        ({ textContent }) => textContent,
      ),
    sent: (name: string) => farm.heard().findLast(({ cmd }) => cmd === name),
  };
}

test('another network is joined once its password is known', async () => {
  const { button, find, names, sent, settle, tap, text } = await openWifi();
  expect(names()).toEqual(['Machines', 'Farmhouse', 'Milking parlour', 'Guests', 'Old office']);
  await tap('Milking parlour');
  await settle(() => text().includes('The Wi-Fi password is missing.'));
  expect(button('Save').disabled).toBe(true);

  const password = find<HTMLInputElement>('input[type=password]');
  password.focus();
  password.value = 'milk and honey';
  password.dispatchEvent(new Event('input'));
  password.blur();
  await settle(() => !button('Save').disabled);
  await tap('Save');
  await settle(() => text().includes('Saved'));
  expect(sent('SET_NETWORK_SETTINGS')).toMatchObject({
    velmora: expect.any(String) as string,
    data: {
      save_velmora_network_settings_mode: 'v_wlan0',
      v_wlan0_ssid: 'Milking parlour',
      v_wlan0_pw: 'milk and honey',
    },
  });
});

test('while a search runs, whoever began it, the old list stays', async () => {
  const { button, farm, names, settle, tap, text } = await openWifi();
  await tap('Scan');
  await settle(() => text().includes('Searching for networks'));
  expect(button('Searching').disabled).toBe(true);
  expect(names()).toHaveLength(5);
  farm.advance(5);
  await settle(() => !text().includes('Searching'));
});

test('without a connection nothing is searched, and this is told', async () => {
  const { farm, services, settle, tap } = await openWifi();
  farm.disturbance.silent = true;
  farm.hangUp('local');
  await settle(() => services.login.getOnlineState() !== 'LOGGED_IN_ONLINE');
  await tap('Scan');
  await settle(() => services.config.loadingscreen().state === 'OFFLINE');
});

test('a network whose password is known is forgotten, and a refusal is told', async () => {
  const { element, farm, services, settle, tap } = await openWifi();
  const known = () =>
    [...element.querySelectorAll('[aria-label^=Forget]')].map(({ ariaLabel }) => ariaLabel);
  expect(known()).toEqual(['Forget this network: Farmhouse', 'Forget this network: Old office']);
  await tap('Forget this network: Old office');
  await settle(() => known().length === 1);
  farm.disturbance.mishaps = [{ cmd: 'DELETE_WLAN', refuse: true }];
  await tap('Forget this network: Farmhouse');
  await settle(() => services.config.open_modals().length > 0);
  expect(services.config.open_modals()).toMatchObject([{ refusal: { word: 'ERROR' } }]);
});

test('the internet is lost: among several servers the one that tells it need not say who it is', async () => {
  const { farm, settle, text } = await openWifi();
  await settle(() => /Internet ?Online/.test(text()));
  await (await logIn(farm)).ask({ cmd: 'SET_INTERNET_SETTINGS', data: { internet: '0' } });
  await settle(() => /Internet ?Offline/.test(text()));
});

test('a network that somebody enters is not hidden by a hotspot that another person sets up', async () => {
  const { farm, find, sent, services, settle, tap, text } = await openWifi();
  const name = find<HTMLInputElement>('input[type=text]');
  name.value = 'Barn';
  name.dispatchEvent(new Event('input'));
  await settle(() => text().includes('Not saved yet'));
  const other = await logIn(farm);
  const { data } = (await other.ask({ cmd: 'GET_NETWORK_SETTINGS' })) ?? {};
  const settings = { ...(data as object), v_wlan0_hotspot: 1 };
  const mode = { save_velmora_network_settings_mode: 'v_wlan0' };
  await other.ask({ cmd: 'SET_NETWORK_SETTINGS', data: { ...settings, ...mode } });
  const before = sent('SET_NETWORK_SETTINGS');
  await settle();
  await tap('Save');
  await settle(() => services.config.open_modals().length > 0);
  expect(JSON.stringify(services.config.open_modals())).toContain('hotspot mode');
  expect(sent('SET_NETWORK_SETTINGS')).toBe(before);
});

test('a hotspot needs no name and password of another Wi-Fi: the server keeps those it had', async () => {
  const { button, find, sent, services, settle, tap, text } = await openWifi();
  await tap('Milking parlour');
  const name = find<HTMLInputElement>('input[type=text]');
  name.value = '';
  name.dispatchEvent(new Event('input'));
  await settle(() => button('Save').disabled);
  find('section app-ov-select-pp button').click();
  const [dialog] = services.config.open_modals();
  if (dialog) services.config.closeModal({ key: 'wlan0_hotspot_activ', value: '' }, dialog);
  await settle(() => !button('Save').disabled);
  await tap('Save');
  await settle(() => text().includes('Saved'));
  expect(sent('SET_NETWORK_SETTINGS')).toMatchObject({
    data: {
      v_wlan0_hotspot: 1,
      v_wlan0_ssid: 'Farmhouse',
      v_wlan0_pw: expect.stringMatching(/./) as string,
    },
  });
});

test('what one server answers to a save does not stand under another one', async () => {
  const { button, farm, find, services, settle, text } = await openWifi();
  const { config } = services;
  farm.disturbance.mishaps = [{ cmd: 'SET_NETWORK_SETTINGS', delay: 700, refuse: true }];
  const password = find<HTMLInputElement>('input[type=password]');
  password.value = 'milk and honey';
  password.dispatchEvent(new Event('input'));
  await settle(() => text().includes('Not saved yet'));
  button('Save').click();
  await settle();
  button('Old barn').click();
  await settle(() => config.open_modals().length > 0);
  const [question] = config.open_modals();
  if (question) config.closeModal({}, question);
  await settle(() => config.open_modals()[0]?.type === 'save_report');
  expect(text()).not.toContain('refused');
});
