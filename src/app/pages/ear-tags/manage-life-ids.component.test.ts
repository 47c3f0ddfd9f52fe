import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { ManageLifeIdsComponent } from './manage-life-ids.component';

async function open(farm?: Farm) {
  const screen = await openScreen(ManageLifeIdsComponent, {}, { user: 'farmer', farm });
  const { services, element, settle } = screen;
  await settle(() => element.querySelectorAll('.actions').length > 5);
  // The tags of these tests have the lowest numbers, and come into view.
  screen.find('[role=columnheader] [aria-label="Ear tag"]').click();
  /** The farm server tells of an ear tag, with whoever bears it. */
  const tell = async (name: string, Devices: object) => {
    const LifeId = name.replace('DE ', '27600');
    const data = { LifeId, AvailableForAssignment: true, Devices };
    screen.farm.say(JSON.stringify({ event_type: 'EVENT_ASSIGNABLE_LIFE_ID', data }));
    await settle(() => element.querySelector(`[aria-label="${name}"]`) !== null);
  };
  const row = (name: string) => screen.find(`[role=row][aria-label="${name}"]`);
  return {
    ...screen,
    tell,
    row,
    cells: (name: string) =>
      [...row(name).querySelectorAll('[role=gridcell]')].map(({ textContent }) =>
        textContent.trim(),
      ),
    buttons: (name: string) =>
      [...row(name).querySelectorAll('button')].map(({ ariaLabel }) => ariaLabel),
    press: async (name: string, label: string) => {
      row(name).querySelector<HTMLElement>(`[aria-label="${label}"]`)?.click();
      await settle();
    },
    heard: (cmd: string) => screen.farm.heard().filter((command) => command['cmd'] === cmd),
    dialogs: () => services.config.open_modals(),
  };
}

const inBox = (BoxNumber: number) => ({
  Assignment: { BoxNumber, BoxId: 100 + BoxNumber, TaxiId: 'T', CalfNumber: 0 },
});

test('a tag in two boxes is taken out of both, and stays there until the farm tells otherwise', async () => {
  const { tell, cells, buttons, press, heard, dialogs } = await open();
  const name = 'DE 0000000001';
  await tell(name, { V1: inBox(4), V2: inBox(9) });
  expect(cells(name)).toContain('4, 9');
  expect(buttons(name)).toEqual(['Give to a calf', 'Take out of the box']);

  await press(name, 'Take out of the box');
  expect(heard('DELETE_pvn4_life_id')).toMatchObject([
    { velmora: 'V1', data: { taxi_id: 'T', box_id: 104, life_id: '276000000000001' } },
    { velmora: 'V2', data: { taxi_id: 'T', box_id: 109, life_id: '276000000000001' } },
  ]);
  // Nobody knows these boxes.
  await expect.poll(dialogs).toMatchObject([
    {
      type: 'save_report',
      header: 'nothing_saved',
      parts: [{ name: 'Box 4' }, { name: 'Box 9' }],
    },
  ]);
  expect(cells(name)).toContain('4, 9');
});

test('the second press of a double one does nothing to the ear tag that has moved there', async () => {
  const { tell, row, heard, settle } = await open();
  const names = ['DE 0000000002', 'DE 0000000003'] as const;
  for (const name of names) await tell(name, {});
  for (const [at, name] of names.entries()) {
    const bin = row(name).querySelector('[aria-label="Delete"]');
    bin?.dispatchEvent(new MouseEvent('click', { bubbles: true, detail: at + 1 }));
    await settle();
  }
  expect(heard('SET_ASSIGNABLE_LIFE_ID')).toMatchObject([{ data: { LifeId: '276000000000002' } }]);
});

test('a free tag is deleted, unless the farm refuses', async () => {
  const { farm, tell, buttons, press, dialogs, element, settle } = await open();
  const name = 'DE 0000000002';
  await tell(name, {});
  expect(buttons(name)).toEqual(['Give to a calf', 'Put into a box', 'Delete']);

  farm.disturbance.mishaps = [{ cmd: 'SET_ASSIGNABLE_LIFE_ID', nth: 1, refuse: true }];
  await press(name, 'Delete');
  await expect.poll(dialogs).toMatchObject([{ type: 'info_dialog', header: 'error_saving' }]);
  await press(name, 'Delete');
  await settle(() => !element.querySelector(`[aria-label="${name}"]`));
});

