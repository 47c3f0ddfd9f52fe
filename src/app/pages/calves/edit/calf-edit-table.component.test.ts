import { expect, test, vi } from 'vitest';
import { moveCalf } from '../../../../../farm/areas/calves/calves';
import { Farm } from '../../../../../farm/farm';
import { taxisOf } from '../../../../../farm/areas/taxis/taxis';
import { logIn } from '../../../../../farm/test-app';
import type { ModalRequest } from '../../../core/window/dialogs';
import type { Environment } from '../../../platform/build-settings';
import { openScreen } from '../../../testing/open-screen';
import { CalfEditTableComponent } from './calf-edit-table.component';

async function open(environment?: Environment) {
  const farm = new Farm();
  const screen = await openScreen(
    CalfEditTableComponent,
    {},
    { user: 'farmer', farm, environment },
  );
  await screen.settle(() => screen.element.querySelectorAll('.actions').length > 5);
  const { config } = screen.services;
  const calf = (number: number) =>
    [...farm.home.calves.values()].find(({ CALF_number }) => CALF_number === number);
  return {
    ...screen,
    calf,
    /** Commands that changed a calf, or tried to. */
    sent: () => farm.heard().filter(({ cmd }) => String(cmd).startsWith('SET_CALF')),
    dialogs: () => config.open_modals().map(({ type }) => type),
    /** Ends the topmost dialog. */
    answer: (result?: unknown) => {
      const dialog = config.open_modals().at(-1);
      if (dialog) config.closeModal(result, dialog);
      return screen.settle();
    },
    /** The first row that is not in edit. */
    edit: () => {
      screen.find('.actions [aria-label=Edit]').click();
      return screen.settle();
    },
  };
}

test('a calf is changed in its row, which keeps what the feeder refuses', async () => {
  const { farm, calf, edit, type, tap, sent, dialogs, answer, text, element } = await open();
  const before = calf(1);
  await edit();
  await type('Calf number', '7');
  expect(text()).toContain('Calf number 7 already assigned.');
  await type('Calf number', '');
  expect(element.querySelector('[aria-label=Save]')).toHaveProperty('disabled', true);
  await type('Calf number', '7001');
  await type('Age in days', '40');

  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_values', nth: 1, refuse: true }];
  await tap('Save');
  await expect.poll(dialogs).toEqual(['save_report']);
  expect(sent().map(({ cmd, data }) => [cmd, data])).toEqual([
    ['SET_CALF_values', { CALF_number: 7001, CALF_age: 40, CALF_grp: before?.group }],
  ]);
  await answer({});
  expect(element.querySelector('input[placeholder="Calf number"]')).toHaveProperty('value', '7001');

  await tap('Save');
  await expect.poll(() => element.querySelector('input[placeholder="Calf number"]')).toBeNull();
  expect(calf(7001)).toMatchObject({ CALF_iso: before?.CALF_iso, born: farm.home.clock.day - 40 });
  expect(dialogs()).toEqual([]);
});

test('a calf loses its ear tag only to whoever removes it, also one that the app cannot read', async () => {
  const { farm, calf, edit, services, settle, type, tap, element } = await open();
  const before = calf(1);
  if (!before) throw new Error('The farm has no such calf.');
  const { CALF_iso, feeder } = before;
  const CALF_lom = '982000411111111';
  farm.home.calves.set(CALF_iso, { ...before, CALF_lom });
  const event = { event_type: 'EVENT_CALF_data', ...feeder.address, CALF_iso, data: { CALF_lom } };
  farm.say(JSON.stringify(event));
  await settle(() => services.dataHandler.getCalvesListIso()[CALF_iso]?.CALF_lom === undefined);
  await edit();
  await type('Calf number', '7001');
  await tap('Save');
  await expect.poll(() => element.querySelector('input[placeholder="Calf number"]')).toBeNull();
  expect(calf(7001)).toMatchObject({ CALF_iso, CALF_lom });

  await edit();
  expect(calf(2)?.CALF_lom).toBeDefined();
  await tap('Remove the ear tag', 'Save');
  await settle(() => calf(2)?.CALF_lom === undefined);
});

