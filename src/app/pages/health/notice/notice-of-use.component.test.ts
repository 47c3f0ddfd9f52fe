import { TestBed } from '@angular/core/testing';
import { expect, test, vi } from 'vitest';
import { NoticeOfUse } from '../../../areas/health/notice-of-use';
import { provideServices } from '../../../provide-services';
import { World } from '../../../testing/world';

const world = new World();
const pass = (seconds: number) => vi.advanceTimersByTimeAsync(1000 * seconds);

test('whoever has not agreed is asked on each page and with each login, and never over a check', async () => {
  const app = await world.start();
  const { config } = app;
  await world.logIn(app, 'developer');
  TestBed.configureTestingModule({ providers: [provideServices(app)] });
  const open = async (page: string) => {
    await config.navigate(page);
    await pass(1);
  };
  const notices = () => config.open_modals().map(({ type }) => type);
  const agree = async () => {
    const [notice] = config.open_modals();
    if (notice) config.closeModal(true, notice);
    await pass(1);
  };
  await open('app-health-scorer-v2');
  TestBed.inject(NoticeOfUse);
  TestBed.tick();
  expect(notices()).toEqual(['app-health-scorer-notice-of-use']);
  await agree();
  expect(world.sent('ACCEPT_HEALTHSCORER_AGREEMENT')).toBe(1);

  // Only the next login tells since when he has agreed.
  world.farm.disturbance.refuse = true;
  world.farm.hangUp();
  await pass(5);
  expect(app.login.getOnlineState()).not.toBe('LOGGED_IN_ONLINE');
  world.farm.disturbance.refuse = false;
  await pass(10);
  TestBed.tick();
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  expect(notices()).toEqual([]);

  await open('app-home');
  expect(notices()).toEqual([]);
  await open('app-health-scorer-bad-list');
  expect(notices()).toHaveLength(1);
});
