import { TestBed } from '@angular/core/testing';
import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { leaveFeeders } from '../../../testing/leave-feeders';
import { openScreen } from '../../../testing/open-screen';
import { CalfListTableComponent } from './calf-list-table.component';
import { CalfRows } from '../rows/calf-rows';
import { Histories } from './histories';

afterEach(() => vi.useRealTimers());

const open = (farm = new Farm()) =>
  openScreen(CalfListTableComponent, {}, { user: 'farmer', farm });
type Table = Awaited<ReturnType<typeof open>>;

/** From the first row on: elements come into the order of their rows a little later. */
const numbers = ({ element }: Table) =>
  [...element.querySelectorAll('[aria-rowindex]:has(strong)')]
    .sort((a, b) => Number(a.ariaRowIndex) - Number(b.ariaRowIndex))
    .map((row) => Number(row.querySelector('strong')?.textContent));

/** Numbers of the calves whose histories were asked for, in this order. */
function askedFor({ farm }: Table): (number | undefined)[] {
  const asked = farm.heard().filter(({ cmd }) => cmd === 'GET_CALF_history');
  return asked.map(({ CALF_iso }) => farm.home.calves.get(String(CALF_iso))?.CALF_number);
}

test('calves in alarm are found with one tap, and the credit orders the list', async () => {
  const table = await open();
  await table.settle(() => numbers(table).length > 10);
  expect(numbers(table).slice(0, 3)).toEqual([1, 2, 3]);
  const all = Object.values(table.services.dataHandler.getCalvesListIso());
  const alarmed = all.filter(({ list }) => list?.alarm).map(({ CALF_number }) => CALF_number);

  table.find('[title="Filter by alarms"] input').click();
  await table.settle();
  expect(numbers(table)).toEqual(alarmed.sort((a = 0, b = 0) => a - b).slice(0, 15));

  await table.tap('Sort by credit', 'Sort by credit');
  const credits = numbers(table).map(
    (number) => all.find(({ CALF_number }) => CALF_number === number)?.list?.credit ?? 0,
  );
  expect(credits).toEqual(credits.toSorted((a, b) => b - a));
});

test('histories come one after the other; one that fails twice lets the others go first', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  const table = await open();
  const { farm } = table;
  await table.settle(() => numbers(table).length > 10);
  const CALF_iso = [...farm.home.calves.values()].find((calf) => calf.CALF_number === 2)?.CALF_iso;
  farm.disturbance.mishaps = [{ cmd: 'GET_CALF_history', only: { CALF_iso }, refuse: true }];

  await table.tap('Previous page of columns');
  await table.settle(() => askedFor(table).length > 5);
  expect(askedFor(table).slice(0, 6)).toEqual([1, 2, 2, 3, 4, 5]);
  await table.settle(() => table.text().includes('No data available'));
  await table.settle(() => table.element.querySelectorAll('canvas').length > 20);

  // An open menu leaves the table no more than a phone has.
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(420);
  table.services.dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
  const drawn = (what: string) => table.element.querySelectorAll(what).length;
  await table.settle(() => drawn('app-history-heads strong') === 2);
  expect(drawn('canvas')).toBe(2 * drawn(':has(> canvas)'));

  // The phone slept over midnight.
  const before = askedFor(table).length;
  TestBed.inject(Histories).beginDay(0);
  await table.settle(() => askedFor(table).slice(before).includes(1));
});

test('what a calf drinks while its visits are on show counts in the sums of its day', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 10) });
  const table = await open();
  await table.settle(() => numbers(table).length > 10);
  await table.tap('Previous page of columns');
  const [first] = Object.values(table.services.dataHandler.getCalvesListIso());
  const today = () => first?.history?.['0'];
  const visits = () => Object.keys(today()?.visits ?? {}).length;
  await table.settle(() => visits() > 0);

  const before = visits();
  await table.settle(() => {
    table.farm.advance(600);
    return visits() > before;
  });
  await table.settle(() => today()?.cnt_total === visits());
});

test('the list shows what its user has chosen and what the farm can fill', async () => {
  const table = await open();
  const { dataHandler } = table.services;
  const columns = ['CALF_number', 'a column of later', 5, 'add_so_l_sum', 'CALF_weight'];
  dataHandler.setSettings({ ...dataHandler.getSettings(), calves_list_settings: [{ columns }] });
  const heads = () =>
    [...table.element.querySelectorAll('[role=columnheader] [title]')].map((head) =>
      head.getAttribute('title'),
    );
  // No feeder of the farm has the additive at its left.
  await table.settle(() => heads().join() === 'Calf number,Weight');
  expect(table.text()).toContain('66.6 kg');
});

/** The choice of what the first row of the filter bar compares. */
async function openFields({ element, services, settle }: Table) {
  element.querySelector<HTMLElement>('app-list-search .field')?.click();
  await settle();
  const [request] = services.config.open_modals();
  const { obj_array = [] } = request?.content as { obj_array?: { key: number; value: string }[] };
  return { request, obj_array };
}