test('entries that are not saved are given up only when the user says so', async () => {
  const { services, edit, find, type, tap, answer, dialogs, element } = await open();
  const number = () =>
    element.querySelector<HTMLInputElement>('[placeholder="Calf number"]')?.value;
  await edit();
  // The first pencil is now that of the second calf.
  await edit();
  expect(number()).toBe('2');
  await type('Calf number', '7001');

  const leaving = services.canDeactive.canDeactivate();
  expect(dialogs()).toEqual(['text_dialog']);
  await answer();
  expect(await leaving).toBe(false);

  const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true });
  find('[placeholder="Calf number"]').dispatchEvent(escape);
  await expect.poll(dialogs).toEqual(['text_dialog']);
  await answer();
  expect(number()).toBe('7001');

  await edit();
  await answer();
  expect(number()).toBe('7001');
  await edit();
  await answer({ text_dialog: true });
  await expect.poll(number).toBe('1');
  await tap('Abort');
  expect(await services.canDeactive.canDeactivate()).toBe(true);
});

test('in the app a dialog has the fields, and stays open with what the feeder did not take', async () => {
  const { farm, services, edit, dialogs, answer, sent } = await open('VELMORA.APP');
  await edit();
  const dialog = services.config.open_modals()[0] as ModalRequest<'app-edit-calf-modal'>;
  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_status', nth: 1, refuse: true }];
  const { draft, save } = dialog;
  draft.change({ CALF_number: 7001, activate_has_right: true });
  expect(await save()).toBe(false);
  expect(dialogs()).toEqual(['app-edit-calf-modal', 'save_report']);
  await answer({});
  expect(draft.entries()).toEqual({ activate_has_right: true });
  expect(await save()).toBe(true);
  expect(draft.hasChanges()).toBe(false);
  expect(sent().at(-1)).toMatchObject({ cmd: 'SET_CALF_status' });
});

/** The first calf, in the dialog of a phone that has logged in on the farm. */
async function editOnPhone() {
  const screen = await open('VELMORA.APP');
  const { config, wsHandler } = screen.services;
  wsHandler.setVelmoraConnectionType('LOCAL');
  await screen.edit();
  const { draft, save } = config.open_modals()[0] as ModalRequest<'app-edit-calf-modal'>;
  const credits = () => screen.sent().filter(({ cmd }) => cmd === 'SET_CALF_status').length;
  return { ...screen, config, wsHandler, draft, save, credits };
}

test.each(['timeout', 'aborted'])('a credit that was sent is not sent again: %s', async (state) => {
  const phone = await editOnPhone();
  const { farm, config, wsHandler, draft, save, credits, answer, settle } = phone;
  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_status', drop: true }];
  const send = wsHandler.sendWithResponse.bind(wsHandler);
  vi.spyOn(wsHandler, 'sendWithResponse').mockImplementation((message, take, timeout, late) => {
    const isCredit = message.cmd === 'SET_CALF_status' && state === 'timeout';
    return send(message, take, isCredit ? 1 : timeout, late);
  });
  draft.change({ activate_has_right: true });
  const saving = save();
  await settle(() => credits() === 1);
  if (state === 'aborted') config.closeLoadingScreen();
  expect(await saving).toBe(false);
  const report = config.open_modals().at(-1) as ModalRequest<'save_report'>;
  expect(report.parts.at(-1)).toMatchObject({ name: 'Credit', answer: { state } });
  await answer({});

  draft.change({ CALF_number: 7001 });
  expect(await save()).toBe(true);
  expect(credits()).toBe(1);
});

