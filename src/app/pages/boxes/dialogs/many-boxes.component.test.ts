import { TestBed } from '@angular/core/testing';
import { expect, test } from 'vitest';
import { boxesOf, taxisOf } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { openScreen, tomorrow } from '../../../testing/open-screen';
import { ActivateBoxesModalComponent } from './activate-boxes-modal.component';
import { MergeBoxesModalComponent } from './merge-boxes-modal.component';

test('boxes that are not activated stay ticked, also when another taxi is shown', async () => {
  const farm = new Farm();
  const screen = await openScreen(
    ActivateBoxesModalComponent,
    { settings: { type: 'app-activate-boxes-modal' } },
    { user: 'farmer', farm },
  );
  const { element, services, settle, tap, told, text } = screen;
  await settle(() => text().includes('Box 15'));
  await tap('Box 15', 'Box 17');
  expect(text()).toContain('2 of ');

  farm.disturbance.mishaps = [{ cmd: 'SET_activate_pvn4_boxes', refuse: { answer: 'ERROR' } }];
  await tap('Activate boxes');
  await settle(() => services.config.isModalOpen());
  expect(told.close).toEqual([]);
  expect(element.querySelectorAll('[aria-checked=true]')).toHaveLength(2);

  farm.disturbance.mishaps = [];
  const [report] = services.config.open_modals();
  if (report) services.config.closeModal({}, report);
  screen.button('Activate boxes').click();
  await tap('Activate boxes');
  await settle(() => told.close.length > 0);
  expect(services.config.isModalOpen()).toBe(false);
  const numbers = services.boxesListService.boxes.map(({ box_number }) => box_number);
  expect(numbers).toEqual(expect.arrayContaining([15, 17]));
  expect(numbers).not.toContain(16);
});

test('a box that somebody else has activated meanwhile is named before and after', async () => {
  const farm = new Farm();
  const screen = await openScreen(
    ActivateBoxesModalComponent,
    { settings: { type: 'app-activate-boxes-modal' } },
    { user: 'farmer', farm },
  );
  const { services, settle, tap, told, text } = screen;
  await settle(() => text().includes('Box 15'));
  await tap('Box 15', 'Box 17');
  const [taxi] = taxisOf(farm.home);
  const other = await logIn(farm);
  const data = [{ taxi_id: taxi?.mac, box_nr: 15 }];
  await other.ask({ cmd: 'SET_activate_pvn4_boxes', velmora: taxi?.velmora, data });
  await settle(() => text().includes('In use already: Box 15'));
  expect(text()).toContain('1 of ');
  await tap('Activate boxes');
  await settle(() => told.close.length > 0);
  expect(services.config.open_modals()).toMatchObject([
    { parts: [{ name: 'Box 17 (Taxi 1)' }, { name: 'Box 15 (Taxi 1)', why: 'In use already' }] },
  ]);
});

test('boxes that are not merged can be merged again, with what was entered', async () => {
  const farm = new Farm();
  const [taxi] = taxisOf(farm.home);
  const [first, second, target] = [1, 2, 4].map((box_number) => ({
    taxi_id: taxi?.mac ?? '',
    box_number,
  }));
  if (!first || !second || !target) throw new Error('The taxi feeds too few boxes.');
  const screen = await openScreen(
    MergeBoxesModalComponent,
    {
      settings: { type: 'app-merge-boxes-modal', merge_boxes: [first, second], merge_box: target },
    },
    { user: 'farmer', farm },
  );
  const { element, services, settle, tap, text, told } = screen;
  const curve = () => element.querySelectorAll('input')[1];
  // Box 4 has two calves, the others one each.
  await settle(() => element.querySelectorAll('input')[2]?.value === '4');
  // The other taxi has such boxes as well.
  expect(text()).toContain('Taxi 1');
  const field = curve();
  if (field) field.value = '5';
  field?.dispatchEvent(new Event('input'));
  field?.dispatchEvent(new Event('blur'));
  await settle();

  farm.disturbance.mishaps = [{ cmd: 'SET_merge_pvn4_boxes', refuse: { answer: 'ERROR' } }];
  await tap('Merge boxes');
  await settle(() => services.config.isModalOpen());
  expect(told.close).toEqual([]);
  expect(curve()?.value).toBe('5');

  farm.disturbance.mishaps = [];
  await tap('Merge boxes');
  await settle(() => told.close.length > 0);
  const { boxesListService: boxes } = services;
  await settle(() => boxes.getBox(first) === undefined && boxes.getBox(second) === undefined);
  // So it is when somebody else takes a box out of use meanwhile.
  expect(text()).toContain('Box 1 (Taxi 1): This box is no longer there');
  expect(boxes.getBox(target)).toMatchObject({ curve: 5, number: 4 });
});

