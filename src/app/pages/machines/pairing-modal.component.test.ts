import { expect, onTestFinished, test, vi } from 'vitest';
import { logIn } from '../../../../farm/test-app';
import { openScreen } from '../../testing/open-screen';
import { PairingModalComponent, type Pairing } from './pairing-modal.component';

const open = (content: Pairing) =>
  openScreen(
    PairingModalComponent,
    { settings: { type: 'feeder-overview-modal', content } },
    { user: 'developer' },
  );

test.each([
  ['SUCCESS', 'The serial number was set.'],
  ['SERIAL_NUMBER_EXISTS', 'This serial number exists already.'],
  ['ERROR', 'The serial number could not be set.'],
  ['BUSY', 'The serial number could not be set.'],
])('the answer %s to a serial number reads "%s"', async (answer, words) => {
  const { button, farm, settle, tap, text, type } = await open({ type: 'set_sernr' });
  farm.disturbance.mishaps = [{ cmd: 'SET_pvn4_sernr', refuse: { answer } }];
  expect(button('Set serial number').disabled).toBe(true);
  await type('Serial number', '77');
  await tap('Set serial number');
  await settle(() => text().includes(words));
  const sent = farm.heard().find(({ cmd }) => cmd === 'SET_pvn4_sernr');
  expect(sent).toHaveProperty('data', { sernr: '77' });
});

test('a hub is paired as a taxi is, by the id that its server has told', async () => {
  const screen = await open({ type: 'select_lumora', velmora: 'V', taxis: [610008] });
  const { element, farm, services, settle, tap, text } = screen;
  const add = () => [...element.querySelectorAll<HTMLButtonElement>('[type=submit]')].at(-1);
  expect(add()?.disabled).toBe(true);
  await tap('...');
  const [list] = services.config.open_modals();
  expect(list).toMatchObject({ header: 'select_lumora' });
  if (list) services.config.closeModal({ key: 610008, value: '610008' }, list);
  await settle(() => add()?.disabled === false);
  farm.disturbance.mishaps = [{ cmd: 'SET_used_taxi', refuse: true }];
  add()?.click();
  await settle(() => text().includes('The machine could not be added.'));
  const sent = farm.heard().find(({ cmd }) => cmd === 'SET_used_taxi');
  expect(sent).toMatchObject({ data: 610008, velmora: 'V' });
});

test('a taxi that somebody else has added meanwhile is there, whoever asked first', async () => {
  const { element, farm, settle, tap, text, type } = await open({
    type: 'select_taxi',
    taxis: [250017],
  });
  const other = await logIn(farm);
  await other.ask({ cmd: 'SET_used_taxi', data: 250017 });
  await type('Serial number', '250017');
  await tap('Add taxi');
  await settle(() => element.querySelector('.note') !== null);
  expect(text()).toContain('The machine was added.');
});

test('a taxi whose server answers late is added all the same', async () => {
  const { farm, settle, tap, text, type } = await open({ type: 'select_taxi', taxis: [250017] });
  await type('Serial number', '250017');
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  farm.disturbance.mishaps = [{ cmd: 'SET_used_taxi', delay: 30_000 }];
  await tap('Add taxi');
  vi.advanceTimersByTime(21_000);
  await settle(() => text().includes('It may be done all the same.'));
  vi.advanceTimersByTime(10_000);
  await settle(() => text().includes('The machine was added.'));
});

test('a serial number that is refused late says nothing about the next one', async () => {
  const { farm, settle, tap, text, type } = await open({ type: 'set_sernr' });
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  farm.disturbance.mishaps = [
    { cmd: 'SET_pvn4_sernr', nth: 1, delay: 200_000, refuse: { answer: 'ERROR' } },
    { cmd: 'SET_pvn4_sernr', nth: 2, refuse: { answer: 'SUCCESS' } },
  ];
  await type('Serial number', '77');
  await tap('Set serial number');
  vi.advanceTimersByTime(181_000);
  await settle();
  await type('Serial number', '78');
  await tap('Set serial number');
  await settle(() => text().includes('The serial number was set.'));
  vi.advanceTimersByTime(20_000);
  await settle();
  expect(text()).toContain('The serial number was set.');
});
