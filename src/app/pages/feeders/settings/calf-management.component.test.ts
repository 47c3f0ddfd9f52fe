import { expect, test, vi } from 'vitest';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { CalfManagementComponent } from './calf-management.component';

async function openPanel(title: string, content: string) {
  const screen = await openScreen(CalfManagementComponent, {}, { user: 'farmer' });
  const { element, farm, settle } = screen;
  const summaries = [...element.querySelectorAll('summary')];
  summaries.find(({ textContent }) => textContent.includes(title))?.click();
  await settle(() => element.querySelector(content) !== null);
  const heard = (cmd: string) => farm.heard().filter((command) => command['cmd'] === cmd);
  return { ...screen, heard };
}

test('a save goes on after a refusal, and shows what the feeder holds', async () => {
  const { element, farm, heard, settle, tap, text } = await openPanel('Behaviour', 'app-switch');
  const switches = () => [...element.querySelectorAll<HTMLInputElement>('[role=switch]')];
  const states = () => switches().map(({ checked }) => checked);
  expect(states()).toEqual([true, true, false]);
  switches()[1]?.click();
  switches()[2]?.click();
  await settle();
  farm.disturbance.mishaps = [{ cmd: 'SET_API_config', nth: 2, refuse: true }];
  await tap('Save');
  await settle(() => text().includes('Only a part was saved'));
  expect(heard('SET_API_config')).toHaveLength(6);
  expect(states()).toEqual([true, true, true]);
  expect(text()).toContain('Off was not taken. The feeder keeps On.');
  expect(text()).toContain('has taken 5 of 6');
  switches()[1]?.click();
  await settle(() => text().includes('Not saved yet'));
});

test('what a feeder has taken is saved, also when its word about it came too late', async () => {
  const { element, heard, services, settle, tap, text } = await openPanel(
    'Behaviour',
    'app-switch',
  );
  element.querySelectorAll<HTMLInputElement>('[role=switch]')[1]?.click();
  await settle(() => text().includes('Not saved yet'));
  const { wsHandler } = services;
  const send = wsHandler.sendWithResponse.bind(wsHandler);
  vi.spyOn(wsHandler, 'sendWithResponse').mockImplementation((message, tell, ...others) => {
    const isSlow = message.cmd === 'SET_API_config' && heard('SET_API_config').length === 1;
    return send(
      message,
      (reply, state) => (isSlow ? tell(undefined, 'TIMEOUT') : tell(reply, state)),
      ...others,
    );
  });
  await tap('Save');
  await settle(() => heard('GET_API_config').length === 3 && text().includes('Saved'));
  expect(heard('SET_API_config')).toHaveLength(6);
  expect(text()).not.toContain('Only a part was saved');
});

test('a number above the most is not saved as its first digits', async () => {
  const { button, text, type } = await openPanel('Settings', 'app-input-two-way-databinding');
  const days = 'Detach calf when it has not drunk for';
  await type(days, '20');
  expect([button('Save').disabled, text().includes('between 2')]).toEqual([true, true]);
  await type(days, '7');
  expect(button('Save').disabled).toBe(false);
});

test('a limit that nobody has touched is saved as the feeder had it', async () => {
  const screen = await openScreen(CalfManagementComponent, {}, { user: 'farmer' });
  const { element, farm, settle, tap, text, type } = screen;
  const other = await logIn(farm);
  const { address } = farm.home.feeders.find((feeder) => 'vorda_api' in feeder.address) ?? {};
  const data = { parameter: 'alarm_amount_adlib', value: 7990 };
  await other.ask({ cmd: 'SET_API_config', ...address, data });
  const summaries = [...element.querySelectorAll('summary')];
  summaries.find(({ textContent }) => textContent.includes('Quantity alarm'))?.click();
  await settle(() => text().includes('Threshold ad libitum'));
  await type('Threshold ad libitum', '6.5');
  await tap('Save');
  await settle(() => text().includes('Saved'));
  const held = await other.ask({ cmd: 'GET_API_config', ...address });
  expect(held?.['data']).toMatchObject({
    api_config_alarm_amount_adlib_start: '6500',
    api_config_alarm_amount_adlib: '7990',
  });
});

test('a save leaves alone what somebody else has changed meanwhile', async () => {
  const { element, farm, heard, settle, tap, text } = await openPanel('Behaviour', 'app-switch');
  const switches = () => [...element.querySelectorAll<HTMLInputElement>('[role=switch]')];
  const { vorda_api, vorda_feeder } = heard('GET_API_config')[0] ?? {};
  const other = await logIn(farm);
  const data = { parameter: 'alarm_speed_enabled', value: 0 };
  await other.ask({ cmd: 'SET_API_config', vorda_api, vorda_feeder, data });
  switches()[2]?.click();
  await settle();
  await tap('Save');
  await settle(() => text().includes('Saved'));
  expect(switches().map(({ checked }) => checked)).toEqual([true, false, true]);
});

