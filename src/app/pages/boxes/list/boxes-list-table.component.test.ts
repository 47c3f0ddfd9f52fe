import { expect, test } from 'vitest';
import { taxisOf } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { removeTaxi } from '../../../testing/remove-taxi';
import { withTwoTaxiServers } from '../../../testing/two-taxi-servers';
import { BoxesListTableComponent } from './boxes-list-table.component';

async function open() {
  const screen = await openScreen(BoxesListTableComponent, {}, { user: 'farmer' });
  const { farm, element, services, settle } = screen;
  await settle(() => element.querySelectorAll('[aria-rowindex]').length > 10);
  const [taxi] = taxisOf(farm.home);
  return {
    ...screen,
    /** The first taxi tells this of its box 1. */
    tell: (part: object) => {
      const data = { taxi_id: taxi?.mac, box_number: 1, ...part };
      farm.home.tell({ cmd: 'EVENT_pvn4_box', velmora: taxi?.velmora, data });
      return settle();
    },
    arrange: (...columns: string[]) => {
      const { dataHandler } = services;
      dataHandler.setSettings({ ...dataHandler.getSettings(), boxes_list_settings: [{ columns }] });
      return settle();
    },
    /** What box 1 of the first taxi says, cell by cell. */
    cells: () => {
      const row = element.querySelector('[aria-label="1, Taxi 1"]');
      const cells = [...(row?.querySelectorAll('[class*=td-]') ?? [])];
      return cells.map((cell) => cell.textContent.trim().replace(/\s+/g, ' '));
    },
  };
}

test('amounts that are missing or 0 leave their cells empty', async () => {
  const { arrange, tell, cells } = await open();
  const now = Math.floor(Date.now() / 1000);
  await arrange('box_number', 'amount_consumed', 'amount_consumed_yesterday', 'last_action');
  const amounts = { amount_consumed: 1200, amount_consumed_validated: 800, amount_remaining: 0 };
  const yesterday = { amount_consumed_yesterday: null, amount_target_yesterday: 6000 };
  await tell({ ...amounts, ...yesterday, amount_target: 6250, last_action: now - 90_000 });
  await expect
    .poll(cells)
    .toEqual(['1', '2.0 /6.3', '', expect.stringMatching(/^\d\d.\d\d.\d\d$/)]);
  await tell({ amount_consumed_yesterday: 5000, last_action: now - 80_000 });
  await expect
    .poll(() => cells().slice(2))
    .toEqual([expect.stringMatching(/ \/ 6.0$/), expect.stringMatching(/^\d\d:\d\d:\d\d$/)]);

  await arrange('box_number', 'last_action_temp', 'milk_avg', 'target_perc', 'no such column');
  await tell({ last_action_temp: 0, figures_by_label: { milk_avg: 0, target_perc: 0 } });
  await expect.poll(cells).toEqual(['1', '', '', '']);
  await tell({ last_action_temp: 38.5, figures_by_label: { milk_avg: 5100, target_perc: 98.7 } });
  await expect.poll(cells).toEqual(['1', '38.5 °C', '5.1 l', '98 %']);
});

test('boxes with the same number stand in the same order, whichever taxi was told first', async () => {
  const { element, services, settle } = await open();
  const names = () =>
    [...element.querySelectorAll('.area [role=row]')]
      .sort((a, b) => Number(a.ariaRowIndex) - Number(b.ariaRowIndex))
      .map(({ ariaLabel }) => ariaLabel)
      .slice(0, 4);
  const before = names();
  expect(before).toEqual(['1, Taxi 1', '1, Taxi 2', '2, Taxi 1', '2, Taxi 2']);
  const { boxes } = services.boxesListService;
  services.dataHandler.sendMessageCallback('SELECT_FARM', undefined);
  services.dataHandler.sendMessageCallback('GET_pvn4_boxes', { data: boxes.toReversed() });
  await settle();
  expect(names()).toEqual(before);
});

test('a server that refuses its boxes is told from one that has none, and can be asked again', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_boxes', refuse: true }];
  const screen = await openScreen(BoxesListTableComponent, {}, { user: 'farmer', farm });
  await expect.poll(screen.text, { timeout: 4000 }).toContain('has refused this');
  farm.disturbance.mishaps = [];
  await screen.tap('Try again');
  await screen.settle(() => screen.element.querySelectorAll('[aria-rowindex]').length > 10);
});

test('above the boxes of one server stands which other one has not listed its own', async () => {
  const { farm, velmora } = withTwoTaxiServers();
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_boxes', only: { velmora }, refuse: true }];
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET', farm } as const;
  const { element, text } = await openScreen(BoxesListTableComponent, {}, surroundings);
  await expect.poll(text, { timeout: 4000 }).toContain('Old barn has refused this');
  expect(element.querySelectorAll('[aria-rowindex]').length).toBeGreaterThan(10);
});

test('a server that is switched off is no farm without boxes', async () => {
  const farm = new Farm();
  farm.disturbance.off = taxisOf(farm.home).map(({ velmora }) => velmora);
  farm.advance(1);
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET', farm } as const;
  const { text } = await openScreen(BoxesListTableComponent, {}, surroundings);
  await expect.poll(text, { timeout: 4000 }).toContain('Farm office is not connected');
});

test('a server that is switched off is named above the boxes of the other one before its time is out', async () => {
  const { farm, velmora } = withTwoTaxiServers();
  farm.disturbance.off = [velmora];
  farm.advance(1);
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET', farm } as const;
  const { element, text } = await openScreen(BoxesListTableComponent, {}, surroundings);
  await expect.poll(text, { timeout: 10_000 }).toContain('Old barn is not connected');
  expect(element.querySelectorAll('[aria-rowindex]').length).toBeGreaterThan(10);
});

test('the boxes of a taxi leave the list together with it', async () => {
  const { services, settle, text } = await open();
  await settle(() => text().includes('Taxi 2'));
  const id = removeTaxi(services.devicesService, 'Taxi 2');
  await settle();
  expect(text()).toContain('Taxi 1');
  expect(text()).not.toContain('Taxi 2');
  expect(text()).not.toContain(id);
});
