import { expect, onTestFinished, test, vi } from 'vitest';
import { logIn } from '../../../../farm/test-app';
import { recordOf } from '../../core/values';
import type { Environment } from '../../platform/build-settings';
import { openScreen } from '../../testing/open-screen';
import { DevicesSettingsComponent } from './devices-settings.component';

async function open(user = 'farmer', environment: Environment = 'VELMORA.LOCAL') {
  const screen = await openScreen(DevicesSettingsComponent, {}, { user, environment });
  const { element, farm, services, settle } = screen;
  const { config } = services;
  return {
    ...screen,
    heard: (cmd: string) => farm.heard().filter((message) => message['cmd'] === cmd),
    /** Answers the dialog on top, which it gives back. */
    answer: async (result?: object) => {
      await settle(() => config.open_modals().length > 0);
      const dialog = config.open_modals().at(-1);
      if (dialog) config.closeModal(result, dialog);
      await settle();
      return dialog;
    },
    unfold: async (name: string) => {
      const titles = [...element.querySelectorAll('summary')];
      titles.find(({ textContent }) => textContent.trim() === name)?.click();
      await settle(() => element.querySelector('app-machine-table') !== null);
    },
  };
}

test.each([
  ['Drovik', 1, ['velmora', 'api', 'feeder'], ['type', 'velmora', 'feeder_mac', 'api_mac']],
  [
    'Vorda',
    1,
    ['velmora', 'vorda_api', 'vorda_feeder'],
    ['type', 'velmora', 'vorda_feeder', 'vorda_api'],
  ],
  ['Pelvano', 2, ['velmora', 'pvn4_taxi_id'], ['type', 'velmora', 'pvn4_taxi_id']],
  ['Scalora', 1, ['velmora'], ['type', 'velmora', 'pj']],
  ['Velmora', 1, ['velmora'], ['type', 'velmora']],
])(
  'a %s is removed after %i questions, and named as its family is',
  async (family, ...expected) => {
    const { answer, find, heard, settle, unfold, services } = await open();
    const [questions, address, data] = expected;
    await unfold(family);
    const calves = () => Object.keys(services.dataHandler.getCalvesListIso()).length;
    const before = calves();
    find('.delete').click();
    for (let asked = 0; asked < questions; asked++) {
      expect(heard('REMOVE_DEVICE')).toEqual([]);
      expect(await answer({ delete_dialog: true })).toMatchObject({ type: 'delete_dialog' });
    }
    await settle(() => heard('REMOVE_DEVICE').length > 0);
    const [{ cmd, token, data: sent, ...rest } = {}] = heard('REMOVE_DEVICE');
    expect(cmd && token).toBeTruthy();
    expect(Object.keys(rest).sort()).toEqual(address.toSorted());
    expect(Object.keys(sent as object).sort()).toEqual(data.toSorted());
    const isFeeder = address.length === 3;
    await settle(() => calves() < before === isFeeder);
  },
);

test('a feeder gives its controller the new name, and a refusal is told', async () => {
  const { answer, button, farm, find, settle, text, unfold, services } = await open();
  await unfold('Drovik');
  button('Edit: Barn').click();
  await answer({ text_input: 'North barn ' });
  await settle(() => text().includes('North barn'));

  farm.disturbance.mishaps = [{ cmd: 'SET_DEVICE_NAME', refuse: true }];
  find('app-machine-table .button').click();
  await answer({ text_input: 'South barn' });
  await settle(() => services.config.open_modals().length > 0);
  expect(await answer()).toMatchObject({ refusal: { message: { cmd: 'SET_DEVICE_NAME' } } });
});

test('a name that was refused comes back, and one that somebody else has given stays if wanted', async () => {
  const { answer, button, farm, heard, settle, text, unfold, services } = await open();
  const other = await logIn(farm);
  const taxi = services.devicesService.getPvn4Devices()[0]?.device_mac;
  await unfold('Pelvano');
  farm.disturbance.mishaps = [{ cmd: 'SET_DEVICE_NAME', nth: 1, refuse: true }];
  button('Edit: Taxi 1').click();
  await answer({ text_input: 'Milk cart' });
  await settle(() => services.config.open_modals().length === 2);
  expect(await answer()).toHaveProperty('refusal');

  const data = { device_mac: taxi, device_name: 'Old taxi' };
  await other.ask({ cmd: 'SET_DEVICE_NAME', data });
  await settle(() => text().includes('Old taxi'));
  expect(await answer({ text_input: 'Milk cart' })).toHaveProperty('text_input', 'Milk cart');
  expect(await answer()).toHaveProperty('header', 'changed_by_others');
  expect(heard('SET_DEVICE_NAME')).toHaveLength(2);
});

