// The frame around every page: whoever logs in finds his way by touch, mouse and keyboard, and back.
import type { Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

const phone = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

const title = (page: Page) => page.getByRole('heading', { level: 1 });
const rows = (page: Page) => page.locator('app-side-menu').getByRole('button');
const row = (page: Page, name: string) =>
  page.locator('app-side-menu').getByRole('button', { name, exact: true });

test.describe('a technician in the cloud', () => {
  test.use({ environment: 'VELMORA.NET', user: 'technician' });

  test('finds every page by mouse', async ({ page }) => {
    await expect(rows(page)).toHaveText([
      'Farm',
      'Home page',
      'Calendar',
      'Work instructions',
      'Health check',
      'Ear tags',
      'Drovik',
      'Pelvano',
      'Scalora',
      'Settings',
      'Sensors',
    ]);
    // Until he has chosen a farm, there are no calves to list.
    await row(page, 'Drovik').click();
    await expect(row(page, 'Calf list Select a farm first')).toBeDisabled();
    await row(page, 'Farm').click();
    await page.getByRole('dialog').getByText('Lindenhof').click();
    await expect(page.getByRole('banner')).toContainText('Lindenhof');

    // This one has feeders of two makes.
    await row(page, 'Calf feeders').click();
    await row(page, 'Calf list').click();
    await expect(title(page)).toHaveText('Calf list');
    // The group stays open on its own pages, and closes when another opens.
    await expect(row(page, 'Calf list')).toHaveAttribute('aria-current', 'page');
    await row(page, 'Settings').click();
    await expect(row(page, 'Calf list')).toHaveCount(0);
    await row(page, 'Users').click();
    await expect(title(page)).toHaveText('Users');
  });

  test('is asked for a farm where a page tells of one, and stays there', async ({ page }) => {
    await page.goto('/app-boxes-list');
    const main = page.getByRole('main');
    await expect(main).toContainText('Select a farm first');
    await main.getByRole('button', { name: 'Select farm' }).click();
    await page.getByRole('dialog').getByText('Sonnenhof').click();
    await expect(main).toContainText('Taxi 1');
  });
});

test.describe('a farmer with few rights', () => {
  test.use({ user: 'apprentice' });

  test('finds his pages by keyboard, and no others by their address', async ({ page }) => {
    await expect(rows(page)).toHaveText(['Startseite', 'Tränkeautomaten', 'Sensoren']);
    await rows(page).nth(1).focus();
    await page.keyboard.press('Enter');
    await expect(rows(page).getByText('Kälberliste')).toBeVisible();
    await expect(rows(page).getByText('Automateneinstellungen')).toHaveCount(0);
    await page.keyboard.press('Tab');
    await page.keyboard.press('Tab');
    await page.keyboard.press('Enter');
    await expect(title(page)).toHaveText('Kälberliste');

    await page.goto('/app-calf-management');
    await expect(title(page)).toHaveText('Startseite');
    await page.goto('/app-feeder-overview');
    await expect(title(page)).toHaveText('Automatenübersicht');
  });
});

test.describe('a farmer who opens a page by its address', () => {
  test.use({ user: 'farmer' });

  test('comes from its title to its row in the menu, and past the header', async ({ page }) => {
    await page.goto('/scalora-analysis');
    await expect(title(page)).toBeFocused();
    await page.keyboard.press('Tab');
    await expect(page.getByRole('button', { name: 'Skip to the navigation' })).toBeInViewport();
    await page.keyboard.press('Enter');
    await expect(row(page, 'Analysis')).toBeFocused();
    await expect(row(page, 'Analysis')).toHaveAttribute('aria-current', 'page');

    await page.getByRole('button', { name: 'Skip to the content' }).press('Enter');
    await page.keyboard.press('Tab');
    await expect(page.getByRole('main').locator(':focus')).toBeVisible();
  });

  test('sees its row in the menu, and the head of its group', async ({ page }) => {
    await page.setViewportSize({ width: 1366, height: 768 });
    for (const [address, name] of [
      ['/general-settings-page', 'General settings'],
      ['/info-settings-page', 'Information'],
    ] as const) {
      await page.goto(address);
      await expect(row(page, name)).toHaveAttribute('aria-current', 'page');
      await expect(row(page, name)).toBeInViewport({ ratio: 0.9 });
      await expect(row(page, 'Settings')).toBeInViewport({ ratio: 0.9 });
    }
  });

  test('sees what the page is about first on a phone on its side', async ({ page }) => {
    await page.setViewportSize({ width: 740, height: 360 });
    for (const address of ['/scalora-analysis', '/app-calf-feedingcurves']) {
      await page.goto(address);
      await expect(page.getByRole('main').getByRole('img').first()).toBeInViewport({ ratio: 0.5 });
      await expect(
        page.getByRole('banner').getByRole('button', { name: /4711|Barn/ }),
      ).toBeVisible();
    }
  });
});

test.describe('a farmer whose rights change', () => {
  test.use({ user: 'farmer' });

  test('leaves the view, and then the page, that he may not see any more', async ({
    page,
    disturb,
  }) => {
    const allow = (feeder_calf_list: object) => {
      const feeder = { access: 'granted', feeder_calf_list };
      const data = { start_page: { access: 'granted' }, feeder };
      return disturb({ say: JSON.stringify({ cmd: 'GET_USER_ACCESS', data }) });
    };
    await page.goto('/app-calf-list');
    await page.getByRole('button', { name: 'Action' }).click();
    await page.getByRole('button', { name: 'Edit several' }).click();
    await expect(page.locator('app-calf-multi-edit-table')).toBeVisible();
    const toldWhy = page.getByRole('dialog').getByRole('button', { name: 'OK' });
    await allow({ access: 'granted' });
    await toldWhy.click();
    await expect(page.locator('app-calf-list-table')).toBeVisible();
    await allow({ access: 'none' });
    await toldWhy.click();
    await expect(title(page)).toHaveText('Home page');
    await page.goBack();
    await expect(title(page)).toHaveText('Home page');
  });
});

test.describe('on a phone', () => {
  test.use(phone);

  test("the phone's back button leads back the way one came", async ({ page }) => {
    await page.goto('/');
    await logIn(page);
    const menu = page.getByRole('button', { name: 'Menu' });
    await expect(rows(page)).toHaveCount(0);
    await menu.tap();
    await expect(rows(page).first()).toBeVisible();
    await page.goBack();
    await expect(rows(page)).toHaveCount(0);
    for (const [group, name] of [
      ['Calf feeders', 'Calf list'],
      ['Settings', 'Users'],
    ] as const) {
      await menu.tap();
      await row(page, group).tap();
      await row(page, name).tap();
      await expect(title(page)).toHaveText(name);
      await expect(rows(page)).toHaveCount(0);
    }
    await page.goBack();
    await expect(title(page)).toHaveText('Calf list');

    // What the page has opened is closed first.
    const subtab = page.getByRole('button', { name: 'Pages of the archive' });
    await page.setViewportSize({ width: 740, height: 360 });
    await page.getByRole('button', { name: 'Configuration' }).tap();
    await expect(subtab).toBeVisible();
    // It comes along with its tab when the phone is turned.
    await page.setViewportSize(phone.viewport);
    await expect(subtab).toBeInViewport({ ratio: 1 });
    await page.goBack();
    await expect(subtab).toBeHidden();
    const eartag = page.getByText('DE 0121300026', { exact: true });
    await eartag.tap();
    await expect(page.locator('app-calf-details')).toBeVisible();
    await expect(eartag).toBeHidden();
    await page.goBack();
    await expect(page.locator('app-calf-details')).toHaveCount(0);
    await expect(eartag).toBeVisible();

    const back = page.getByRole('banner').getByRole('button', { name: 'Back' });
    await back.tap();
    await expect(title(page)).toHaveText('Home page');
    await expect(back).toHaveCount(0);
  });

  test('the open menu lies over whatever stays in view on the page', async ({ page }) => {
    await page.goto('/');
    await logIn(page);
    await expect(title(page)).toHaveText('Home page');
    await page.goto('/general-settings-page');
    await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeInViewport();
    await page.getByRole('button', { name: 'Menu' }).tap();
    await expect(rows(page).first()).toBeVisible();
    const coveredAt = () =>
      page.getByRole('navigation').evaluate((menu) => {
        // Touches pass through the page below, eyes do not.
        document.querySelector('main')?.removeAttribute('inert');
        const { top, height } = menu.getBoundingClientRect();
        const heights = Array.from({ length: 30 }, (_, at) => top + (height * at) / 30 + 1);
        return heights.filter((y) => !menu.contains(document.elementFromPoint(180, y)));
      });
    await expect.poll(coveredAt).toEqual([]);
  });

  test('back ends what lies over the page first, also on a page opened by its address', async ({
    page,
  }) => {
    await page.goto('/');
    await logIn(page);
    await expect(title(page)).toHaveText('Home page');
    await page.goto('/app-calf-list');
    const calf = page.getByRole('row', { name: '1', exact: true });
    await calf.tap();
    await page.locator('summary').filter({ hasText: 'Edit' }).tap();
    const number = page.getByRole('textbox', { name: 'Calf number' });
    await number.fill('9001');
    await page.getByRole('button', { name: 'Log out' }).tap();

    // The question, then the calf with what was entered, which asks; then the list.
    await expect(page.getByRole('dialog')).toBeVisible();
    await page.goBack();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(number).toHaveValue('9001');
    await page.goBack();
    await page.getByRole('button', { name: 'Discard changes' }).tap();
    await expect(calf).toBeVisible();
    await expect(page.locator('app-calf-details')).toHaveCount(0);

    // After a logout nothing is left to go back to.
    await page.getByRole('button', { name: 'Menu' }).tap();
    await row(page, 'Settings').tap();
    await row(page, 'Users').tap();
    await expect(title(page)).toHaveText('Users');
    await page.getByRole('button', { name: /^Connections/ }).tap();
    await expect(page.getByRole('dialog')).toBeVisible();
    await page.goBack();
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(title(page)).toHaveText('Users');
    await page.getByRole('button', { name: 'Log out' }).tap();
    await expect(page.getByLabel('Password')).toBeVisible();
    await page.goBack();
    await expect(page.getByLabel('Password')).toBeVisible();
    await page.goBack();
    await expect(page).toHaveURL('about:blank');
  });

  test.describe(() => {
    test.use({ environment: 'VELMORA.NET' });

    test('the longest names widen nothing, and the footer leads to the end and back', async ({
      page,
    }) => {
      const name = 'Hinterobertupfingermooskälberaufzuchtgemeinschafts';
      await page.routeWebSocket(/./, (app) => {
        app.connectToServer().onMessage((text) => {
          app.send(String(text).replace(/"(farm|device)_name":"[^"]+"/g, `"$1_name":"${name}"`));
        });
      });
      await page.goto('/');
      await logIn(page, 'Sonnenhof', 'technician');
      await page.getByRole('button', { name: 'Select farm' }).tap();
      await page.getByRole('dialog').getByText(name).first().tap();
      const messages = page.locator('app-notifications-template').getByText(name);
      await expect(messages.first()).toBeVisible();
      const widest = () =>
        page.locator('main *, footer *').evaluateAll((all) => {
          return Math.max(...all.map((one) => one.getBoundingClientRect().right));
        });
      expect(await widest()).toBeLessThanOrEqual(phone.viewport.width);

      const end = page.getByRole('button', { name: 'Scroll to the end' });
      await end.tap();
      await expect(
        page.getByRole('button', { name: 'Show further entries' }).last(),
      ).toBeInViewport();
      await page.getByRole('button', { name: 'Back to the top' }).tap();
      await expect(title(page)).toBeInViewport();
      // What belongs to the page goes with it.
      await page.getByRole('button', { name: 'Menu' }).tap();
      await expect(end).toHaveCount(0);
    });

    test('a demo user sees the menu of the demo farm', async ({ page }) => {
      await page.goto('/');
      await page.getByRole('button', { name: 'Velmora Demo' }).click();
      await page.getByRole('button', { name: 'English' }).click();
      await page.getByRole('button', { name: 'Menu' }).tap();
      await expect(rows(page)).toHaveText([
        'Home page',
        'Calendar',
        'Work instructions',
        'Health check',
        'Ear tags',
        'Calf feeders',
        'Pelvano',
        'Scalora',
        'Settings',
        'Sensors',
      ]);
    });
  });
});

test.describe('on a phone on its side', () => {
  test.use({ ...phone, viewport: { width: 740, height: 360 }, user: 'farmer' });

  test('who types in a dialog beside the keyboard sees his field', async ({ page }) => {
    await page.goto('/app-pvn-settings-dosings');
    await page.getByRole('button', { name: 'Add dose' }).tap();
    const amount = page.getByRole('dialog').getByRole('textbox');
    await expect(amount).toBeFocused();
    await page.setViewportSize({ width: 740, height: 180 });
    await page.keyboard.type('7');
    await expect(amount).toBeInViewport({ ratio: 1 });
  });
});

test.describe('without a connection', () => {
  test.use({
    user: 'farmer',
    fetchesAhead: true,
    expected: /WebSocket connection|ERR_INTERNET_DISCONNECTED/,
  });

  test('pages open that nobody has looked at before', async ({ page, context, disturb }) => {
    // Fetched last of all.
    await page.evaluate(
      (last) =>
        new Promise<void>((resolve) => {
          new PerformanceObserver((files) => {
            if (files.getEntries().some(({ name }) => name.includes(last))) resolve();
          }).observe({ type: 'resource', buffered: true });
        }),
      'aspect-ratio',
    );
    await disturb({ refuse: true, hangUp: true });
    await context.setOffline(true);
    await expect(page.getByRole('contentinfo')).toContainText('No network');

    await row(page, 'Calf feeders').click();
    await row(page, 'Calf list').click();
    await page.getByText('DE 0121300026', { exact: true }).click();
    await expect(page.locator('app-calf-details')).toBeVisible();
    await row(page, 'Pelvano').click();
    await row(page, 'Box list').click();
    await page.getByRole('button', { name: 'Action', exact: true }).click();
    await page.getByRole('button', { name: 'Merge boxes', exact: true }).click();
    await expect(page.locator('app-box-select-table')).toBeVisible();
    await row(page, 'Settings').click();
    await row(page, 'Users').click();
    await expect(title(page)).toHaveText('Users');
  });
});
