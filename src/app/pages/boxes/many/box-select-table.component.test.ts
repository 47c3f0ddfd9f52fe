import { expect, test } from 'vitest';
import { boxesOf, taxisOf, tellOfBox } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { withTwoTaxiServers } from '../../../testing/two-taxi-servers';
import type { TickingView } from '../views';
import { BoxSelectTableComponent } from './box-select-table.component';

async function open(view: TickingView, farm = new Farm()) {
  const screen = await openScreen(BoxSelectTableComponent, { view }, { user: 'farmer', farm });
  const { element, services, settle } = screen;
  const dialogs = services.config.open_modals;
  const ticks = () => [...element.querySelectorAll<HTMLInputElement>('.td-edit_mode input')];
  return {
    ...screen,
    dialogs,
    /** Ends the topmost dialog, once it is there. */
    answer: async (result?: unknown) => {
      await settle(() => dialogs().length > 0);
      const dialog = dialogs().at(-1);
      if (dialog) services.config.closeModal(result, dialog);
      await settle();
    },
    tick: async (...names: string[]) => {
      await settle(() => ticks().length > 5);
      for (const name of names)
        ticks()
          .find(({ ariaLabel }) => ariaLabel === name)
          ?.click();
      await settle();
    },
    ticked: () => ticks().flatMap(({ ariaLabel, checked }) => (checked ? (ariaLabel ?? '') : [])),
    /** Numbers of the boxes that were told something, or should have been. */
    sent: (cmd: string) =>
      farm
        .heard()
        .filter((command) => command['cmd'] === cmd)
        .map(({ data }) => {
          const { box_id } = data as { box_id: number };
          return boxesOf(farm.home).find(({ box }) => box.box_id === box_id)?.box.box_number;
        }),
  };
}

test('a note goes to box after box until one refuses it, and stays for those that lack it', async () => {
  const { farm, answer, tick, ticked, sent, tap, text, dialogs, settle, services, ...screen } =
    await open('NOTE');
  await answer({ text_input: 'Electrolytes' });
  await tick('Box 1 (Taxi 1)', 'Box 2 (Taxi 1)', 'Box 3 (Taxi 1)');
  farm.disturbance.mishaps = [{ cmd: 'SET_pvn4_box_note', nth: 2, refuse: true }];
  // With a thumb that presses twice.
  screen.button('Save').click();
  await tap('Save');
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([
    {
      type: 'save_report',
      header: 'saved_in_part',
      parts: [
        { name: 'Box 1 (Taxi 1)', answer: { state: 'done' } },
        { name: 'Box 2 (Taxi 1)', answer: { state: 'refused' } },
        { name: 'Box 3 (Taxi 1)', answer: { state: 'offline' } },
      ],
    },
  ]);
  await answer({});
  expect(ticked()).toEqual(['Box 2 (Taxi 1)', 'Box 3 (Taxi 1)']);
  expect(text()).toContain('Electrolytes');
  expect(services.canDeactive.hasChange()).toBe(true);

  farm.disturbance.mishaps = [];
  await tap('Save');
  await settle(() => screen.told.finished?.length === 1);
  expect(sent('SET_pvn4_box_note')).toEqual([1, 2, 2, 3]);
  expect(services.canDeactive.hasChange()).toBe(false);
});

test('"all" are those that the search shows, and another search forgets them', async () => {
  const { find, tick, ticked, text, settle, services, farm, element, dialogs } =
    await open('DEACTIVATE');
  const search = (value: string) => {
    const field = find<HTMLInputElement>('app-list-search input');
    field.value = value;
    field.dispatchEvent(new Event('input'));
  };
  const rows = () => element.querySelectorAll('[role=row][aria-label]').length;
  await tick();
  search('Taxi 2');
  await settle(() => rows() > 0 && !text().includes('Taxi 1'));
  find('app-ov-checkbox input').click();
  await settle(() => ticked().length > 5);
  // Another filter says nothing before it has a value.
  find('app-list-search .filter button').click();
  await settle();
  expect(ticked().length).toBeGreaterThan(5);
  find('[aria-label=Save]').click();
  await settle(() => dialogs().length > 0);
  const all = boxesOf(farm.home).filter(({ taxi }) => taxi.place === 1);
  expect((dialogs()[0] as { boxes?: unknown[] }).boxes).toHaveLength(all.length);
  services.config.closeModal(undefined, dialogs()[0] ?? { type: 'info_dialog' });

  search('Taxi');
  await settle(() => text().includes('Taxi 1'));
  expect(ticked()).toEqual([]);
  await tick('Box 1 (Taxi 1)');
  search('Taxi 2');
  await settle(() => !text().includes('Taxi 1'));
  expect(find<HTMLButtonElement>('[aria-label=Save]').disabled).toBe(false);
  expect(text()).toContain('1 of 28 selected');

  // Ticked without a row, it would stay so for rows that are not.
  search('Taxi 9');
  await settle(() => rows() === 0);
  expect(find<HTMLInputElement>('app-ov-checkbox input').disabled).toBe(true);
});