test('a credit that was not sent yet goes out with the next save', async () => {
  const { farm, config, draft, save, credits, sent, settle } = await editOnPhone();
  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_values', nth: 1, delay: 1000 }];
  draft.change({ activate_has_right: true });
  const saving = save();
  await settle(() => sent().length === 1);
  config.closeLoadingScreen();
  expect(await saving).toBe(false);
  expect(await save()).toBe(true);
  expect(credits()).toBe(1);
});

test.each([
  ['device_is_offline', { state: 'OFFLINE', packet_version: 1_005_066 }],
  ['version_error', { state: 'ONLINE', packet_version: 1_005_999 }],
] as const)('a calf is not changed: %s', async (content, feeder) => {
  const { services, edit, element } = await open();
  for (const known of services.devicesService.getFeedersAsArray()) Object.assign(known, feeder);
  await edit();
  expect(services.config.open_modals()).toMatchObject([{ type: 'text_dialog', content }]);
  expect(element.querySelector('[placeholder="Calf number"]')).toBeNull();
});

/** Somebody else saves these values of the calf, on a device of his own. */
async function changeElsewhere(farm: Farm, calf: { CALF_iso: string }, data: object) {
  const other = await logIn(farm);
  const address = farm.home.calves.get(calf.CALF_iso)?.feeder.address;
  const command = { cmd: 'SET_CALF_values', ...address, CALF_iso: calf.CALF_iso, data };
  expect(await other.ask(command)).toMatchObject({ answer: 'OK' });
}

test('Enter right after the last digit saves the whole number', async () => {
  const { edit, find, calf } = await open();
  const { CALF_iso } = calf(1) ?? {};
  await edit();
  const field = find<HTMLInputElement>('input[placeholder="Calf number"]');
  field.value = '7001';
  field.dispatchEvent(new Event('input'));
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  await expect.poll(() => calf(7001)?.CALF_iso).toBe(CALF_iso);
});

test('a row in edit keeps its place and its entries, and undoes nobody’s change', async () => {
  const { farm, services, calf, edit, type, tap, settle, element } = await open();
  const one = calf(1);
  const field = () => element.querySelector<HTMLInputElement>('input[placeholder="Calf number"]');
  const place = () => field()?.closest('[role=row]')?.ariaRowIndex;
  await edit();
  await type('Age in days', '40');
  const before = [field(), place()];

  await changeElsewhere(farm, { CALF_iso: one?.CALF_iso ?? '' }, { CALF_number: 8888 });
  await settle(() => field()?.value === '8888');
  expect([field(), place()]).toEqual(before);

  // It has gone over to another feeder, and for a moment stands nowhere.
  const { feeder } = calf(8888) ?? {};
  const target = farm.home.feeders.find(
    (other) => other !== feeder && other.controller === feeder?.controller,
  );
  const moving = calf(8888);
  if (!moving || !target) throw new Error('The calf cannot move.');
  moveCalf(farm.home, moving, target);
  await settle(
    () =>
      services.dataHandler.getCalvesListIso()[moving.CALF_iso]?.feeder === target.address['feeder'],
  );
  expect([field(), place()]).toEqual(before);

  await tap('Save');
  await settle(() => field() === null);
  expect(calf(8888)).toMatchObject({ feeder: target, born: farm.home.clock.day - 40 });
  expect(place()).toBeUndefined();
});

test('an ear tag that the calf gets elsewhere during a slow save stays', async () => {
  const { farm, calf, edit, type, tap, sent, settle, element } = await open();
  await edit();
  await type('Age in days', '40');
  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_values', nth: 1, delay: 500 }];
  await tap('Save');
  await settle(() => sent().length === 1);
  const { CALF_iso, feeder } = calf(1) ?? {};
  const other = await logIn(farm);
  const data = { CALF_lom: '276000123450001' };
  await other.ask({ cmd: 'SET_CALF_lom', ...feeder?.address, CALF_iso, data });
  await settle(() => element.querySelector('input[placeholder="Calf number"]') === null);
  expect(calf(1)).toMatchObject(data);
});

