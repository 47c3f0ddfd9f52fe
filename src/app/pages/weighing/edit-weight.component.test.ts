import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { weighingsOf } from '../../../../farm/areas/weighing/scales';
import { logIn } from '../../../../farm/test-app';
import type { WeighingEntry } from '../../areas/weighing/weighing-records';
import { openScreen } from '../../testing/open-screen';
import { EditWeightComponent } from './edit-weight.component';

const weighing = {
  id: 9001,
  time: 4e9,
  weight: '35.3',
  container: 2,
  id_unidentified: '17',
  id_data: { id_mode: 'id_number', id_number: '17' },
} satisfies WeighingEntry;

const scaleOf = (farm: Farm): string =>
  Object.values(farm.home.devices)
    .flatMap(({ devices }) => Object.values(devices ?? {}))
    .find(({ type }) => type === 'PJ')?.device_mac ?? '';

async function openDialog(entry: WeighingEntry = weighing, farm = new Farm()) {
  const pj = scaleOf(farm);
  const settings = { type: 'edit_weight', content: { pj, entry } } as const;
  const screen = await openScreen(EditWeightComponent, { settings }, { user: 'farmer', farm });
  const { element, services, settle } = screen;
  const say = (data: object) =>
    farm.say(JSON.stringify({ event_type: 'pj_api:list_weighing', pj, data }));
  await settle(() => (services.scaloraService.getListWeighings(pj)?.length ?? 0) > 3);
  say({ action: 'add', entry });
  await settle(() => element.querySelectorAll('input').length === 3);
  const heard = () => farm.heard().filter(({ cmd }) => cmd === 'pj_api:weighing_edit');
  return { ...screen, farm, pj, say, heard };
}

test('a weight is corrected, and the number that the calf was known by stays', async () => {
  const { button, field, heard, pj, settle, type } = await openDialog();
  expect([field('Weight (kg)').value, field('Ear tag').value]).toEqual(['35.4', '17']);
  expect(button('Save').disabled).toBe(false);
  await type('Ear tag', 'DE 012');
  expect(button('Save').disabled).toBe(true);
  await type('Ear tag', '17');
  await type('Weight (kg)', '41.2');
  field('Weight (kg)').dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await settle(() => heard().length > 0);
  const data = { action: 'edit_entry', data: { ...weighing, weight: 41.2 } };
  expect(heard()).toMatchObject([{ pj, data }]);
});

test('what is typed waits for a silent scale, and for nothing once the weighing is gone', async () => {
  const { button, farm, field, pj, say, settle, text, type } = await openDialog();
  await type('Weight (kg)', '41.2');
  farm.disturbance.off = [pj];
  farm.advance(1);
  await settle(() => text().includes('4711 is not connected.'));
  expect([button('Save').disabled, button('Delete').disabled]).toEqual([true, true]);
  // The farm's own list lacks this weighing.
  farm.disturbance.mishaps = [{ cmd: 'pj_api:list_weighing', drop: true }];
  farm.disturbance.off = [];
  farm.advance(1);
  await settle(() => !button('Save').disabled);
  expect(field('Weight (kg)').value).toBe('41.2');

  say({ action: 'delete', id: 9001 });
  await settle(() => text().includes('Somebody has deleted this weighing.'));
  expect(button('Save').disabled).toBe(true);
});

test('a weighing that somebody else deletes keeps its weight on show', async () => {
  const { field, say, settle, text } = await openDialog();
  say({ action: 'delete', id: 9001 });
  await settle(() => text().includes('Somebody has deleted this weighing.'));
  expect(field('Weight (kg)').value).toBe('35.4');
});

test('an ear tag that somebody else has given during an interruption stays', async () => {
  const farm = new Farm();
  const pj = scaleOf(farm);
  const entry = weighingsOf(farm.home, pj).find(({ container }) => container);
  const { heard, settle, tap, type } = await openDialog(entry, farm);
  const lom = '276000999999999';
  farm.disturbance.mishaps = [{ cmd: 'pj_api:list_weighing', delay: 300 }];
  farm.hangUp();
  const other = await logIn(farm);
  const data = { action: 'edit_entry', data: { ...entry, lom } };
  const reply = await other.ask({ cmd: 'pj_api:weighing_edit', pj, data });
  expect(reply).toMatchObject({ mqtt_return: 0 });
  await type('Weight (kg)', '41.2');
  await tap('Save');
  await settle(() => heard().length > 1);
  expect(heard()[1]).toMatchObject({ data: { data: { lom, weight: 41.2 } } });
});

test('a weight typed as it stood goes back as it was told, and an emptied ear tag stays', async () => {
  const entry = { id: 9002, time: 4e9, weight: '35.3', container: 2, lom: '276000121300026' };
  const { heard, settle, tap, text, type } = await openDialog(entry);
  await type('Ear tag', '');
  expect(text()).toContain('The weighing keeps its ear tag.');
  await type('Container', '3');
  await type('Weight (kg)', '41.2');
  await type('Weight (kg)', '35.4');
  await tap('Save');
  await settle(() => heard().length > 0);
  expect(heard()[0]).toMatchObject({
    data: { data: { weight: 35.3, container: 3, lom: entry.lom } },
  });
});

test('a weighing that the scale deletes too late was deleted by nobody else', async () => {
  const { button, farm, heard, say, services, settle, told } = await openDialog();
  const { wsHandler } = services;
  const send = wsHandler.sendWithResponse.bind(wsHandler);
  wsHandler.sendWithResponse = (message, callback) => send(message, callback, 100);
  farm.disturbance.mishaps = [{ cmd: 'pj_api:weighing_edit', drop: true }];
  button('Delete').click();
  button('Delete').click();
  await settle();
  const questions = services.config.open_modals();
  expect(questions).toHaveLength(1);
  for (const question of questions) services.config.closeModal({ delete_dialog: true }, question);
  await settle(() => services.config.loadingscreen().state === 'TIMEOUT');
  expect([heard().length, told.close.length]).toEqual([1, 0]);
  say({ action: 'delete', id: 9001 });
  await settle(() => told.close.length === 1);
});

test('a weight that is being typed stays the same when other units are chosen meanwhile', async () => {
  const { farm, field, heard, services, settle, tap } = await openDialog();
  const weight = field('Weight (kg)');
  weight.focus();
  weight.value = '50';
  weight.dispatchEvent(new Event('input'));
  const otherWindow = await logIn(farm);
  await otherWindow.ask({ cmd: 'SET_SETTINGS', data: { weight: 3 } });
  await settle(() => services.converters.measures.weight.unit === 'lb');
  await tap('Save');
  await settle(() => heard().length > 0);
  expect(heard()[0]).toMatchObject({ data: { data: { weight: 50 } } });
});

test('of a weight that was typed too exactly nothing stays that its user has deleted', async () => {
  const { field, heard, settle, tap } = await openDialog();
  const weight = field('Weight (kg)');
  for (const text of ['41.04', '41.0', '41']) {
    weight.value = text;
    weight.dispatchEvent(new Event('input'));
    await settle();
  }
  await tap('Save');
  await settle(() => heard().length > 0);
  expect(heard()[0]).toMatchObject({ data: { data: { weight: 41 } } });
});