test('only the boxes of the chosen server are merged; without a choice the list is back', async () => {
  const { farm } = withTwoTaxiServers();
  const { answer, dialogs, settle, text, tick, ...screen } = await open('MERGE', farm);
  await settle(() => dialogs().length > 0);
  const { content } = dialogs()[0] as { content?: { obj_array: { value: string }[] } };
  expect(content?.obj_array.map(({ value }) => value)).toEqual(['Farm office', 'Old barn']);
  await answer(content?.obj_array[1]);
  await settle(() => text().includes('Taxi 2') && !text().includes('Taxi 1'));

  await tick('Box 1 (Taxi 2)', 'Box 2 (Taxi 2)');
  await screen.tap('Choose the box into which they go');
  expect(screen.ticked()).toEqual([]);
  expect(text()).toContain('Box 1, 2 (Taxi 2)');
  await tick('Box 2 (Taxi 2)');
  const asked = {
    merge_boxes: [{ box_number: 1 }, { box_number: 2 }],
    merge_box: { box_number: 2 },
  };
  expect(dialogs()).toMatchObject([{ type: 'app-merge-boxes-modal', ...asked }]);
  await answer();
  expect(screen.told.finished).toHaveLength(1);
});

test('whoever cancels the choice of an event is back at the list', async () => {
  const { answer, dialogs, told } = await open('EVENT');
  await expect.poll(dialogs).toMatchObject([{ header: 'select_event' }]);
  await answer();
  expect(told.finished).toHaveLength(1);
});

test.each([
  ['deleted', 'DELETE_pvn4_event', {}],
  ['renamed', 'SET_pvn4_event', { label: 'Vaccinated', active: 0, attention: 0 }],
])(
  'an event that was %s meanwhile is named, and another one can be chosen',
  async (_, cmd, change) => {
    const { answer, dialogs, farm, sent, settle, tap, text, tick, ticked } = await open('EVENT');
    await settle(() => dialogs().length > 0);
    const [request] = dialogs();
    const { obj_array } = request?.content as { obj_array: { key: number; value: string }[] };
    const [first, second] = obj_array;
    await answer(first);
    await tick('Box 1 (Taxi 1)');
    await (await logIn(farm)).ask({ cmd, data: { event_id: first?.key, ...change } });
    await tap('Save');
    await settle(() => dialogs().length > 0);
    expect(dialogs()).toMatchObject([{ content_no_label: `No longer there: ${first?.value}` }]);
    await answer({});
    await settle(() => dialogs()[0]?.type === 'select_mobile');
    await answer(second);
    expect(text()).toContain(second?.value);
    expect(ticked()).toEqual(['Box 1 (Taxi 1)']);
    expect(sent('SET_pvn4_box_event')).toEqual([]);
  },
);

/** Whether the first two boxes of a taxi may go out of use. */
async function askToDeactivate() {
  const screen = await open('DEACTIVATE');
  await screen.tick('Box 1 (Taxi 1)', 'Box 2 (Taxi 1)');
  await screen.tap('Save');
  await screen.settle(() => screen.dialogs().length > 0);
  const [taxi] = taxisOf(screen.farm.home);
  const [box, ...others] = taxi?.boxes ?? [];
  if (!taxi || !box) throw new Error('No box');
  return { ...screen, taxi, box, others };
}

test('a box into which other calves have come since it was ticked stays in use', async () => {
  const { farm, services, answer, settle, taxi, box, others } = await askToDeactivate();
  const next = { ...box, box_id: 4711 };
  taxi.boxes = [next, ...others];
  tellOfBox(farm.home, taxi, next);
  await settle(() => services.boxesListService.boxes.some(({ box_id }) => box_id === 4711));
  await answer([]);
  await settle(() => farm.heard().some(({ cmd }) => cmd === 'SET_deactivate_pvn4_box'));
  expect(taxi.boxes.slice(0, 2).map(({ box_number }) => box_number)).toEqual([1, 3]);
});

test('a box that has got other calves during an interruption stays in use, and is named', async () => {
  const { farm, services, answer, dialogs, settle, taxi, box, others } = await askToDeactivate();
  farm.hangUp();
  taxi.boxes = [{ ...box, box_id: 4711 }, ...others];
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_boxes', delay: 700 }];
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await answer([]);
  await settle(() => dialogs()[0]?.type === 'save_report');
  const gone = { name: 'Box 1 (Taxi 1)', answer: { state: 'offline' } };
  expect(dialogs()).toMatchObject([{ parts: [{ name: 'Box 2 (Taxi 1)' }, gone] }]);
  expect(taxi.boxes.slice(0, 2).map(({ box_number }) => box_number)).toEqual([1, 3]);
});

test('a ticked box that somebody else takes out of use is named before and after the note', async () => {
  const { farm, answer, tick, tap, text, dialogs, settle, told, sent } = await open('NOTE');
  await answer({ text_input: 'Electrolytes' });
  await tick('Box 1 (Taxi 1)', 'Box 2 (Taxi 1)');
  const [{ box, taxi } = {}] = boxesOf(farm.home);
  const other = await logIn(farm);
  const data = { taxi_id: taxi?.mac, box_number: box?.box_number };
  await other.ask({ cmd: 'SET_deactivate_pvn4_box', data });
  await settle(() => text().includes('No longer there: Box 1 (Taxi 1)'));
  await tap('Save');
  await settle(() => dialogs().length > 0);
  expect(dialogs()).toMatchObject([
    {
      parts: [
        { name: 'Box 2 (Taxi 1)' },
        { name: 'Box 1 (Taxi 1)', why: 'This box is no longer there, or has other calves by now.' },
      ],
    },
  ]);
  expect(sent('SET_pvn4_box_note')).toEqual([2]);
  expect(told.finished).toHaveLength(1);
});
