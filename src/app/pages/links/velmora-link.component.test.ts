import { expect, test } from 'vitest';
import type { Wish } from '../../../../farm/control';
import { logIn } from '../../../../farm/test-app';
import { noLinks } from '../../areas/links/link-commands';
import { openScreen } from '../../testing/open-screen';
import { VelmoraLinkComponent } from './velmora-link.component';

async function open(mishaps: Wish['mishaps'] = [], user = 'farmer') {
  const { Farm } = await import('../../../../farm/farm');
  const farm = new Farm();
  farm.disturbance.mishaps = mishaps;
  const screen = await openScreen(VelmoraLinkComponent, {}, { user, farm });
  const { element, services, settle } = screen;
  const { config } = services;
  return {
    ...screen,
    heard: (cmd: string) => farm.heard().filter((message) => message['cmd'] === cmd),
    tokens: () => [...element.querySelectorAll('code')].map(({ textContent }) => textContent),
    confirm: async () => {
      await settle(() => config.open_modals().length > 0);
      const dialog = config.open_modals().at(-1);
      if (dialog) config.closeModal({ delete_dialog: true }, dialog);
    },
  };
}

test('a new token takes the place of the old one, also when its answer is lost', async () => {
  const { confirm, farm, heard, settle, tap, text, tokens } = await open();
  await settle(() => tokens().length === 1);
  expect(text()).toContain('No connection token yet Last data exchange: -');
  await tap('Generate token: VIDORarar');
  expect(heard('GENERATE_ROREZ_AROV_CONNECTION_TOKEN')).toEqual([]);
  await confirm();
  await settle(() => tokens().length === 2);
  expect(text()).not.toContain('1970');

  const [before] = tokens();
  const cmd = 'GENERATE_VELMORA_LINK_CONNECTION_TOKEN';
  farm.disturbance.mishaps = [{ cmd, refuse: { message: 'SUCCESS' } }];
  const asked = heard('GET_VELMORA_LINKS').length;
  await tap('Generate token: Velmora Link');
  await confirm();
  await settle(() => heard('GET_VELMORA_LINKS').length > asked);
  expect(tokens()[0]).toBe(before);
});

test('a token that somebody else has made stands there for whoever comes back to the page', async () => {
  const { farm, settle, tokens } = await open();
  await settle(() => tokens().length === 1);
  const [before] = tokens();
  const other = await logIn(farm);
  const data = { product: '_VelmoraLink' };
  await other.ask({ cmd: 'GENERATE_VELMORA_LINK_CONNECTION_TOKEN', data });
  window.dispatchEvent(new Event('focus'));
  await settle(() => tokens()[0] !== before);
  expect(tokens()).toHaveLength(1);
});

test('the settings go back whole, with what only the server knows', async () => {
  const velmora_link_settings = { language: 'de', decimal_separator: ',', lom: 'DE', hide_lom: 1 };
  const answer = { message: 'SUCCESS', data: { velmora_link_settings } };
  const links = await open([{ cmd: 'GET_VELMORA_LINKS', refuse: answer }]);
  const { button, element, heard, settle, tap } = links;
  await settle(() => element.querySelector('summary') !== null);
  element.querySelector('summary')?.click();
  await settle(() => element.querySelector('app-custom-settings label') !== null);
  const tags = [...element.querySelectorAll('label')];
  tags.find(({ textContent }) => textContent.trim() === 'lb')?.click();
  await settle(() => !button('Save').disabled);
  await tap('Save');
  await settle(() => heard('SET_VELMORA_LINK_SETTINGS').length > 0);
  const [{ data } = {}] = heard('SET_VELMORA_LINK_SETTINGS');
  expect(data).toMatchObject({ weight: 3, language: 'de', decimal_separator: ',', lom: 'DE' });
  expect(data).not.toHaveProperty('hide_lom');
});

test('a setting that somebody else has saved meanwhile stays', async () => {
  const { button, element, farm, heard, settle, tap } = await open();
  const sent = () => heard('SET_VELMORA_LINK_SETTINGS').map(({ data }) => data);
  await settle(() => element.querySelector('summary') !== null);
  element.querySelector('summary')?.click();
  await settle(() => element.querySelector('app-custom-settings label') !== null);
  const labels = [...element.querySelectorAll('label')];
  labels.find(({ textContent }) => textContent.trim() === 'lb')?.click();
  await settle(() => !button('Save').disabled);
  const other = await logIn(farm);
  const data = { ...noLinks.settings, decimal_separator: ',', temp: 14 };
  await other.ask({ cmd: 'SET_VELMORA_LINK_SETTINGS', data });
  await tap('Save');
  await settle(() => sent().length === 2);
  expect(sent()[1]).toMatchObject({ weight: 3, temp: 14 });
});

test('nothing can be changed before the links are known', async () => {
  const { element, settle, text } = await open([{ cmd: 'GET_VELMORA_LINKS', refuse: true }]);
  await settle(() => text().includes('has refused this'));
  expect(element.querySelector('app-fold, .programs')).toBeNull();
});

test('whoever loses the right to the links sees no token of a herd program any more', async () => {
  const { button, farm, settle, text } = await open([], 'helper');
  await settle(() => text().includes('VIDORarar'));
  const settings = { settings_velmora_link: { access: 'none' } };
  const owner = await logIn(farm);
  await owner.ask({
    cmd: 'UPDATE_USER_ACCESS',
    data: { user_id: 2, user_access: { settings } },
  });
  await settle(() => !text().includes('VIDORarar'));
  expect(button('Generate token: Velmora Link').disabled).toBe(true);
});