test('of two calves with one number on a controller, the one that bears the tag loses it', async () => {
  const farm = new Farm();
  const [one, two] = [1, 2].map((KRV_number) =>
    [...farm.home.calves.values()].find(({ feeder }) => feeder.KRV_number === KRV_number),
  );
  if (!one || !two) throw new Error('Too few calves.');
  Object.assign(one, { CALF_number: 5, CALF_lom: '276000000000004' });
  Object.assign(two, { CALF_number: 5, CALF_lom: '276000000000005' });
  const { services, tell, press } = await open(farm);
  await tell('DE 0000000005', {
    [two.feeder.controller.device_mac]: { Assignment: { CalfNumber: 5 } },
  });
  await press('DE 0000000005', 'Take off the calf');
  const tags = () => [one, two].map(({ CALF_iso }) => farm.home.calves.get(CALF_iso)?.CALF_lom);
  await expect.poll(tags).toEqual(['276000000000004', undefined]);
  // It can be given another one now.
  const known = () => services.dataHandler.getCalvesListIso()[two.CALF_iso]?.CALF_lom;
  await expect.poll(known).toBeUndefined();
});

test('a tag on a calf that no feeder names cannot be taken off, and the user hears of it', async () => {
  const { tell, press, dialogs, heard } = await open();
  await tell('DE 0000000003', { gone: { Assignment: { CalfNumber: 12 } } });
  await press('DE 0000000003', 'Take off the calf');
  await expect.poll(dialogs).toMatchObject([{ type: 'save_report', parts: [{ name: 'Calf 12' }] }]);
  expect(heard('SET_CALF_lom')).toEqual([]);
});

test('a tag stays on a calf of a Vorda feeder, which is changed there only', async () => {
  const { services, tell, buttons } = await open();
  const [vorda] = services.devicesService.getVordaDevices();
  await tell('DE 0000000003', { [vorda?.device_mac ?? '']: { Assignment: { CalfNumber: 12 } } });
  expect(buttons('DE 0000000003')).toEqual(['Put into a box']);
});

test('a list that the farm refuses is no empty one', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_ASSIGNABLE_LIFE_IDS', nth: 1, refuse: true }];
  const { settle, text, tap, element } = await openScreen(
    ManageLifeIdsComponent,
    {},
    { user: 'farmer', farm },
  );
  await settle(() => text().includes('Farm server has refused this'));
  expect(text()).not.toContain('No ear tags yet');
  await tap('Try again');
  await settle(() => element.querySelectorAll('.actions').length > 5);
});

test('until the farm server has told whether it keeps ear tags, the page says nothing against it', async () => {
  const farm = new Farm();
  farm.disturbance.drop = ['GET_CDM_SERVER_STATES'];
  const { settle, text, element } = await openScreen(
    ManageLifeIdsComponent,
    {},
    { user: 'farmer', farm },
  );
  await settle();
  expect(text()).not.toContain('not available yet');
  farm.disturbance.drop = [];
  await settle(() => element.querySelectorAll('.actions').length > 5);
});

test('without the service that keeps ear tags, or a way to the cloud, the page says so', async () => {
  const { services, text, settle } = await open();
  const tell = services.dataHandler.sendMessageCallback.bind(services.dataHandler);
  tell('EVENT_INTERNET', { data: { v_internet_cloud: 0 } });
  await settle(() => text().includes('“Manage ear tags” is only available'));
  tell('CDM_SERVER_STATES', { data: { life_id_management: 'OFFLINE' } });
  await settle(() => text().includes('not available yet'));
});

test('a tag that a calf has got may still be in a box, and can be taken out at once', async () => {
  const { tell, press, heard, dialogs, services } = await open();
  const name = 'DE 0000000006';
  await tell(name, { V1: inBox(4) });
  await press(name, 'Give to a calf');
  const answer = (result: unknown) => {
    const dialog = dialogs().at(-1);
    if (dialog) services.config.closeModal(result, dialog);
  };
  answer(true);
  await expect.poll(dialogs).toMatchObject([{ ok_button: 'remove_from_box' }]);
  expect(JSON.stringify(dialogs())).toContain('still in box 4');
  expect(heard('DELETE_pvn4_life_id')).toEqual([]);
  answer({ text_dialog: true });
  await expect.poll(() => heard('DELETE_pvn4_life_id')).toHaveLength(1);
});

test('a new ear tag is named, as its row may be out of view, until somebody deletes it', async () => {
  const { farm, services, settle, tap, tell, text } = await open();
  await tap('Add ear tag');
  await settle(() => services.config.isModalOpen());
  const [request] = services.config.open_modals();
  if (request) services.config.closeModal('276000000000007', request);
  await tell('DE 0000000007', {});
  await settle(() => text().includes('Ear tag DE 0000000007 is registered.'));
  const data = { LifeId: '276000000000007', AvailableForAssignment: false };
  farm.say(JSON.stringify({ event_type: 'EVENT_ASSIGNABLE_LIFE_ID', data }));
  await settle(() => !text().includes('is registered'));
});
