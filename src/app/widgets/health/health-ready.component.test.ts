// What the health check in two levels knows of the farm's calves, and what becomes of a check that the
// farm does not get.
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { recordOf } from '../../core/values';
import { provideServices } from '../../provide-services';
import { copyOf, World, type App } from '../../testing/world';
import { syncLifeIds } from '../../areas/health/health-commands';
import { HealthscorerService } from '../../areas/health/healthscorer-service';
import { overviewOf } from '../../areas/health/points';
import { readDetail } from '../../areas/health/valuation-readers';
import { HealthReadyComponent } from './health-ready.component';

const world = new World();
const { start, logIn } = world;
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds);

function serviceOf(app: App): HealthscorerService {
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({ providers: [provideServices(app)] });
  return TestBed.inject(HealthscorerService);
}

async function open(options?: Parameters<typeof start>[0]) {
  const app = await start(options);
  if (!options?.store) await logIn(app);
  const health = serviceOf(app);
  TestBed.tick();
  await pass(1);
  return { app, health };
}

/** A calf that breathes badly; the second level is open. */
function checkAt(timestamp: number, level_2 = {}) {
  const level_1 = { respiration: { 2: { selected: true } } };
  const detail = readDetail({ timestamp, level_1, level_2 });
  if (!detail) throw new Error('No check');
  return { detail, overview: overviewOf(detail, []) };
}

/** Somebody else has checked a calf. */
async function store(app: App, LifeId: string, { detail, overview }: ReturnType<typeof checkAt>) {
  const { message } = syncLifeIds({
    LifeId,
    HealthScoreOverviews: { [overview.timestamp]: overview },
    HealthScoreDetails: { [overview.timestamp]: detail },
  });
  app.wsHandler.sendWithResponse(message, () => undefined);
  await pass(1);
}

test('a check that the farm does not get waits, also through a restart, and goes with the others of its calf', async () => {
  const { app, health } = await open();
  expect(health.ready()).toBe(true);
  const lifeId = health.calves().find((calf) => calf.healthScoreOverviews.length > 1)?.lifeId ?? '';
  const before = health.getCalfScores(lifeId).length;
  const { detail, overview } = checkAt(Math.floor(Date.now() / 1000));

  world.farm.disturbance.silent = true;
  const saved = health.save(lifeId, overview, detail);
  await pass(11);
  expect(await saved).toBe('waits');
  expect(health.isWaiting(lifeId, overview.timestamp)).toBe(true);
  expect(health.getCalfScores(lifeId, 1)).toEqual([overview]);

  world.farm.disturbance.silent = false;
  const next = await open({ store: copyOf(app.store) });
  TestBed.tick();
  await pass(5);
  expect(next.health.isWaiting(lifeId, overview.timestamp)).toBe(false);
  expect(next.health.getCalfScores(lifeId)).toHaveLength(before + 1);
  const sent = world.farm.heard().findLast(({ cmd }) => cmd === 'SYNC_LIFE_IDS');
  expect(Object.keys(recordOf(recordOf(sent?.['data'])['HealthScoreDetails']))).toHaveLength(
    before + 1,
  );
});

test('a check waits until the farm tells the answers of earlier ones, which would be lost', async () => {
  const { app, health } = await open();
  const known = health.calves().find((calf) => calf.healthScoreOverviews.length > 1);
  const { detail, overview } = checkAt(1_772_000_000);
  const save = async (lifeId = '') => {
    const saved = health.save(lifeId, overview, detail);
    await pass(11);
    return [await saved, world.sent('SYNC_LIFE_IDS')];
  };
  const mishap = { cmd: 'GET_LIFE_ID_DETAIL' };
  world.farm.disturbance.mishaps = [{ ...mishap, drop: true }];
  expect(await save(known?.lifeId)).toEqual(['waits', 0]);
  world.farm.disturbance.mishaps = [{ ...mishap, refuse: { answer: 'ERROR' } }];
  expect(await save(known?.lifeId)).toEqual(['waits', 0]);
  // Some stores refuse what they do not know yet.
  expect(await save('276000121300999')).toEqual(['saved', 1]);

  world.farm.disturbance.mishaps = [];
  await pass(61);
  TestBed.tick();
  await pass(5);
  expect(health.isWaiting(known?.lifeId ?? '', overview.timestamp)).toBe(false);
  const sent = recordOf(
    world.farm.heard().findLast(({ cmd }) => cmd === 'SYNC_LIFE_IDS')?.['data'],
  );
  const moments = known?.healthScoreOverviews.map(({ timestamp }) => `${timestamp}`) ?? [];
  expect(Object.keys(recordOf(sent['HealthScoreDetails']))).toEqual(
    expect.arrayContaining([...moments, `${overview.timestamp}`]),
  );
  expect(app.config.open_modals()).toEqual([]);
});