test('what is entered outlasts an interruption of the feeder', async () => {
  const { element, farm, heard, settle, text } = await openPanel('Behaviour', 'app-switch');
  const speed = () => element.querySelectorAll<HTMLInputElement>('[role=switch]')[1];
  speed()?.click();
  await settle(() => text().includes('Not saved yet'));
  const [{ vorda_feeder } = {}] = heard('GET_API_config');
  farm.disturbance.off = [String(vorda_feeder)];
  farm.advance(1);
  await settle(() => text().includes('Feeder 5 is not connected.'));
  expect(element.querySelector('app-fold:not([hidden])')).toBeNull();
  farm.disturbance.off = [];
  farm.advance(1);
  await settle(() => heard('GET_API_config').length === 2 && speed() !== undefined);
  expect(speed()?.checked).toBe(false);
  expect(text()).toContain('Not saved yet');
});

test('whoever saves without a connection waits for it once, not for each value', async () => {
  const { element, services, settle, tap, text } = await openPanel('Behaviour', 'app-switch');
  element.querySelector<HTMLInputElement>('[role=switch]')?.click();
  await settle(() => text().includes('Not saved yet'));
  services.login.setOnlineState('LOGGED_IN_OFFLINE_TRY_TO_LOGIN');
  const send = vi.spyOn(services.wsHandler, 'sendWithResponse').mockImplementation((_, tell) => {
    tell(undefined, 'OFFLINE');
    return 'T1';
  });
  await tap('Save');
  await settle(() => text().includes('There is no connection'));
  expect(send.mock.calls.map(([{ cmd }]) => cmd)).not.toContain('SET_API_config');

  services.login.setOnlineState('LOGGED_IN_ONLINE');
  await settle(() => text().includes('Not saved yet'));
  expect(text()).not.toContain('There is no connection');
});

test('a stall moves only when the feeder agrees', async () => {
  const { farm, heard, services, settle, tap, text } = await openPanel('pens', 'ol button');
  const move = async () => {
    await tap('Stall 3, in pen 3');
    await settle(() => services.config.isModalOpen());
    const [request] = services.config.open_modals();
    if (request) services.config.closeModal({ key: 0, value: 'Calf pen 1' }, request);
  };
  farm.disturbance.mishaps = [{ cmd: 'SET_SETTINGS_STATION', nth: 1, refuse: true }];
  await move();
  await settle(() => services.config.open_modals()[0]?.type === 'info_dialog');
  services.config.closeLatestModal();
  await move();
  await settle(() => text() !== '' && heard('SET_SETTINGS_STATION').length === 2);
  expect(heard('SET_SETTINGS_STATION')[1]).toMatchObject({
    STATION: '3',
    data: { STATION_pen: 1 },
  });
  await settle(() => document.querySelector('[aria-label="Stall 3, in pen 1"]') !== null);
});

test.each([
  ['moved', { STATION_pen: 2 }, 'Stall 3, in pen 2', /Calf pen 1.*Calf pen 2/],
  ['closed', { STATION_MODE_enabled: 0 }, undefined, /Calf pen 1.*Off/],
])(
  'whoever moves a stall that somebody else has %s meanwhile is asked first',
  async (_, data, now, question) => {
    const { element, farm, heard, services, settle, tap } = await openPanel('pens', 'ol button');
    await tap('Stall 3, in pen 3');
    await settle(() => services.config.isModalOpen());
    const [choice] = services.config.open_modals();
    const { vorda_api, vorda_feeder } = heard('GET_SETTINGS_STATION').at(-1) ?? {};
    const other = await logIn(farm);
    const change = { cmd: 'SET_SETTINGS_STATION', vorda_api, vorda_feeder, STATION: '3' };
    await other.ask({ ...change, data });
    const stall = () =>
      element.querySelector('[aria-label^="Stall 3"]')?.getAttribute('aria-label');
    await settle(() => stall() === now);
    if (choice) services.config.closeModal({ key: 0, value: 'Calf pen 1' }, choice);
    await settle(() => services.config.open_modals()[0]?.type === 'delete_dialog');
    expect(JSON.stringify(services.config.open_modals()[0])).toMatch(question);
    expect(heard('SET_SETTINGS_STATION')).toHaveLength(1);
  },
);
