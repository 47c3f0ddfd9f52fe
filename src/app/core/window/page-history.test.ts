import { describe, expect, test } from 'vitest';
import { TestRouter } from '../../testing/test-router';
import { PageHistory } from './page-history';

function historyAt(address: string) {
  const router = new TestRouter(address);
  const told: unknown[] = [];
  const history = new PageHistory(router, (state, ...[data]) => void told.push([state, data]));
  const visit = (page: string, noHistory = false) => history.navigate(page, noHistory, {});
  return { router, history, visit, told };
}

test.each([
  ['/app-calf-list?feeder=3', ['app-calf-list'], { feeder: '3' }],
  ['/sop', ['sop'], {}],
  ['/', [''], {}],
  [
    '/app-calf?time=12:30,5&note=%7B%22a%22%3A1%7D',
    ['app-calf'],
    { time: '12:30,5', note: '{"a":1}' },
  ],
])('the address %s is read', (address, page, params) => {
  const { history } = historyAt(address);
  expect(history.current_page()).toEqual(page);
  expect(history.current_params()).toEqual(params);
});

describe('the way back', () => {
  test('holds the last 20 pages', async () => {
    const { history, visit } = historyAt('/');
    for (let page = 1; page <= 22; page++) await visit(`app-${page}`);
    expect(history.pages()).toHaveLength(20);
    expect(history.pages()[0]).toBe('app-3');
  });

  test('leads to the page before, without keeping the one left', async () => {
    const { history, visit, router, told } = historyAt('/');
    for (const page of ['app-a', '/app-b', 'app-c']) await visit(page);
    await visit('app-d', true);
    history.previousPage();
    await expect.poll(() => router.address()).toBe('/app-b');
    expect(history.pages()).toEqual(['app-a', '/app-b']);
    expect(told.at(-1)).toEqual(['NAVIGATE_TO_PAGE', '/app-b']);

    history.previousPage();
    history.previousPage();
    await expect.poll(() => history.pages()).toEqual(['app-a']);
    history.previousPage();
    expect(router.address()).toBe('/app-a');
  });

  test("is as long as what the browser's own buttons leave", async () => {
    const { history, visit, router } = historyAt('/app-a');
    await visit('app-b');
    await visit('app-b');
    expect(history.pages()).toEqual(['app-a', 'app-b']);
    await router.back();
    expect(history.pages()).toEqual(['app-a']);
  });

  test('does not lead to the time before a login', async () => {
    const { history, visit, router } = historyAt('/app-login-dialog');
    await visit('app-registration');
    await history.navigate('/app-home', false, {}, true);
    expect(history.pages()).toEqual(['/app-home']);
    await router.back();
    expect(router.address()).toBe('');
  });

  test('stays open when the page keeps the user', async () => {
    const { history, visit, router, told } = historyAt('/');
    await visit('app-a');
    await visit('app-b');
    told.length = 0;
    router.refused.add('/app-a').add('/app-c');
    expect(await visit('app-c')).toBe(false);
    history.previousPage();
    await Promise.resolve();
    expect(history.pages()).toEqual(['app-a', 'app-b']);
    expect(history.current_page()).toEqual(['app-b']);
    expect(told).toEqual([]);

    router.refused.clear();
    history.previousPage();
    await expect.poll(() => router.address()).toBe('/app-a');
  });
});

test('choosing the page that is open tells it so', async () => {
  const { visit, told } = historyAt('/app-calendar?day=3');
  await visit('/app-calendar');
  await visit('app-home');
  expect(told).toEqual([
    ['EVENT_ENTERING_CURRENT_OPEN_PAGE', undefined],
    ['NAVIGATE_TO_PAGE', '/app-calendar'],
    ['NAVIGATE_TO_PAGE', 'app-home'],
  ]);
});
