import { expect, test } from 'vitest';
import { taxisOf } from '../../../../../../farm/areas/taxis/taxis';
import { openScreen } from '../../../../testing/open-screen';
import { PvnSettingsDosingsComponent } from './pvn-settings-dosings.component';

test('a level in edit keeps its row and its entry when somebody else deletes it', async () => {
  const screen = await openScreen(PvnSettingsDosingsComponent, {}, { user: 'farmer' });
  const { button, element, farm, find, settle, tap, text } = screen;
  const pvn4_taxi_id = taxisOf(farm.home)[0]?.mac;
  const rows = () => element.querySelectorAll('tbody tr').length;
  await settle(() => rows() === 5);
  await tap('Edit');
  const type = async (amount: string) => {
    const field = find<HTMLInputElement>('tbody input');
    field.value = amount;
    for (const event of ['input', 'blur']) {
      field.dispatchEvent(new Event(event));
      await settle();
    }
    return field.value;
  };
  expect(await type('1.7')).toBe('1.7');
  // No level doses nothing.
  expect(await type('0')).toBe('1.7');

  const left = { dosing_level_id: 'other', level: 2000, taxi_id: pvn4_taxi_id };
  farm.home.tell({ cmd: 'EVENT_pvn4_dosing_level', data: [left] });
  await settle(() => rows() === 2);
  expect(find<HTMLInputElement>('tbody tr:first-child input').value).toBe('1.7');
  expect(text()).toContain('Somebody else has deleted this dosing level.');
  expect(button('Save').disabled).toBe(true);
  await tap('Abort');
  expect(rows()).toBe(1);
});

test('a level is deleted once its user agrees, whose keyboard goes on in the next row', async () => {
  const screen = await openScreen(PvnSettingsDosingsComponent, {}, { user: 'farmer' });
  const { button, element, farm, services, settle } = screen;
  const rows = () => element.querySelectorAll('tbody tr');
  const press = (detail: number) =>
    element.querySelector('.delete')?.dispatchEvent(new MouseEvent('click', { detail }));
  const questions = services.config.open_modals;
  const answer = async (result?: object) => {
    const [question] = questions();
    if (question) services.config.closeModal(result, question);
    await settle();
  };
  await settle(() => rows().length === 5);
  // With a thumb that presses twice.
  press(1);
  press(1);
  expect(JSON.stringify(questions())).toContain('delete entry 1.0');
  await answer();
  const deleted = () => farm.heard().filter(({ cmd }) => cmd === 'DELETE_pvn4_dosing_level');
  expect(deleted()).toEqual([]);

  press(1);
  await answer({ delete_dialog: true });
  await settle(() => rows().length === 4);
  await settle(() => rows()[0]?.contains(document.activeElement) === true);
  press(2);
  expect(questions()).toEqual([]);
  expect(deleted()).toHaveLength(1);

  button('Add dose').click();
  button('Add dose').click();
  await settle();
  expect(services.config.open_modals()).toHaveLength(1);
});

test('a farm that counts in gallons cannot enter more than a taxi takes', async () => {
  const screen = await openScreen(PvnSettingsDosingsComponent, {}, { user: 'farmer' });
  const { button, find, services, settle, tap, text } = screen;
  services.wsHandler.sendWithResponse({ cmd: 'SET_SETTINGS', data: { volume: 7 } }, () => void 0);
  await settle(() => text().includes('gal'));
  await tap('Edit');
  const canSave = async (amount: string) => {
    const field = find<HTMLInputElement>('tbody input');
    field.value = amount;
    field.dispatchEvent(new Event('input'));
    await settle();
    return !button('Save').disabled;
  };
  expect([await canSave('26.1'), await canSave('26.2')]).toEqual([true, false]);
  await settle(() => text().includes('26.1 gal'));
  // It is 1.4 then, as everybody sees.
  expect(await canSave('1.45')).toBe(true);
});
