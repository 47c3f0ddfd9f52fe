import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { syncLifeIds } from '../../../areas/health/health-commands';
import { keptChecks } from '../../../areas/health/kept-checks';
import { HealthscorerService } from '../../../areas/health/healthscorer-service';
import { keptWith } from '../../../core/storage/kept-for-user';
import { openScreen, tomorrow } from '../../../testing/open-screen';
import { MemoryStore } from '../../../testing/test-platform';
import { HealthscorerBadListComponent } from './healthscorer-bad-list.component';

test('a group shows as many calves as it counts, and a search counts with them', async () => {
  const screen = await openScreen(HealthscorerBadListComponent, {}, { user: 'farmer' });
  const group = () => screen.find('.groups .ill');
  const count = () => Number(group().querySelector('strong')?.textContent);
  const calves = () => screen.element.querySelectorAll('[role=listitem]').length;
  await screen.settle(() => calves() > 0);
  const all = calves();
  expect(count()).toBeGreaterThan(1);

  group().click();
  await screen.settle(() => calves() === count());
  expect(calves()).toBeLessThan(all);
  group().click();
  await screen.settle(() => calves() === all);
});

test('a page that stays open past midnight names the new day, whose checks it lists', async () => {
  const screen = await openScreen(HealthscorerBadListComponent, {}, { user: 'farmer' });
  const { converters } = screen.services;
  const namesToday = () => {
    const picker = screen.element.querySelector('app-ov-datepicker');
    const text = [picker?.textContent, picker?.querySelector('input')?.value].join(' ');
    return text.includes(` - ${String(converters.calcDateTime(Date.now() / 1000, 'date'))}`);
  };
  await screen.settle(namesToday);
  await screen.sleepUntil(tomorrow());
  await screen.settle(namesToday);
});

test('each day that is named counts whole, and without days all that comes in', async () => {
  vi.useFakeTimers({ now: new Date(2026, 4, 25, 22), toFake: ['Date'] });
  const screen = await openScreen(HealthscorerBadListComponent, {}, { user: 'farmer' });
  const { config, wsHandler } = screen.services;
  config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const health = TestBed.inject(HealthscorerService);
  const moments = [new Date(2026, 3, 24, 6), new Date(2026, 4, 26, 6)].map((at) => +at / 1000);
  const overviewOf = (timestamp: number) =>
    [timestamp, { state: 'lvl2', points: 40, max_points: 47, diseases: [], timestamp }] as const;
  const count = () =>
    [...screen.element.querySelectorAll('[role=listitem]')]
      .find((row) => row.textContent.includes('0999999999'))
      ?.querySelector('.count')
      ?.textContent.trim();
  const judge = async (checks: number) => {
    const { message } = syncLifeIds({
      LifeId: '276000999999999',
      HealthScoreOverviews: Object.fromEntries(moments.slice(0, checks).map(overviewOf)),
      HealthScoreDetails: {},
    });
    await new Promise((resolve) => wsHandler.sendWithResponse(message, resolve));
    health.again();
  };
  await screen.settle(() => health.ready());
  await judge(1);
  await screen.type('Search', '999999999');
  await screen.settle(() => count() === '1');

  await screen.tap('Clear the entry');
  await screen.sleepUntil(new Date(2026, 4, 26, 7));
  await judge(2);
  await screen.settle(() => count() === '2');
  expect(screen.find<HTMLInputElement>('app-ov-datepicker input').value).toBe('');
});

test('whoever comes for one calf finds it alone, and reads what was found', async () => {
  const screen = await openScreen(HealthscorerBadListComponent, {}, { user: 'farmer' });
  const health = TestBed.inject(HealthscorerService);
  await screen.settle(() => health.ready());
  const lately = Date.now() / 1000 - 30 * 86400;
  const ill = health.calves().find(({ lifeId }) => health.getCalfScores(lifeId, 1, lately).length);
  health.openInDetail.set(ill);
  const page = TestBed.createComponent(HealthscorerBadListComponent);
  const element = page.nativeElement as HTMLElement;
  await screen.settle(() => element.querySelectorAll('[role=listitem]').length === 1);
  expect(health.openInDetail()).toBeUndefined();
  element.querySelector<HTMLElement>('[role=listitem] button.row')?.click();
  await screen.settle(() => element.querySelector('app-findings') !== null);
});

test('what somebody else has found meanwhile is there as soon as the page is opened', async () => {
  const screen = await openScreen(HealthscorerBadListComponent, {}, { user: 'farmer' });
  const health = TestBed.inject(HealthscorerService);
  await screen.settle(() => health.ready());
  const timestamp = Math.floor(Date.now() / 1000);
  const overview = { state: 'lvl2', points: 40, max_points: 47, diseases: [], timestamp };
  const { message } = syncLifeIds({
    LifeId: '276000999999999',
    HealthScoreOverviews: { [timestamp]: overview },
    HealthScoreDetails: {},
  });
  await new Promise((resolve) => screen.services.wsHandler.sendWithResponse(message, resolve));
  TestBed.createComponent(HealthscorerBadListComponent);
  await screen.settle(() => health.getCalf('276000999999999') !== undefined);
});

test('what another window has left on the device goes to the farm with the next connection', async () => {
  const store = new MemoryStore();
  // The database is slow to open.
  const reading = vi.spyOn(store, 'keys').mockRejectedValue(new Error('busy'));
  const screen = await openScreen(HealthscorerBadListComponent, {}, { user: 'farmer', store });
  const health = TestBed.inject(HealthscorerService);
  await screen.settle(() => health.ready());
  reading.mockRestore();

  const { lifeId = '' } =
    health.calves().find((calf) => health.getCalfScores(calf.lifeId)[0]) ?? {};
  await health.readDetails(lifeId);
  const timestamp = Math.floor(Date.now() / 1000);
  const [overview, detail] = [
    health.getCalfScores(lifeId)[0],
    health.getCalf(lifeId)?.healthScoreDetails.at(-1),
  ].map((last) => Object.assign({}, last, { timestamp }));
  const check = { lifeId, overview, detail };
  await keptWith(screen.services).keep(keptChecks, `${lifeId} ${timestamp}`, check);
  screen.farm.hangUp();
  const isSent = () => JSON.stringify(screen.farm.heard()).includes(`"timestamp":${timestamp}`);
  await screen.settle(isSent);
  await screen.settle(() => ![...store.texts.keys()].join().includes(keptChecks));
});
