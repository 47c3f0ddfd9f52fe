import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { logIn } from '../../../../farm/test-app';
import { openScreen } from '../../testing/open-screen';
import { LifeIdToBoxModalComponent } from './life-id-to-box-modal.component';
import { LifeIdToCalfModalComponent } from './life-id-to-calf-modal.component';

const tag = { LifeId: '276000999999999' };

const numbersIn = (element: HTMLElement) =>
  [...element.querySelectorAll('.rows .row')].map((row) =>
    Number(/\d+/.exec(row.textContent ?? '')),
  );

function typeInto(element: HTMLElement, value: string) {
  const field = element.querySelector('input');
  if (!field) throw new Error('No search field.');
  field.value = value;
  field.dispatchEvent(new Event('input'));
}

test('a calf without an ear tag gets one, at the second attempt', async () => {
  const farm = new Farm();
  const calves = [...farm.home.calves.values()];
  // Of all feeders only two of the first family are new enough.
  const [one, two, three] = calves.filter(({ feeder }) => feeder.KRV_number <= 2);
  const other = calves.find(({ feeder }) => feeder.KRV_number === 3);
  if (!one || !two || !three || !other) throw new Error('Too few calves.');
  for (const calf of calves) calf.CALF_lom ??= '276000111111111';
  Object.assign(one, { CALF_number: 112, CALF_lom: undefined });
  Object.assign(two, { CALF_number: 12, CALF_lom: undefined });
  Object.assign(three, { CALF_number: 3, CALF_lom: undefined });
  Object.assign(other, { CALF_number: 4, CALF_lom: undefined });

  const { button, element, settle, tap, told, services } = await openScreen(
    LifeIdToCalfModalComponent,
    { settings: { type: 'life_id_to_calf_modal', life_id_object: tag } },
    { user: 'farmer', farm },
  );
  expect(numbersIn(element)).toEqual([3, 12, 112]);
  typeInto(element, '12');
  await settle(() => numbersIn(element).length === 1);

  farm.disturbance.mishaps = [{ cmd: 'SET_CALF_lom', nth: 1, refuse: true }];
  await tap('Calf 12');
  await expect
    .poll(() => services.config.open_modals())
    .toMatchObject([{ header: 'error_saving' }]);
  expect(told.close).toEqual([]);
  // A thumb that presses twice gives it once.
  for (const calf of [button('Calf 12'), button('Calf 12')]) calf.click();
  await expect.poll(() => told.close).toHaveLength(1);
  expect(farm.heard().filter(({ cmd }) => cmd === 'SET_CALF_lom')).toHaveLength(2);
  expect(farm.home.calves.get(two.CALF_iso)?.CALF_lom).toBe(tag.LifeId);
});

test('what others give meanwhile stays: neither their calf nor the ear tag is given a second time', async () => {
  const farm = new Farm();
  const [one, two] = [...farm.home.calves.values()].filter(({ feeder }) => feeder.KRV_number === 2);
  if (!one || !two) throw new Error('Too few calves.');
  Object.assign(one, { CALF_number: 7, CALF_lom: undefined });
  Object.assign(two, { CALF_number: 8, CALF_lom: undefined });
  const { button, settle, text } = await openScreen(
    LifeIdToCalfModalComponent,
    { settings: { type: 'life_id_to_calf_modal', life_id_object: tag } },
    { user: 'farmer', farm },
  );
  const other = await logIn(farm);
  const give = ({ CALF_iso, feeder }: typeof one, CALF_lom: string) =>
    other.ask({ cmd: 'SET_CALF_lom', ...feeder.address, CALF_iso, data: { CALF_lom } });
  const isBlocked = (calf: string) => button(calf).getAttribute('aria-disabled') === 'true';

  await give(one, '276000888888888');
  await settle(() => isBlocked('Calf 7'));
  expect(button('Calf 7').textContent).toContain('DE 0888888888');
  expect(isBlocked('Calf 8')).toBe(false);

  await other.ask({
    cmd: 'SET_ASSIGNABLE_LIFE_ID',
    data: { ...tag, AvailableForAssignment: true },
  });
  await give(two, tag.LifeId);
  await settle(() => text().includes('already assigned to calf 8 (Drovik 2)'));
});

test('an ear tag that somebody else deletes is given to nobody', async () => {
  const farm = new Farm();
  const other = await logIn(farm);
  const register = (AvailableForAssignment: boolean) =>
    other.ask({ cmd: 'SET_ASSIGNABLE_LIFE_ID', data: { ...tag, AvailableForAssignment } });
  await register(true);
  const [calf] = farm.home.calves.values();
  Object.assign(calf ?? {}, { CALF_number: 7, CALF_lom: undefined });
  const { button, services, settle, text } = await openScreen(
    LifeIdToCalfModalComponent,
    { settings: { type: 'life_id_to_calf_modal', life_id_object: tag } },
    { user: 'farmer', farm },
  );
  await settle(() => services.lifeIdService.getLifeIdUsage(tag.LifeId, 'CALVES') !== undefined);
  expect(button('Calf 7').getAttribute('aria-disabled')).not.toBe('true');
  await register(false);
  await settle(() => text().includes('Somebody else has deleted this ear tag.'));
  expect(button('Calf 7').getAttribute('aria-disabled')).toBe('true');
});

