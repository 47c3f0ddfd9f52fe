import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { taxisOf } from '../../../../../../farm/areas/taxis/taxis';
import { PvnSettingsService } from '../../../../areas/taxis/pvn-settings-service';
import { openScreen } from '../../../../testing/open-screen';
import { PvnSettingsCurvesComponent } from './pvn-settings-curves.component';

const curve = (...amounts: number[]) => ({
  curve_number: 1,
  point_count: amounts.length,
  crc: 1,
  points: amounts.map((y, at) => ({ x: at * 10, y })),
});

async function open() {
  const screen = await openScreen(PvnSettingsCurvesComponent, {}, { user: 'farmer' });
  const { farm, element, settle } = screen;
  const [first, second] = taxisOf(farm.home);
  if (!first || !second) throw new Error('No taxis');
  const rows = () =>
    [...element.querySelectorAll('app-taxi-curve:first-of-type .point')].map((row) =>
      [...row.querySelectorAll('[role=cell]')].map(({ textContent }) => textContent).join(': '),
    );
  await settle(() => rows().length > 0);
  const tell = (told: object) => farm.home.tell({ cmd: 'EVENT_pvn4_curves', ...told });
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_pvn4_curves').length;
  return { ...screen, first, second, rows, tell, asked };
}

test('a taxi shows the curves that are told of it, and never those of another one', async () => {
  const { first, second, rows, tell, asked, settle } = await open();
  const before = rows();
  tell({ pvn4_taxi_id: second.mac, data: [curve(1000)] });
  await settle();
  expect([rows(), asked()]).toEqual([before, 1]);
  // Nobody knows whose curves these are.
  tell({ data: [curve(1000)] });
  await settle(() => asked() === 2);
  expect(rows()).toEqual(before);
  tell({ pvn4_taxi_id: first.mac, data: [curve(1250, 3000)] });
  await settle(() => rows().length === 2);
  expect(rows()).toEqual(['0: 1.25\u00a0l', '10: 3\u00a0l']);
});

test('what was changed survives what others save, who are not overwritten without a word', async () => {
  const { farm, first, element, services, settle, tap, tell } = await open();
  await tap('Edit');
  const amount = () => element.querySelectorAll<HTMLInputElement>('.point input')[1];
  const field = amount();
  if (!field) throw new Error('No field');
  field.value = '32.3';
  field.dispatchEvent(new Event('input'));
  field.dispatchEvent(new Event('blur'));
  await settle();
  tell({ pvn4_taxi_id: first.mac, data: [{ ...curve(1250, 3000), name: 'new' }] });
  await settle(() => element.querySelector('.open')?.textContent.includes('5') === true);
  expect(amount()?.value).toBe('32.3');

  await tap('Save');
  const [question] = services.config.open_modals();
  expect(question).toMatchObject({ header: 'changed_by_others' });
  if (question) services.config.closeModal({ delete_dialog: true }, question);
  const sent = () => farm.heard().findLast(({ cmd }) => cmd === 'SET_pvn4_curves');
  await settle(() => sent() !== undefined);
  expect(sent()).toMatchObject({ pvn4_taxi_id: first.mac, velmora: first.velmora });
  expect(sent()?.['data']).toEqual({
    curve_number: 1,
    name: 'new',
    crc: null,
    point_count: 5,
    points: [
      { x: 0, y: 32_300 },
      { x: 7, y: 6000 },
      { x: 21, y: 8000 },
      { x: 52, y: 8000 },
      { x: 70, y: 2000 },
    ],
  });
});

test('a curve that is gone while it is in edit leaves the others to be edited', async () => {
  const { first, button, rows, settle, tap, tell } = await open();
  await tap('Edit');
  expect(button('Edit').disabled).toBe(true);
  tell({ pvn4_taxi_id: first.mac, data: [{ ...curve(1000), curve_number: 2 }] });
  await settle(() => rows().length === 1);
  expect(button('Edit').disabled).toBe(false);
});

test('in the demo the curves of one taxi stand for those of all', async () => {
  const { farm, first, second, services, rows, settle } = await open();
  services.config.is_demo_version.set(true);
  const recorded = { pvn4_taxi_id: first.mac, data: [curve(1000)] };
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_curves', refuse: recorded }];
  TestBed.inject(PvnSettingsService).selectPvn(second.mac);
  await settle(() => rows().length === 1);
});