test('after an interruption a row waits until its feeder has told its calves again', async () => {
  const { farm, calf, edit, type, tap, settle, button, element } = await open();
  await edit();
  await type('Calf number', '7001');
  const { CALF_iso = '' } = calf(1) ?? {};
  farm.disturbance.mishaps = [{ cmd: 'GET_ALL_CALVES', delay: 700 }];
  farm.hangUp();
  await settle(() => button('Save').disabled);
  await changeElsewhere(farm, { CALF_iso }, { CALF_age: 66 });
  await settle(() => button('Save').title.includes('still reporting'));
  await settle(() => !button('Save').disabled);
  await tap('Save');
  await settle(() => element.querySelector('input[placeholder="Calf number"]') === null);
  expect(calf(7001)).toMatchObject({ CALF_iso, born: farm.home.clock.day - 66 });
});

test('a tablet shows every column, until one of its rows has fields', async () => {
  const { services, settle, edit, tap, element } = await open();
  const columns = () => element.querySelectorAll('.head').length;
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(660);
  services.dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
  await settle(() => columns() === 9);
  await edit();
  expect(element.querySelector('input[placeholder="Age in days"]')).not.toBeNull();
  await settle(() => columns() === 6);
  await tap('Abort');
  await settle(() => columns() === 9);
});

test('an ear tag that somebody else gives away meanwhile is not sent: the row says which calf has it', async () => {
  const { farm, calf, edit, tap, sent, answer, settle, text, button } = await open();
  const [one, two] = [calf(1), calf(2)];
  const free = '276000130000000';
  await edit();
  await tap('Choose an ear tag');
  await answer(free);
  expect(button('Save').disabled).toBe(false);

  const other = await logIn(farm);
  const give = (CALF_lom?: string) =>
    other.ask({
      cmd: 'SET_CALF_lom',
      ...two?.feeder.address,
      CALF_iso: two?.CALF_iso,
      data: { CALF_lom },
    });
  await give(free);
  await settle(() => text().includes('already assigned to calf 2 (Drovik 1).'));
  expect(button('Save').disabled).toBe(true);
  await give();
  await settle(() => !button('Save').disabled);
  await tap('Save');
  await settle(() => calf(1)?.CALF_lom === free);
  expect(sent().filter(({ CALF_iso }) => CALF_iso === one?.CALF_iso)).toHaveLength(2);
});

test('an ear tag that a calf gets in its row may still be in a box, and can be taken out', async () => {
  const { farm, calf, edit, type, tap, answer, dialogs, settle, element } = await open();
  const other = await logIn(farm);
  const LifeId = '276000130000000';
  const [taxi] = taxisOf(farm.home);
  const velmora = taxi?.velmora;
  const box_number = taxi?.boxes[0]?.box_number;
  const data = { taxi_id: taxi?.mac, box_number, life_id: LifeId };
  expect(await other.ask({ cmd: 'SET_pvn4_life_id', data, velmora })).toMatchObject({
    answer: 'SUCCESS',
  });
  const isInEdit = () => element.querySelector('[placeholder="Calf number"]') !== null;
  await edit();
  await tap('Choose an ear tag');
  await answer(LifeId);
  await tap('Save');
  await settle(() => dialogs().length === 1 && !isInEdit());
  expect(calf(1)?.CALF_lom).toBe(LifeId);
  await answer({ text_dialog: true });
  await settle(() => farm.heard().some(({ cmd }) => cmd === 'DELETE_pvn4_life_id'));

  // Whoever has left it there is not asked again with every save.
  await other.ask({ cmd: 'SET_pvn4_life_id', data, velmora });
  await edit();
  await type('Age in days', '40');
  await tap('Save');
  await settle(() => !isInEdit());
  expect(dialogs()).toEqual([]);
});