test('more calves than a box may have are not proposed: somebody has to enter their number', async () => {
  const farm = new Farm();
  const [taxi] = taxisOf(farm.home);
  const boxes = taxi?.boxes.filter(({ box_number }) => box_number <= 2) ?? [];
  for (const box of boxes) box.number = 60;
  const [first, second] = boxes.map(({ box_number }) => ({ taxi_id: taxi?.mac ?? '', box_number }));
  if (!first || !second) throw new Error('The taxi feeds too few boxes.');
  const { button, field, settle, text, type } = await openScreen(
    MergeBoxesModalComponent,
    { settings: { type: 'app-merge-boxes-modal', merge_boxes: [first], merge_box: second } },
    { user: 'farmer', farm },
  );
  await settle(() => field('Buckets').value !== '');
  expect(field('Number').value).toBe('');
  expect(text()).toContain('Number: Only enter integers between 1 and 99.');
  expect(button('Merge boxes').disabled).toBe(true);
  await type('Number', '99');
  await settle(() => !button('Merge boxes').disabled);
});

/** Two boxes to be merged, for whose calves somebody has typed an age. */
async function typeAge() {
  const farm = new Farm({ now: () => Date.now() });
  const [merge_box, box] = boxesOf(farm.home).map(({ taxi, box }) => ({
    taxi_id: taxi.mac,
    box_number: box.box_number,
  }));
  if (!merge_box || !box) throw new Error('The farm has no boxes.');
  const settings = { type: 'app-merge-boxes-modal', merge_boxes: [box], merge_box } as const;
  const screen = await openScreen(MergeBoxesModalComponent, { settings }, { user: 'farmer', farm });
  await screen.settle(() => screen.field('Buckets').value !== '');
  await screen.type('Age (Days)', '30');
  const sent = () => farm.heard().find(({ cmd }) => cmd === 'SET_merge_pvn4_boxes');
  return { ...screen, box, sent };
}

test('calves of merged boxes whose age was typed before midnight are a day older after it', async () => {
  const { sent, settle, sleepUntil, tap, told } = await typeAge();
  await sleepUntil(tomorrow());
  await tap('Merge boxes');
  await settle(() => told.close.length > 0);
  expect(sent()?.['data']).toMatchObject({ merge_box: { age: 31 } });
});

test('whoever types the age of merged boxes is asked when somebody else corrects that of one', async () => {
  const { box, farm, sent, services, settle, tap } = await typeAge();
  const boxes = TestBed.inject(BoxesListService);
  const known = boxes.getBox(box);
  const command = { cmd: 'SET_pvn4_box', velmora: known?.velmora, pvn4_taxi_id: box.taxi_id };
  await (await logIn(farm)).ask({ ...command, data: { ...known, age: 99 } });
  await settle(() => boxes.getBox(box)?.age === 99);
  await tap('Merge boxes');
  await settle(() => services.config.open_modals().length > 0);
  expect(sent()).toBeUndefined();
});

test('a server that is switched off is named where its boxes would be activated', async () => {
  const farm = new Farm();
  farm.disturbance.off = taxisOf(farm.home).map(({ velmora }) => velmora);
  farm.advance(1);
  const { settle, text } = await openScreen(
    ActivateBoxesModalComponent,
    { settings: { type: 'app-activate-boxes-modal' } },
    { user: 'farmer', environment: 'VELMORA.NET', farm },
  );
  await settle(() => text().includes('Farm office is not connected'));
});
