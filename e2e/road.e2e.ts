// The main road: log in, see the farm, and find the way back by itself after every interruption.
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expect, kept, logIn, takesTaps, test } from './farm.ts';

/** The browser itself reports connections that fail while the farm is away. */
const lostConnections = /WebSocket connection|ERR_INTERNET_DISCONNECTED/;

/** The lamps of the feeders, as long as they tell how things are now. */
const online = (page: Page) => page.locator('app-system-status-signal:not(.old)');

test("on the farm server's page", async ({ page }) => {
  await page.goto('/');
  await logIn(page, undefined, 'farmer', 'wrong');
  await expect(page.getByRole('alert')).toContainText('Wrong password');
  await logIn(page);
  await expect(online(page).first()).toBeVisible();

  await page.getByRole('button', { name: 'Log out' }).click();
  await expect(page.getByLabel('Password')).toBeVisible();
  await page.goto('/app-home');
  await expect(page.getByLabel('Password')).toBeVisible();
});

test('two windows share the login, and its end', async ({ page, context }) => {
  await page.goto('/');
  await logIn(page);
  await expect(page.getByRole('button', { name: 'Log out' })).toBeVisible();
  const other = await context.newPage();
  await other.goto('/');
  await other.getByRole('button', { name: 'Log out' }).click();
  await expect(page.getByLabel('Password')).toBeVisible();
  await logIn(page, undefined, 'helper');
  await expect(other.getByRole('button', { name: 'Log out' })).toBeVisible();
});

test('whoever leaves a page, at any moment, leaves the stored login to the next one', async ({
  page,
}) => {
  // Safari gives no other page the database while one that was left has something open in it.
  await page.addInitScript(() => {
    const { transaction: open } = Object.getOwnPropertyDescriptors(IDBDatabase.prototype);
    IDBDatabase.prototype.transaction = function (...options) {
      const transaction = open.value?.apply(this, options) as IDBTransaction;
      const commit = transaction.commit.bind(transaction);
      let isOpen = true;
      transaction.commit = () => {
        isOpen = false;
        commit();
      };
      queueMicrotask(() => isOpen && console.error('A transaction waits for its page.'));
      return transaction;
    };
  });
  await page.goto('/');
  await logIn(page);
  await expect(online(page).first()).toBeVisible();
  await page.reload();
  await expect(online(page).first()).toBeVisible();
});

test.describe('a page that was open while its files were replaced', () => {
  test.use({ expected: /404|dynamically imported|NG0750/ });

  /** From its second start on, the page has all files; the first one lacks this one. */
  async function replaced(page: Page, file: string): Promise<() => number> {
    let versions = 0;
    await page.route('**/*', async (route) => {
      const request = route.request();
      if (request.isNavigationRequest()) versions++;
      if (versions === 1 && request.url().includes(file)) return route.fulfill({ status: 404 });
      const isQuestion = request.resourceType() === 'fetch' && request.url().endsWith('/');
      if (!isQuestion) return route.fallback();
      const start = readFileSync('dist-journey/index.html', 'utf8');
      return route.fulfill({ body: start.replace('main-', 'main-NEW-') });
    });
    return () => versions;
  }

  test('loads itself anew where its user wants to go', async ({ page }) => {
    const versions = await replaced(page, '/home.component');
    await page.goto('/');
    await logIn(page);
    await expect(page.getByRole('heading', { name: 'Drovik - Status' })).toBeVisible();
    expect(versions()).toBe(2);
  });

  test('does so too for a part that is fetched when it is wanted', async ({ page }) => {
    const versions = await replaced(page, '/calf-archive.component');
    await page.goto('/');
    await logIn(page);
    for (const name of ['Calf feeders', 'Calf list', 'Action', 'Archive']) {
      await page.getByRole('button', { name, exact: true }).click();
    }
    await expect.poll(versions).toBe(2);
  });
});