test('a check that the farm refuses waits until it takes it, and nobody says that it is lost', async () => {
  const { app, health } = await open();
  const { detail, overview } = checkAt(1_772_000_000);
  world.farm.disturbance.mishaps = [{ cmd: 'SYNC_LIFE_IDS', refuse: { answer: 'ERROR' } }];
  const saved = health.save('276000121300999', overview, detail);
  await pass(11);
  expect(await saved).toBe('waits');
  expect(app.config.open_modals()).toEqual([]);

  world.farm.disturbance.mishaps = [];
  await pass(61);
  TestBed.tick();
  await pass(5);
  expect(health.isWaiting('276000121300999', overview.timestamp)).toBe(false);
});

test('a calf that others have judged since the list came loses none of their answers', async () => {
  const { app, health } = await open();
  const lifeId = '276000121300999';
  const theirs = checkAt(Math.floor(Date.now() / 1000));
  await store(app, lifeId, theirs);
  world.farm.disturbance.mishaps = [{ cmd: 'GET_LIFE_ID_DETAIL', refuse: { answer: 'ERROR' } }];
  const { detail, overview } = checkAt(theirs.overview.timestamp + 1);
  const saved = health.save(lifeId, overview, detail);
  await pass(11);
  expect([await saved, world.sent('SYNC_LIFE_IDS')]).toEqual(['waits', 1]);
});

test('what others find in a half done check is not hidden by one that was made before and comes later', async () => {
  const { app, health } = await open();
  const lifeId = '276000121300999';
  const begun = Math.floor(Date.now() / 1000);
  await store(app, lifeId, checkAt(begun));
  health.renew();
  await pass(1);
  const lungs = (answer: number) => ({ respiration: { eyes: { [answer]: { selected: true } } } });
  const { detail, overview } = checkAt(begun + 2, lungs(1));
  world.farm.disturbance.silent = true;
  void health.save(lifeId, overview, detail);
  await pass(11);
  world.farm.disturbance.silent = false;
  await store(app, lifeId, checkAt(begun, lungs(3)));
  await pass(61);
  TestBed.tick();
  await pass(5);
  expect(health.getCalfScores(lifeId).map(({ points }) => points)).toEqual([7, 5]);
});

test('a calf that was judged a moment ago is there after a reload, also where the farm has its next day', async () => {
  vi.setSystemTime('2027-03-05T12:00:00Z');
  world.farm = new Farm({ timezone: 'Pacific/Auckland' });
  const lifeId = '276000121300999';
  const { app, health } = await open();
  const { detail, overview } = checkAt(Date.now() / 1000);
  const saved = health.save(lifeId, overview, detail);
  await pass(1);
  expect(await saved).toBe('saved');
  const next = await open({ store: copyOf(app.store) });
  expect(next.health.getCalfScores(lifeId)).toEqual([overview]);
});

@Component({
  imports: [HealthReadyComponent],
  template: '<app-health-ready><ng-template /></app-health-ready>',
})
class OpenPageComponent {}

test('a calf that is judged for the first time has its place in the list, also on pages that others have open', async () => {
  const { app, health } = await open();
  TestBed.createComponent(OpenPageComponent);
  await pass(1);
  const listed = () => health.calves().map(({ lifeId }) => lifeId);
  const before = listed();
  const [own = '', others = ''] = [...world.farm.home.calves.values()]
    .flatMap(({ CALF_lom = '' }) => CALF_lom || [])
    .filter((lifeId) => !before.includes(lifeId));
  const { detail, overview } = checkAt(Date.now() / 1000);
  void health.save(own, overview, detail);
  await pass(1);
  expect(listed()).toEqual([...before, own].sort());

  await store(app, others, { detail, overview });
  await pass(60);
  expect(listed()).toEqual([...before, own, others].sort());
});
