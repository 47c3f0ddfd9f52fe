// Thermometers: those that are paired with the phone, and those around the farm.
import { devices, type Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();

test.describe('on a phone', () => {
  test.use({
    userAgent: devices['Pixel 7'].userAgent,
    viewport: { width: 360, height: 740 },
    hasTouch: true,
    isMobile: true,
  });

  const device = (page: Page, name: string) =>
    page.getByRole('listitem').filter({ hasText: name }).getByRole('button');

  /** Opens the dialog that asks what the device is, and answers it. */
  async function pair(page: Page, name: string, what: string) {
    await device(page, name).click();
    await press(page, 'Pair');
    const dialog = page.getByRole('dialog', { name: 'Pair' });
    await dialog.getByRole('button', { name: 'Machines' }).click();
    await press(page, what);
    await dialog.getByRole('button', { name: 'Hardware test' }).click();
    return dialog;
  }

  test('two thermometers are paired, survive a restart and answer the health check', async ({
    page,
  }) => {
    await page.addInitScript(() => localStorage.setItem('fakeBluetooth', 'on'));
    await page.goto('/');
    await logIn(page, undefined, 'developer');
    await page.waitForURL('**/app-home');
    await page.goto('/bluetooth-settings');
    await pair(page, 'A&D_UT201BLE_A', 'A&D UT-201BLE-A');
    await expect(page.getByText('38.6 °C').first()).toBeVisible();
    await page.goBack();

    const dialog = await pair(page, 'Thermo-Stick 3', 'Other device');
    await dialog.getByLabel('Number on its display').fill('38,6');
    await dialog.getByRole('button', { name: 'Hardware test' }).click();
    await expect(dialog).toBeHidden();

    await page.reload();
    for (const name of ['A&D_UT201BLE_A', 'Thermo-Stick 3']) {
      await expect(device(page, name).getByLabel('Connected', { exact: true })).toBeVisible();
    }

    await page.goto('/app-health-scorer-v2');
    await press(page, 'Accept');
    await press(page, 'Judge calf: DE 0121300143');
    const answers = ['Dull', 'Calm', 'Firm', /^Continue$/, 'Attentive', 'Drinks everything', 'Dry'];
    for (const answer of answers) await press(page, answer);
    await expect(page.getByRole('group', { name: 'Temperature' })).toBeVisible();
    // Until the thermometers are connected again, nobody hears them.
    const result = page.getByRole('definition').filter({ hasText: '> 39.5 °C' });
    await expect(async () => {
      await page.evaluate(() => fakeBluetooth.measure(39.7));
      await expect(result).toBeVisible({ timeout: 500 });
    }).toPass();
  });
});

test.describe('on a laptop', () => {
  test.use({ user: 'farmer' });

  test('31 days of temperatures are drawn, frost included, and a line can be hidden', async ({
    page,
  }) => {
    await page.goto('/app-sensor-data-page');
    const drawing = page.locator('app-chart svg');
    await expect(drawing.getByText('-5°C')).toBeVisible();
    // Safari would take the C to the next line.
    const unit = page.getByRole('button', { name: /Sensor1/ }).getByText('°C');
    await expect(unit).toHaveCSS('text-wrap-mode', 'nowrap');
    const ends = drawing.getByText(/^[1-5]$/);
    await expect(ends).toHaveCount(5);
    // Each line lies on its own dark edge, also while somebody points at it.
    const lines = drawing.locator('path[stroke-width="2"], path[stroke-width="4"]');
    const order = () =>
      lines.evaluateAll((paths) => paths.map((path) => path.getAttribute('stroke-width')).join(''));
    const before = await order();
    const [x, y] = await lines.nth(1).evaluate((line: SVGPathElement) => {
      const middle = line.getPointAtLength(line.getTotalLength() / 2);
      const spot = middle.matrixTransform(line.getScreenCTM() ?? undefined);
      return [spot.x, spot.y] as const;
    });
    await page.mouse.move(x, y, { steps: 2 });
    await expect(page.getByText('Sensor1: ')).toBeVisible();
    expect(await order()).toBe(before);
    await press(page, /Sensor2/);
    await expect(ends).toHaveCount(4);
  });
});