test.describe('an interruption', () => {
  test.use({ expected: lostConnections });

  test('a reload shows the last known farm before the server answers', async ({
    page,
    disturb,
  }) => {
    await page.goto('/');
    await logIn(page);
    await expect(online(page).first()).toBeVisible();
    // The machines tell it after they have been listed. Texts, too, have "system_status" in their names.
    await kept(page, 'status_by_source');
    await disturb({ silent: true });
    await page.reload();
    await expect(page.getByText('Drovik 1', { exact: true }).first()).toBeVisible();
    await expect(online(page)).toHaveCount(0);
    await disturb({ silent: false });
    await expect(online(page).first()).toBeVisible();
  });

  test('a farm server that comes back is live again without a reload', async ({
    page,
    disturb,
  }) => {
    await page.goto('/');
    await logIn(page);
    await expect(online(page).first()).toBeVisible();
    await disturb({ refuse: true, hangUp: true });
    await expect(page.locator('footer')).toContainText('Farm server does not answer');
    await expect(online(page)).toHaveCount(0);
    await disturb({ refuse: false });
    await expect(online(page).first()).toBeVisible();
  });

  test('nonsense from the server costs nobody the farm', async ({ page, disturb }) => {
    await page.goto('/');
    await logIn(page);
    await expect(online(page).first()).toBeVisible();
    const nonsense = [
      '{"cmd":"GET_DEVICES","data":{"dev',
      '{"cmd":"GET_DEVICES","data":{"devices":{"a":7,"b":{"type":{},"feeder":"x"}}}}',
      '{"event_type":"EVENT_LIST","api":5,"data":{"calves":[null]}}',
      '{"cmd":"GET_SETTINGS","data":"text"}',
      JSON.stringify({ cmd: 'GET_NOTE', data: 'x'.repeat(5e6) }),
    ];
    for (const say of nonsense) await disturb({ say });
    await disturb({ refuse: true, hangUp: true });
    await expect(page.locator('footer')).toContainText('Farm server does not answer');
    await expect(online(page)).toHaveCount(0);
    await disturb({ refuse: false });
    await expect(online(page).first()).toBeVisible();
  });
});

test.describe('on the page of the cloud', () => {
  test.use({ environment: 'VELMORA.NET' });

  test('the farmer logs in', async ({ page }) => {
    await page.goto('/');
    await logIn(page, 'Sonnenhof', 'farmer');
    await expect(page.getByRole('heading', { name: 'Home page' })).toBeVisible();
  });

  test('a technician turns from one farm to another', async ({ page, disturb }) => {
    await page.goto('/');
    await logIn(page, 'Sonnenhof', 'technician');
    const choose = async (farm: string) => {
      await page.getByRole('button', { name: 'Farm', exact: true }).click();
      await page.getByRole('dialog').getByText(farm).click();
    };
    for (const farm of ['Lindenhof', 'Talblick']) {
      await choose(farm);
      await expect(page.getByRole('banner').getByText(farm)).toBeVisible();
      await expect(online(page).first()).toBeVisible();
    }
    await kept(page, 'Talblick');
    await page.reload();
    await expect(page.getByRole('banner').getByText('Talblick')).toBeVisible();
    await expect(online(page).first()).toBeVisible();

    // The server turns to a farm that the user has given up, and has to come back.
    await disturb({ mishaps: [{ cmd: 'SELECT_FARM', nth: 1, delay: 14_000 }] });
    await choose('Lindenhof');
    await page.getByRole('button', { name: 'Abort' }).click();
    const choices = async () => {
      const { heard = [] } = await disturb({ heard: true });
      return heard.filter(({ cmd }) => cmd === 'SELECT_FARM').map(({ data }) => data);
    };
    await expect.poll(async () => (await choices()).slice(-3)).toEqual([3, 2, 3]);
    await expect(page.getByRole('banner').getByText('Talblick')).toBeVisible();
    await expect(online(page).first()).toBeVisible();
  });

  test.describe(() => {
    test.use({ expected: lostConnections });

    test('the demo runs without any network', async ({ page, context, disturb }) => {
      await page.clock.install();
      await page.goto('/');
      await page.getByRole('button', { name: 'Velmora Demo' }).click();
      await page.getByRole('button', { name: 'English' }).click();
      await expect(online(page).first()).toBeVisible();
      await disturb({ refuse: true, hangUp: true });
      await context.setOffline(true);
      // Longer than a real farm may be silent.
      await page.clock.runFor(17_000);
      await expect(online(page).first()).toBeVisible();
      await page.getByRole('button', { name: 'Log out' }).click();
      await expect(page.getByLabel('Password')).toBeVisible();
    });
  });
});

test.describe('in the app', () => {
  test.use({ environment: 'VELMORA.APP' });

  for (const way of ['Cloud login', 'Local login']) {
    test(`${way} leads to the farm`, async ({ page }) => {
      await page.goto('/');
      const head = page.getByRole('button', { name: way });
      await expect(head).toContainText('Connected');
      if ((await head.getAttribute('aria-expanded')) !== 'true') await head.click();
      // Until the panel is open its button moves.
      await takesTaps(page);
      await logIn(page, way === 'Cloud login' ? 'Sonnenhof' : undefined);
      await expect(page.getByRole('heading', { name: 'Home page' })).toBeVisible();
      await page.reload();
      await expect(online(page).first()).toBeVisible();
    });
  }
});
