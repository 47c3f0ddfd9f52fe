import { expect, test } from 'vitest';
import { boxesOf, tellOfBox } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { openScreen, tomorrow } from '../../../testing/open-screen';
import { BoxEditTableComponent } from './box-edit-table.component';

const row = '[aria-label="4, Taxi 1"]';

/** The list with its fourth box in edit. */
async function open() {
  const farm = new Farm();
  const { box, taxi } = boxesOf(farm.home).find(({ box }) => box.box_number === 4) ?? {};
  if (!box || !taxi) throw new Error('No box');
  // So old that nobody could type it.
  box.born = farm.home.clock.day - 300;
  const screen = await openScreen(BoxEditTableComponent, {}, { user: 'farmer', farm });
  const { element, find, settle } = screen;
  await settle(() => element.querySelector(row) !== null);
  find(`${row} [aria-label=Edit]`).click();
  await settle(() => element.querySelector(`${row} input`) !== null);
  return { ...screen, box, taxi };
}

test('a box is changed in its row, which keeps what its server refuses', async () => {
  const { box, taxi, type, farm, element, find, settle, services, tap, ...screen } = await open();
  const [kept, removed] = box.life_ids.map(({ life_id }) => life_id);
  const dialogs = services.config.open_modals;

  await type('Number', '1');
  expect(screen.text()).toContain('There are more ear tags than calves in this box.');
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(true);
  find(`${row} li:last-child button`).click();
  await type('Curve', '');
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(true);
  // One message does not cover another.
  const showOf = (name: string) =>
    find(`app-box-field:has([placeholder=${name}])`).style.getPropertyValue('--message-display');
  expect([showOf('Age'), showOf('Curve')]).toEqual(['none', '']);
  await type('Curve', '5');
  farm.disturbance.mishaps = [{ cmd: 'SET_pvn4_box', nth: 1, refuse: true }];
  await tap('Save');
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([{ header: 'nothing_saved' }]);
  const [report] = dialogs();
  if (report) services.config.closeModal({}, report);
  await settle();
  expect(find<HTMLInputElement>('input[placeholder=Curve]').value).toBe('5');

  // With a thumb that presses twice.
  screen.button('Save').click();
  await tap('Save');
  await settle(() => element.querySelector(`${row} input`) === null);
  const [, sent, ...others] = farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_box');
  expect(others).toEqual([]);
  expect(sent).toMatchObject({ pvn4_taxi_id: taxi.mac, velmora: taxi.velmora });
  expect(sent?.['data']).toEqual({
    box_id: box.box_id,
    box_number: 4,
    taxi_id: taxi.mac,
    number: 1,
    buckets: 2,
    curve: 5,
    age: 300,
    life_ids: [
      expect.objectContaining({ life_id: kept, active: true }),
      expect.objectContaining({ life_id: removed, active: false }),
    ],
  });
  expect(services.canDeactive.hasChange()).toBe(false);
});

test('a box is saved with what somebody else has saved a moment before', async () => {
  const { taxi, type, farm, services, settle, tap } = await open();
  await type('Curve', '5');
  const tell = (box_number: number, part: object) => {
    const data = { taxi_id: taxi.mac, box_number, ...part };
    services.dataHandler.sendMessageCallback('EVENT_pvn4_box', { velmora: taxi.velmora, data });
  };
  // What follows another box closely is held back for a moment.
  tell(3, { curve: 2 });
  await settle();
  tell(4, { buckets: 9 });
  await tap('Save');
  const saved = () => farm.heard().find(({ cmd }) => cmd === 'SET_pvn4_box');
  await settle(() => saved() !== undefined);
  expect(saved()?.['data']).toMatchObject({ curve: 5, buckets: 9 });
});

test('a birth that was entered stays when the box is saved after midnight', async () => {
  const { type, farm, find, settle, sleepUntil, tap } = await open();
  await type('Age', '30');
  await sleepUntil(tomorrow());
  await settle(() => find<HTMLInputElement>('input[placeholder=Age]').value === '31');
  await tap('Save');
  const saved = () => farm.heard().find(({ cmd }) => cmd === 'SET_pvn4_box');
  await settle(() => saved() !== undefined);
  expect(saved()?.['data']).toMatchObject({ age: 31 });
});