test('a machine that somebody else removes meanwhile is named as gone', async () => {
  const { answer, button, farm, heard, settle, text, unfold, services } = await open();
  const other = await logIn(farm);
  const pvn4_taxi_id = services.devicesService.getPvn4Devices()[0]?.device_mac;
  await unfold('Pelvano');
  button('Edit: Taxi 1').click();
  await other.ask({ cmd: 'REMOVE_DEVICE', data: { pvn4_taxi_id } });
  await settle(() => !text().includes('Taxi 1'));
  await answer({ text_input: 'Milk cart' });
  const named = `“Taxi 1, ${pvn4_taxi_id}”`;
  expect(await answer()).toHaveProperty('content_no_label', expect.stringContaining(named));
  expect(heard('SET_DEVICE_NAME')).toEqual([]);
});

test('whoever may only look has no buttons, and passes no machine to the farm', async () => {
  const { element, farm, heard, settle, text, unfold } = await open('helper', 'VELMORA.NET');
  await unfold('Pelvano');
  expect(text()).toContain('Taxi 1');
  expect(element.querySelectorAll('.list button')).toHaveLength(0);
  const data = { initial_device: 'A1', type: 'PJ', registration_id: 'X' };
  farm.say(JSON.stringify({ cmd: 'SET_REGISTRATION_TOKEN', message: 'SUCCESS', data }));
  await settle();
  expect(heard('ADD_DEVICE_TO_FARM')).toEqual([]);
});

test('a code stays on show while others add machines, and goes once its own is entered', async () => {
  const { answer, button, farm, heard, services, settle } = await open('farmer', 'VELMORA.NET');
  const { config } = services;
  const wait = () => config.loadingscreen();
  const other = await logIn(farm, 'cloud');
  await other.ask({ cmd: 'GET_REGISTRATION_ID' });
  farm.advance(5);
  button('Add machine').click();
  expect(await answer({ key: 'PJ' })).toMatchObject({ type: 'select_mobile' });
  await settle(() => wait().state === 'REGISTRATION_PJ');
  const code = wait().registration_id;

  // Somebody enters each code ten seconds after it was asked for.
  farm.advance(5);
  await settle(() => heard('ADD_DEVICE_TO_FARM').length === 1);
  expect(heard('ADD_DEVICE_TO_FARM')[0]).not.toHaveProperty('data.registration_id', code);
  expect(wait()).toMatchObject({ state: 'REGISTRATION_PJ', registration_id: code });

  farm.advance(5);
  await settle(() => heard('ADD_DEVICE_TO_FARM').length === 2);
  const added = recordOf(heard('ADD_DEVICE_TO_FARM').at(-1)?.['data']);
  expect(added).toMatchObject({ registration_id: code });
  await settle(() => wait().state === 'SUCCESS');
  expect(services.devicesService.getDevice(String(added['device_mac']))).toBeDefined();
});

test('a code runs out by the clock, as a phone sleeps', async () => {
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { answer, button, services, settle } = await open('farmer', 'VELMORA.NET');
  const wait = () => services.config.loadingscreen();
  button('Add machine').click();
  await answer({ key: 'DVX' });
  await settle(() => wait().state === 'REGISTRATION_DVX');
  vi.advanceTimersByTime(1000);
  await settle(() => wait().timer === '00:59:59');
  vi.setSystemTime(Date.now() + 3_598_000);
  vi.advanceTimersByTime(1000);
  await settle(() => wait().state === 'SUCCESS');
  expect(services.config.open_modals()).toEqual([]);
});

test('a code of digits alone is known again when its machine has registered', async () => {
  const { answer, button, farm, heard, services, settle } = await open('farmer', 'VELMORA.NET');
  const wait = () => services.config.loadingscreen();
  const data = { registration_id: 481516 };
  farm.disturbance.mishaps = [{ cmd: 'GET_REGISTRATION_ID', refuse: { data } }];
  button('Add machine').click();
  await answer({ key: 'PJ' });
  await settle(() => wait().registration_id === '481516');
  const machine = { initial_device: 'A1', type: 'PJ', ...data };
  farm.say(JSON.stringify({ cmd: 'SET_REGISTRATION_TOKEN', data: machine }));
  await settle(() => wait().state !== 'REGISTRATION_PJ');
  expect(heard('ADD_DEVICE_TO_FARM')[0]).toHaveProperty('data.registration_id', 481516);
});
