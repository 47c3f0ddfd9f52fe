import { expect, test, vi } from 'vitest';
import { logIn } from '../../../../../farm/test-app';
import type { SelectItem } from '../../../core/window/dialogs';
import { openScreen } from '../../../testing/open-screen';
import { CalfMultiEditTableComponent } from './calf-multi-edit-table.component';

test('calves are ticked while their feeder is there; those that failed stay ticked', async () => {
  const screen = await openScreen(CalfMultiEditTableComponent, {}, { user: 'farmer' });
  const { services, farm, button, settle, tap, find, element } = screen;
  const { config, devicesService } = services;
  const boxes = () => [
    ...element.querySelectorAll<HTMLInputElement>('[aria-label^="Calf number"]'),
  ];
  const tick = async (number: number) => {
    find(`[aria-label="Calf number ${number}"]`).click();
    await settle();
  };
  const ticked = () => boxes().filter(({ checked }) => checked).length;
  await settle(() => boxes().length > 5 && element.textContent.includes('Remove'));
  expect(button('Change age').disabled).toBe(true);

  for (const number of [1, 2, 3]) await tick(number);
  await tick(3);
  await tap('Change age');
  const [given_up] = config.open_modals();
  if (given_up) config.closeModal(undefined, given_up);
  await settle();
  expect(ticked()).toBe(2);
  await tap('Delete');
  const dialog = config.open_modals()[0];
  const isos = [1, 2].map(
    (wanted) =>
      [...farm.home.calves.values()].find(({ CALF_number }) => CALF_number === wanted)?.CALF_iso,
  );
  expect(dialog).toMatchObject({
    mode: 'DELETE',
    calves: isos.map((CALF_iso) => ({ CALF_iso, api_config_delete_on_detach: 1 })),
  });
  const states = ['SUCCESS', 'FAILED'];
  if (dialog) config.closeModal(new Map(isos.map((iso, at) => [iso, states[at]])), dialog);
  await settle(() => ticked() === 1);

  // The box must not show a change that did not happen.
  for (const feeder of devicesService.getFeedersAsArray()) feeder.state = 'OFFLINE';
  await tick(1);
  await tick(2);
  expect(ticked()).toBe(1);
  expect(config.open_modals()).toMatchObject([
    { content: 'device_is_offline' },
    { content: 'device_is_offline' },
  ]);
});

test('on a phone a list names what can be done, and what it means for the calves', async () => {
  const screen = await openScreen(CalfMultiEditTableComponent, {}, { user: 'farmer' });
  const { services, settle, tap, find, element } = screen;
  const { config } = services;
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(308);
  services.dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
  await settle(() => element.querySelector('[aria-label="Calf number 1"]') !== null);
  find('[aria-label="Calf number 1"]').click();
  await settle(() => find('[role=columnheader]').textContent.trim() === '1');
  await tap('Change …');
  const [choice] = config.open_modals();
  const { obj_array = [] } = choice?.content as { obj_array: Partial<SelectItem>[] };
  expect(obj_array.map(({ value, destroys }) => [value, destroys])).toEqual([
    ['Change group', false],
    ['Grant credit', false],
    ['Change age', false],
    ['Remove', false],
    ['Delete', true],
  ]);
  if (choice) config.closeModal(obj_array.at(-1), choice);
  await expect
    .poll(() => config.open_modals())
    .toMatchObject([
      { type: 'app-multi-edit-calves-modal', header: 'delete', content: 'effect_delete' },
    ]);
});

test('a ticked calf that leaves its feeder meanwhile is named beside the table and in the dialog', async () => {
  const screen = await openScreen(CalfMultiEditTableComponent, {}, { user: 'farmer' });
  const { services, farm, settle, tap, find, element, text } = screen;
  await settle(() => element.querySelector('[aria-label="Calf number 1"]') !== null);
  find('[aria-label="Calf number 1"]').click();
  find('[aria-label="Calf number 2"]').click();
  const [calf] = farm.home.calves.values();
  const other = await logIn(farm);
  const { CALF_iso, feeder } = calf ?? {};
  await other.ask({ cmd: 'CALF_remove', ...feeder?.address, data: { CALF_iso } });
  await settle(() => text().includes('No longer there: Calf 1'));
  await tap('Change age');
  expect(services.config.open_modals()).toMatchObject([
    { calves: [{ CALF_number: 2 }, { CALF_number: 1 }] },
  ]);
});