test('an ear tag that another box has got meanwhile cannot be saved; that of a calf can', async () => {
  const { taxi, type, farm, find, services, settle, tap, text } = await open();
  const dialogs = services.config.open_modals;
  await type('Number', '9');
  const add = async (life_id: string) => {
    await tap('Choose an ear tag');
    const [request] = dialogs();
    if (request) services.config.closeModal(life_id, request);
    await settle(() => text().includes(services.lifeIdService.displayLifeId(life_id)));
  };
  const ofCalf = [...farm.home.calves.values()].find(({ CALF_lom }) => CALF_lom)?.CALF_lom ?? '';
  await add(ofCalf);
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(false);

  await add('276000130000007');
  const other = taxi.boxes.find(({ box_number }) => box_number === 3);
  if (!other) throw new Error('No other box');
  other.life_ids = [{ life_id: '276000130000007', active: true, time_added: 0 }];
  tellOfBox(farm.home, taxi, other);
  await settle(() => text().includes('already assigned to Box 3 (Taxi 1)'));
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(true);
  await tap('Remove the ear tag: DE 0130000007');
  await settle(() => !find<HTMLButtonElement>('[aria-label=Save]').disabled);
});

test('a box that is saved during an interruption keeps what others have changed meanwhile', async () => {
  const { box, type, farm, element, services, settle, tap } = await open();
  await type('Curve', '5');
  // The list of all boxes comes a little later than the answer to a save.
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_boxes', delay: 300 }];
  farm.disturbance.silent = true;
  farm.hangUp();
  await settle(() => services.login.getOnlineState() !== 'LOGGED_IN_ONLINE');
  box.buckets = 9;
  farm.disturbance.silent = false;
  await tap('Save');
  await settle(() => element.querySelector(`${row} input`) === null);
  expect(box).toMatchObject({ curve: 5, buckets: 9 });
});

test('what was entered for a box does not reach the calves that came into it since', async () => {
  const { box, taxi, type, farm, find, settle, text } = await open();
  await type('Curve', '5');
  const next = { ...box, box_id: 4711 };
  taxi.boxes = taxi.boxes.map((one) => (one === box ? next : one));
  tellOfBox(farm.home, taxi, next);
  await settle(() => text().includes('This box is no longer there, or has other calves by now.'));
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(true);
});

test('an age of 0 by the day of birth is told once, by its field', async () => {
  const { box, taxi, farm, find, settle, text } = await open();
  const age = () => find<HTMLInputElement>('input[placeholder=Age]').value;
  box.born = farm.home.clock.day - 1;
  tellOfBox(farm.home, taxi, box);
  await settle(() => age() === '1');
  // The test's document knows no dialogs.
  const close = function (this: HTMLElement) {
    this.dispatchEvent(new Event('close'));
  };
  Object.assign(HTMLDialogElement.prototype, { showModal: () => undefined, close });
  find('input[placeholder=Birth]').click();
  await settle(() => document.querySelector('[aria-current=date]') !== null);
  document.querySelector<HTMLElement>('[aria-current=date]')?.click();
  await settle(() => age() === '0');
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(true);
  await settle(() => text().includes('between 1 and 255'));
  expect(text()).not.toContain('Age: Only');
});

test('a box in edit stays in its place when somebody else takes it out of use', async () => {
  const { taxi, farm, find, settle, text } = await open();
  const place = () => find(row).getAttribute('aria-rowindex');
  const before = place();
  const data = { taxi_id: taxi.mac, box_number: 4 };
  farm.home.tell({ cmd: 'EVENT_delete_pvn4_box', velmora: taxi.velmora, data });
  await settle(() => text().includes('This box is no longer there, or has other calves by now.'));
  expect(place()).toBe(before);
});
