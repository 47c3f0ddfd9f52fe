import { expect, test } from 'vitest';
import { taxisOf } from '../../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../../farm/farm';
import { logIn } from '../../../../../../farm/test-app';
import { openScreen } from '../../../../testing/open-screen';
import { PvnSettingsTimerComponent } from './pvn-settings-timer.component';

/** The unit in the farm's settings. */
const fahrenheit = 11;

async function openTimers(temp?: number) {
  const farm = new Farm();
  if (temp) for (const { settings } of farm.accounts.users) settings['temp'] = temp;
  const screen = await openScreen(PvnSettingsTimerComponent, {}, { user: 'farmer', farm });
  await screen.settle(() => screen.element.querySelector('tbody') !== null);
  return screen;
}

test('a target out of reach locks the save, a guess does not, and news leave all that is entered', async () => {
  const { button, element, farm, settle, tap, services } = await openTimers();
  const [taxi] = taxisOf(farm.home);
  await tap('Edit');
  const fields = () => [...element.querySelectorAll<HTMLInputElement>('tbody input')];
  const type = async (index: number, text: string) => {
    const field = fields()[index];
    if (!field) throw new Error(`There is no field ${index}.`);
    field.value = text;
    field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new Event('blur'));
    await settle();
  };
  await type(0, '12');
  expect(button('Save').disabled).toBe(true);
  await type(0, '45');
  expect(button('Save').disabled).toBe(false);
  await type(1, '5');
  expect(button('Save').disabled).toBe(false);

  const timer = { timer_number: 1, time: '07:00', state: 1, process: 0, temp_c: 30, temp_f: 86 };
  const told = { cmd: 'EVENT_pvn4_timer', pvn4_taxi_id: taxi?.mac };
  farm.home.tell({ ...told, data: { timer: [timer] } });
  await settle(() => element.querySelector('tbody .time')?.textContent.includes('07:00') === true);
  expect(fields().map(({ value }) => value)).toEqual(['45', '5', '32']);
  // The tanks are still those that were told before.
  expect(element.querySelector('app-heating-forecast app-chart')).not.toBeNull();

  await type(1, '60');
  // Guesses are lost without a question, entries are not.
  expect(services.canDeactive.hasChange()).toBe(true);
  await type(0, '30');
  expect(services.canDeactive.hasChange()).toBe(false);
});

test('whoever presses twice is asked once, and only about another timer', async () => {
  const { element, settle, services } = await openTimers();
  const pressTwice = async (selector: string) => {
    const button = element.querySelector<HTMLElement>(selector);
    button?.click();
    button?.click();
    await settle();
    return services.config.open_modals().length;
  };
  expect(await pressTwice('tbody button')).toBe(0);
  expect(await pressTwice('tbody .time')).toBe(1);
  expect(await pressTwice('tbody:last-child button')).toBe(2);
});

test('whoever turns to another timer needs no connection for it', async () => {
  const { element, farm, settle, services } = await openTimers();
  const edit = async (timer: string) => {
    element.querySelector<HTMLElement>(`${timer} button`)?.click();
    await settle();
  };
  await edit('tbody');
  farm.disturbance.refuse = true;
  farm.hangUp();
  await settle(() => services.login.getOnlineState() !== 'LOGGED_IN_ONLINE');
  await edit('tbody:last-child');
  const [question] = services.config.open_modals();
  if (question) services.config.closeModal({}, question);
  await settle(() => element.querySelector('tbody:last-child input') !== null);
});

test('a timer that has a time but is off says that it will not run, before and after it is saved', async () => {
  const { element, services, settle, tap, text } = await openTimers();
  const last = () => element.querySelector<HTMLElement>('tbody:last-child');
  last()?.querySelector('button')?.click();
  await settle();
  last()?.querySelector<HTMLElement>('.time')?.click();
  await settle();
  const [picker] = services.config.open_modals();
  if (picker) services.config.closeModal({ time_hour: '19', time_minute: '15' }, picker);
  await settle(() => text().includes('Will not run at 19:15'));
  await tap('Save');
  await settle(() => last()?.querySelector('input') === null);
  expect(text()).toContain('Will not run at 19:15');
});

test('where the farm counts in °F, a target that nobody touches goes back in both units as it came', async () => {
  const { element, farm, settle, tap } = await openTimers(fahrenheit);
  const [taxi] = taxisOf(farm.home);
  const timer = { timer_number: 1, time: '07:00', state: 1, process: 0, temp_c: 39, temp_f: 102 };
  const told = { cmd: 'EVENT_pvn4_timer', pvn4_taxi_id: taxi?.mac };
  farm.home.tell({ ...told, data: { timer: [timer] } });
  await settle(() => element.textContent.includes('07:00'));
  const sent = () => farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_timer');
  await tap('Edit', 'Save');
  await settle(() => sent().length === 1);
  expect(sent()).toMatchObject([{ data: { temp_c: 39, temp_f: 102 } }]);
  await settle(() => element.querySelector('input') === null);

  await tap('Edit');
  const field = element.querySelector('input');
  if (field) field.value = '101';
  field?.dispatchEvent(new Event('input'));
  await settle();
  await tap('Save');
  await settle(() => sent().length === 2);
  expect(sent()[1]).toMatchObject({ data: { temp_c: 38, temp_f: 101 } });
});

test('a guessed level above the tank is not sent by its first digits', async () => {
  const { farm, settle, tap, type } = await openTimers();
  await tap('Edit');
  await type('Estimated level', '3000');
  await tap('Save');
  const sent = () => farm.heard().find(({ cmd }) => cmd === 'SET_pvn4_timer');
  await settle(() => sent() !== undefined);
  expect(sent()).toMatchObject({ data: { simulate_level: 100_000 } });
});

test('a target that replaces somebody else’s is the same in both units', async () => {
  const { element, farm, services, settle, tap } = await openTimers(fahrenheit);
  const [taxi] = taxisOf(farm.home);
  const other = await logIn(farm);
  const change = async (temp_c: number, temp_f: number) => {
    const data = { timer_number: 1, temp_c, temp_f };
    await other.ask({ cmd: 'SET_pvn4_timer', pvn4_taxi_id: taxi?.mac, data });
    await settle();
  };
  await change(38, 101);
  await settle(() => element.textContent.includes('101'));
  await tap('Edit');
  const field = element.querySelector('input');
  if (field) field.value = '100';
  field?.dispatchEvent(new Event('input'));
  await settle();
  await change(45, 113);

  await tap('Save');
  const dialogs = services.config.open_modals;
  await settle(() => dialogs().length > 0);
  const [question] = dialogs();
  if (question) services.config.closeModal({}, question);
  const sent = () => farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_timer');
  await settle(() => sent().length > 2);
  expect(sent()[2]).toMatchObject({ data: { temp_c: 38, temp_f: 100 } });
});

test('a target stays as it was typed when other units are chosen meanwhile', async () => {
  const { element, farm, settle, tap, type } = await openTimers(fahrenheit);
  await tap('Edit');
  await type('Temperature unit', '98');
  const otherWindow = await logIn(farm);
  await otherWindow.ask({ cmd: 'SET_SETTINGS', data: { temp: 13 } });
  await settle(() => element.querySelector('input')?.value === '37');
  await tap('Save');
  const sent = () => farm.heard().find(({ cmd }) => cmd === 'SET_pvn4_timer');
  await settle(() => sent() !== undefined);
  expect(sent()).toMatchObject({ data: { temp_c: 37, temp_f: 98 } });
});
