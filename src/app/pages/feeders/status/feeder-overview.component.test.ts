import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { FeederOverviewPage } from './feeder-overview.component';

afterEach(() => vi.useRealTimers());

test('what a feeder has told of a day stays under that day while it is silent over night', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 22) });
  const farm = new Farm();
  farm.disturbance.still = true;
  const screen = await openScreen(FeederOverviewPage, {}, { user: 'farmer', farm });
  await screen.tap('1 - Barn');
  const shares = () =>
    [...screen.element.querySelectorAll('.share .figure')].map(({ firstChild }) =>
      firstChild?.textContent?.trim(),
    );
  await screen.settle(() => /^\d+$/.test(shares()[0] ?? ''));
  const before = shares();
  await screen.sleepUntil(new Date(2026, 4, 31, 1));
  await screen.settle(() => shares()[1] === before[0]);
  expect(shares()[0]).toBe('–');
});

test('the alarm of a feeder stands there also when its calves have drunk nothing at all', async () => {
  const { element, services, settle, tap } = await openScreen(
    FeederOverviewPage,
    {},
    { user: 'farmer' },
  );
  await tap('1 - Barn');
  const api = services.devicesService.getFeedersAsArray()[0]?.api;
  const today = { CALVES: 24, DAY_CONSUMED: 0, DAY_AMOUNT: 160_000 };
  services.dataHandler.receivePushedStatistics({ api, data: { total: { 0: today } } });
  services.dataHandler.receiveConsumAlarm({ api, data: { total: true, data: { total: 34.4 } } });
  await settle(
    () => element.querySelector('.figure.alarm')?.textContent.trim().startsWith('–') === true,
  );
  expect(element.querySelector('.figure.alarm small')?.textContent).toContain('34');
});

test('the alarm of a pen stands in its own table, also when all pens come as a list', async () => {
  const { element, services, settle, tap } = await openScreen(
    FeederOverviewPage,
    {},
    { user: 'farmer' },
  );
  await tap('1 - Barn');
  const api = services.devicesService.getFeedersAsArray()[0]?.api;
  const day = { 0: { CALVES: 12, DAY_CONSUMED: 27_000, DAY_AMOUNT: 80_000 } };
  services.dataHandler.receivePushedStatistics({ api, data: { total: day, by_pen: [day, day] } });
  const alarm = { by_pen: [false, true], data: { by_pen: [0, 34.4] } };
  services.dataHandler.receiveConsumAlarm({ api, data: alarm });
  await tap('Calf pen');
  element.querySelectorAll<HTMLElement>('app-fold app-fold summary').forEach((pen) => pen.click());
  await settle(() => element.querySelectorAll('.figure').length > 6);
  const figures = [...element.querySelectorAll('.figure.alarm')];
  expect(figures.map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim())).toEqual([
    '34 34',
  ]);
});

test('a feeder that refuses its statistics is named, and can be asked again', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_FEEDER_STATISTICS', refuse: { answer: 'BUSY' } }];
  const { element, settle, tap, text } = await openScreen(
    FeederOverviewPage,
    {},
    { user: 'farmer', farm },
  );
  await settle(() => text().includes('has refused this'));
  await tap('3');
  await settle(() => text().includes('Drovik 3 has refused this'));
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => element.querySelector('app-stats-table table') !== null);
});

test('the sums of all feeders wait for each controller, however many feeders it has', async () => {
  const farm = new Farm();
  const [{ controller } = { controller: undefined }] = farm.home.feeders;
  expect(farm.home.feeders.filter((feeder) => feeder.controller === controller)).toHaveLength(2);
  const screen = await openScreen(FeederOverviewPage, {}, { user: 'farmer', farm });
  await screen.settle(() => !screen.text().includes('Loading data ...'));
  expect(screen.text()).not.toContain('Calf feeders:');

  // Without one of them they are lower, and say whose they are.
  farm.disturbance.off = [controller?.device_mac ?? ''];
  farm.advance(1);
  await screen.settle(() => screen.text().includes('Calf feeders:'));
  expect(screen.find('app-all-feeders .note').textContent).not.toContain('1 - Barn');
});

test('the mean weight of the calves follows when somebody chooses other units', async () => {
  const { element, farm, settle, tap } = await openScreen(
    FeederOverviewPage,
    {},
    { user: 'farmer' },
  );
  await tap('1 - Barn');
  const weightIn = (unit: string) => {
    const rows = [...element.querySelectorAll('tr')].map((row) => row.textContent.trim());
    const row = rows.find((text) => text.startsWith('Weight') && text.endsWith(unit));
    return Number(/[\d.]+/.exec(row ?? '')?.[0]);
  };
  await settle(() => weightIn('kg') > 0);
  const kilograms = weightIn('kg');
  const otherWindow = await logIn(farm);
  await otherWindow.ask({ cmd: 'SET_SETTINGS', data: { weight: 3 } });
  await settle(() => Math.round(weightIn('lb') / 2.20462) === Math.round(kilograms));
});
