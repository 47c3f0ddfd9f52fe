import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { CalfFormComponent } from './calf-form.component';

beforeEach(() => {
  // The test's document knows no dialogs.
  Object.assign(HTMLDialogElement.prototype, {
    showModal: () => undefined,
    close(this: HTMLDialogElement) {
      this.dispatchEvent(new Event('close'));
    },
  });
});
afterEach(() => vi.useRealTimers());

const type = (field: HTMLInputElement | undefined, value: string) => {
  if (!field) throw new Error('No such field');
  field.value = value;
  for (const event of ['input', 'blur']) field.dispatchEvent(new Event(event));
};

test('the age follows from the birth that is picked, and is judged anew', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 7) });
  const calf = { CALF_iso: '7', CALF_number: 12, CALF_age: 250, CALF_grp: 0 };
  const { button, element, services, settle, tap } = await openScreen(CalfFormComponent, { calf });
  services.config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const [birth, age] = element.querySelectorAll('input');

  type(age, '255');
  await settle();
  birth?.click();
  await settle();
  await tap('1');
  expect(age?.value).toBe('271');
  expect(button('Save').disabled).toBe(true);

  type(age, '20');
  await settle();
  birth?.click();
  await settle();
  await tap('12');
  expect([birth?.value, age?.value]).toEqual(['2026-05-12', '18']);
  expect(button('Save').disabled).toBe(false);
});

test('a calf keeps a number that another feeder gave as well, but gets none that is taken', async () => {
  const calf = { CALF_iso: 'other', CALF_number: 12, CALF_age: 9, CALF_grp: 0 };
  const { button, element, services, settle } = await openScreen(
    CalfFormComponent,
    { calf },
    { user: 'farmer' },
  );
  const numbers = () =>
    Object.values(services.dataHandler.getCalvesListIso()).map(({ CALF_number }) => CALF_number);
  await expect.poll(numbers).toContain(12);
  const number = element.querySelectorAll('input')[2];
  expect(button('Save').disabled).toBe(false);

  const taken = numbers().find((other) => other !== 12);
  type(number, String(taken));
  await settle();
  expect(button('Save').disabled).toBe(true);
  type(number, '12');
  await settle();
  expect(button('Save').disabled).toBe(false);
});

test('entries are asked about until the feeder has taken them, and them alone', async () => {
  const farm = new Farm();
  const [one] = [...farm.home.calves.values()].filter(({ feeder }) => feeder.address['api']);
  if (!one) throw new Error('The farm has no calf.');
  const { CALF_iso, CALF_number, group: CALF_grp, feeder } = one;
  const calf = { CALF_iso, CALF_number, CALF_age: 9, CALF_grp, ...feeder.address };
  const { element, fixture, services, settle, tap, text } = await openScreen(
    CalfFormComponent,
    { calf },
    { user: 'farmer', farm },
  );
  const form = fixture.componentInstance;
  expect(await form.mayLeave()).toBe(true);
  type(element.querySelectorAll('input')[1], '99');
  await settle();
  const other = CALF_grp === 0 ? 1 : 0;
  // Meanwhile somebody else gives the calf another group.
  Object.assign(services.dataHandler.getCalvesListIso()[CALF_iso] ?? {}, { CALF_grp: other });
  void form.mayLeave();
  expect(services.config.open_modals()).toMatchObject([{ content: 'unsaved_changes' }]);

  await tap('Save');
  await expect.poll(text).toContain('Saved');
  expect(await form.mayLeave()).toBe(true);
  const sent = farm.heard().filter(({ cmd }) => cmd === 'SET_CALF_values');
  expect(sent).toMatchObject([{ data: { CALF_age: 99, CALF_grp: other } }]);
});
