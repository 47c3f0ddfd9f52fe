import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { CalfFormComponent } from './calf-form.component';

afterEach(() => vi.useRealTimers());

const type = (field: HTMLInputElement, value: string) => {
  field.value = value;
  for (const event of ['input', 'blur']) field.dispatchEvent(new Event(event));
};

/** The form of the first calf of the farm, whose feeders have told their calves. */
async function open() {
  const farm = new Farm();
  const [calf, other] = [...farm.home.calves.values()];
  if (!calf || !other) throw new Error('The farm has no calves.');
  const { CALF_iso } = calf;
  const screen = await openScreen(CalfFormComponent, { CALF_iso }, { user: 'farmer', farm });
  const { element, services, button, settle } = screen;
  await settle(() => !button('Save').disabled);
  const [birth, age, number] = element.querySelectorAll('input');
  if (!birth || !age || !number) throw new Error('The form has no fields.');
  return { ...screen, calf, other, birth, age, number, questions: services.config.open_modals };
}

test('the age follows from the birth that is picked, and is judged anew', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 25, 7) });
  const { birth, age, button, services, settle, tap } = await open();
  services.config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;

  type(age, '255');
  await settle();
  birth.click();
  await settle();
  await tap('1');
  expect(age.value).toBe('266');
  expect(button('Save').disabled).toBe(true);

  type(age, '20');
  await settle();
  birth.click();
  await settle();
  await tap('12');
  expect([birth.value, age.value]).toEqual(['12.05.2026', '13']);
  expect(button('Save').disabled).toBe(false);

  // No feeder has calves that were born today.
  birth.click();
  await settle();
  await tap('25');
  expect([birth.value, age.value]).toEqual(['12.05.2026', '13']);
});

test('an age that is typed after a midnight without the feeder is that of the new day', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 25, 23, 30) });
  const { age, button, calf, farm, settle, sleepUntil, tap, text } = await open();
  const before = Number(age.value);
  farm.disturbance.refuse = true;
  farm.hangUp();
  await sleepUntil(new Date(2026, 4, 26, 6));
  await settle(() => age.value === String(before + 1));
  type(age, '40');
  farm.disturbance.refuse = false;
  await settle(() => !button('Save').disabled);
  await tap('Save');
  await expect.poll(text).toContain('Saved');
  const { born } = farm.home.calves.get(calf.CALF_iso) ?? calf;
  expect(farm.home.clock.day - born).toBe(40);
});

test('a calf keeps a number that another feeder gave as well, but gets none that is taken', async () => {
  const { number, button, calf, other, settle } = await open();
  type(number, String(other.CALF_number));
  await settle();
  expect(button('Save').disabled).toBe(true);
  type(number, String(calf.CALF_number));
  await settle();
  expect(button('Save').disabled).toBe(false);
});

test('entries are asked about until the feeder has taken them, and all others follow the farm', async () => {
  const { farm, fixture, calf, age, number, questions, settle, tap, text } = await open();
  const form = fixture.componentInstance;
  expect(await form.mayLeave()).toBe(true);
  type(age, '99');
  await settle();
  const device = await logIn(farm);
  const { CALF_iso, feeder } = calf;
  const data = { CALF_number: 8888 };
  await device.ask({ cmd: 'SET_CALF_values', ...feeder.address, CALF_iso, data });
  await settle(() => number.value === '8888');
  void form.mayLeave();
  expect(questions()).toMatchObject([{ content: 'unsaved_changes' }]);

  await tap('Save');
  await expect.poll(text).toContain('Saved');
  expect(await form.mayLeave()).toBe(true);
  const changed = farm.home.calves.get(CALF_iso);
  expect(changed).toMatchObject({ CALF_number: 8888, born: farm.home.clock.day - 99 });
});

test('a calf does not get a group that somebody else has given up meanwhile', async () => {
  const { calf, button, questions, services, settle, tap, text, farm } = await open();
  const other = await logIn(farm);
  const group = { ...calf.feeder.address, GROUP_nr: 3 };
  await other.ask({ cmd: 'CURVE_copy', ...calf.feeder.address, data: { source: 0, target: 3 } });
  const { feeder } = calf.feeder.address;
  await settle(() => services.dataHandler.getFeedingGroups(String(feeder))?.includes(3) === true);
  await tap(`${calf.group + 1}`);
  const [list] = questions();
  expect(list?.content).toMatchObject({ obj_array: [{}, {}, {}, { key: 4 }] });
  if (list) services.config.closeModal({ key: 4, value: '4' }, list);
  await settle();
  expect(button('Save').disabled).toBe(false);
  await other.ask({ cmd: 'CURVE_clear', ...group });
  await settle(() => button('Save').disabled);
  expect(text()).toContain('No longer there: Feeding group 4');
});