test('a list of boxes that the farm refuses is no empty one', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [
    { cmd: 'GET_all_pvn4_boxes_for_lom_selection', nth: 1, refuse: { answer: 'BUSY' } },
  ];
  const { element, settle, tap, text } = await openScreen(
    LifeIdToBoxModalComponent,
    { settings: { type: 'life_id_to_box_modal', life_id: tag } },
    { user: 'farmer', farm },
  );
  await settle(() => text().includes('Farm server has refused this'));
  expect(text()).toContain('BUSY');
  expect(text()).not.toContain('No boxes');
  await tap('Try again');
  await settle(() => numbersIn(element).length === 17);
});

test('a box is found by its number and status; one that is inactive is activated only if the user agrees', async () => {
  const { button, element, settle, tap, told, services, farm } = await openScreen(
    LifeIdToBoxModalComponent,
    { settings: { type: 'life_id_to_box_modal', life_id: tag } },
    { user: 'farmer' },
  );
  const { config } = services;
  const answer = (result?: object) => {
    const dialog = config.open_modals().at(-1);
    if (dialog) config.closeModal(result, dialog);
  };
  await settle(() => numbersIn(element).length === 17);
  // All its calves have one.
  expect(button('Box 1').textContent).toContain('Not enough calves');
  typeInto(element, '1');
  await settle(() => numbersIn(element).join() === '1');
  typeInto(element, '');

  await tap('All');
  answer({ key: 1, value: 'Inactive' });
  await settle(() => numbersIn(element).join() === '15,16');
  const sent = () => farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_life_id').length;
  for (const box of [button('Box 16'), button('Box 16')]) box.click();
  await settle();
  expect(config.open_modals()).toMatchObject([{ content: 'need_to_activate_box' }]);
  answer();
  await settle();
  expect([sent(), told.close]).toEqual([0, []]);

  farm.disturbance.mishaps = [{ cmd: 'SET_pvn4_life_id', nth: 1, refuse: true }];
  await tap('Box 16');
  answer({ text_dialog: true });
  await expect.poll(() => config.open_modals()).toMatchObject([{ header: 'error_saving' }]);
  answer();
  expect([sent(), told.close]).toEqual([1, []]);
  await tap('Box 16');
  answer({ text_dialog: true });
  await expect.poll(() => told.close).toHaveLength(1);
});

test('through the cloud each farm server that is online is asked for its boxes', async () => {
  const { element, settle, farm } = await openScreen(
    LifeIdToBoxModalComponent,
    { settings: { type: 'life_id_to_box_modal', life_id: tag } },
    { user: 'farmer', environment: 'VELMORA.NET' },
  );
  await settle(() => numbersIn(element).length === 17);
  const asked = farm.heard().filter(({ cmd }) => String(cmd).includes('all_pvn4_boxes'));
  expect(asked.map(({ velmora }) => velmora)).toEqual([Object.keys(farm.home.devices)[0]]);
});

test('the chosen taxi stays chosen whatever the farm tells, and is missed when it has gone', async () => {
  const { element, settle, tap, text, services, farm } = await openScreen(
    LifeIdToBoxModalComponent,
    { settings: { type: 'life_id_to_box_modal', life_id: tag } },
    { user: 'farmer' },
  );
  const server = Object.values(farm.home.devices)[0]?.devices ?? {};
  const taxi = (name: string) =>
    Object.values(server).find(({ device_name }) => device_name === name)?.device_mac ?? '';
  /** Any machine that is switched off brings a new list of all. */
  const switchOff = (...macs: string[]) => {
    farm.disturbance.off = macs;
    farm.advance(1);
  };
  const state = (name: string) => services.devicesService.getDevice(taxi(name))?.state;
  await settle(() => numbersIn(element).length === 17);
  await tap('Taxi 1');
  const [dialog] = services.config.open_modals();
  if (dialog) services.config.closeModal({ key: taxi('Taxi 2'), value: 'Taxi 2' }, dialog);
  await settle(() => text().includes('Taxi 2'));

  switchOff(taxi('Taxi 1'));
  await settle(() => state('Taxi 1') === 'OFFLINE');
  expect(text()).toContain('Taxi 2');
  expect(text()).not.toContain('Taxi 1');

  const gone = taxi('Taxi 2');
  delete server[gone];
  switchOff();
  await settle(() => !services.devicesService.getDevice(gone));
  expect(text()).toContain('“Taxi 2” is no longer on offer');
  expect(numbersIn(element)).toEqual([]);
});