test('the filter of concentrate names percent, as the cells tell amounts', async () => {
  const { obj_array } = await openFields(await open());
  const names = obj_array.map(({ value }) => value).filter((name) => name.includes('Concentrate'));
  expect(names).toContain('Concentrate today (%)');
});

test.each(['Last visit', 'Credit', 'Concentrate credit'])(
  '"%s" is told in hours and minutes, and filtered by them',
  async (title) => {
    const table = await open();
    const { button, element, services, settle } = table;
    const { request, obj_array } = await openFields(table);
    const choice = obj_array.find(({ value }) => value === title);
    if (request) services.config.closeModal(choice, request);
    await settle(
      () => element.querySelector('app-list-search .field')?.textContent.trim() === title,
    );
    expect(button('Time')).toBeDefined();
  },
);

test('over night the milk of a feeder that is off becomes that of yesterday', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 22) });
  const { farm, settle, sleepUntil, text } = await open();
  /** What the first calf of a feeder has drunk today and yesterday. */
  const drunk = (at: number) => {
    const calf = [...farm.home.calves.values()].find(
      ({ feeder }) => feeder === farm.home.feeders[at],
    );
    const rows = TestBed.inject(CalfRows).rows();
    const row = rows.find(({ CALF_iso }) => CALF_iso === calf?.CALF_iso);
    return [row?.day_consumed, row?.prev_day_consumed];
  };
  await settle(() => Number(drunk(0)[0]) > 0 && Number(drunk(2)[0]) > 0);
  const [off] = drunk(0);
  farm.disturbance.off = [farm.home.feeders[0]?.controller.device_mac ?? ''];
  farm.advance(1);

  await sleepUntil(new Date(2026, 4, 31, 12));
  farm.live();
  await settle(() => drunk(0)[1] === off);
  expect(drunk(0)).toEqual([undefined, off]);
  expect(drunk(2)).toEqual([expect.any(Number), expect.any(Number)]);
  expect(text()).toContain('–');
});

test('a lost connection makes no feeder offline', async () => {
  const table = await open();
  await table.settle(() => numbers(table).length > 10);
  table.services.devicesService.setDevicesAndFeederOffline();
  await table.settle();
  expect(table.element.querySelectorAll('[aria-label=Offline]')).toHaveLength(0);
});

test('whoever has no calves yet reads who refuses them', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_LIST', refuse: { answer: 'BUSY' } }];
  const { settle, text, element } = await open(farm);
  expect(element.querySelector('app-waiting-rows')).not.toBeNull();
  await settle(() => text().includes('has refused this'));
});

test('calves that sort alike stand in the same order, whichever feeder told its own first', async () => {
  const { services } = await open();
  const { dataHandler } = services;
  const order = () =>
    TestBed.inject(CalfRows)
      .rows()
      .map(({ CALF_iso }) => CALF_iso);
  const before = order();
  const calves = Object.entries(dataHandler.getCalvesListIso());
  dataHandler.sendMessageCallback('SELECT_FARM');
  dataHandler.setCalvesListIso(Object.fromEntries(calves.reverse()));
  expect(order()).toEqual(before);
  expect(before.length).toBeGreaterThan(10);
});

test('a feeder that is switched off is no farm without calves', async () => {
  const { services, text } = await open();
  leaveFeeders(services, { state: 'OFFLINE' });
  await expect.poll(text, { timeout: 4000 }).toContain('is not connected');
});

test('a row is made anew for its own calf and feeder alone, and with each minute and other units', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 10) });
  const { farm, services, settle, sleepUntil } = await open();
  farm.disturbance.still = true;
  await settle();
  const { rows } = TestBed.inject(CalfRows);
  const [calf] = rows();
  const all = rows().length;
  const ofFeeder = rows().filter((row) => row.feeder === calf?.feeder).length;
  const renewedBy = async (news: () => unknown) => {
    const before = new Set(rows());
    await news();
    await settle();
    return rows().filter((row) => !before.has(row)).length;
  };

  const { CALF_iso, api, feeder, velmora } = calf ?? {};
  const event = { event_type: 'EVENT_CALF_data', CALF_iso, api, feeder, velmora };
  const weigh = () => farm.say(JSON.stringify({ ...event, data: { CALF_weight: 77_000 } }));
  expect(await renewedBy(weigh)).toBe(1);
  expect(rows()[0]?.CALF_weight).toBe(77_000);
  const { dataHandler, devicesService } = services;
  const silence = () => {
    const known = JSON.stringify(devicesService.getDevices());
    const devices: unknown = JSON.parse(known, (key, record: object) =>
      key === feeder ? { ...record, state: 'OFFLINE' } : record,
    );
    devicesService.setDevices(devices, false);
  };
  expect(await renewedBy(silence)).toBe(ofFeeder);
  expect(rows()[0]?.feeder_state).toBe('OFFLINE');
  expect(await renewedBy(() => dataHandler.setUnits({ ...dataHandler.getUnits() }))).toBe(all);
  const waitAMinute = () => sleepUntil(Date.now() + 60_000);
  expect(await renewedBy(waitAMinute)).toBe(all);
});
