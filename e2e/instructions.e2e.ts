// Work instructions: found in their list, opened by a code on the wall, followed in the barn.
import type { Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

const cards = (page: Page) => page.locator('app-sop-card');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

test.describe('a farmer', () => {
  test.use({ user: 'farmer' });

  test('finds a manual by machine and by words, and comes back to where he was', async ({
    page,
  }) => {
    await page.goto('sop');
    await expect(page.getByText(/1 - \d of 7/)).toBeVisible();
    await page.getByRole('button', { name: /^Products/ }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByText('Pelvano', { exact: true }).click();
    await button(page, 'OK').click();
    await expect(cards(page)).toHaveCount(2);
    await page.getByPlaceholder('Search').fill('hutches');
    await expect(cards(page)).toHaveCount(1);
    await expect(page.getByText('1 - 1 of 1')).toBeVisible();

    await button(page, 'Open: Mix the milk').click();
    await expect(page.getByRole('heading', { name: 'Wash your hands' })).toBeAttached();
    await page.goBack();
    await expect(page.getByText('1 - 1 of 1')).toBeVisible();
    // What was read is on the device now.
    await expect(cards(page).getByText('Works offline')).toBeVisible();
    await expect(page.getByPlaceholder('Search')).toHaveValue('hutches');
  });

  test('hangs up a code, and whoever scans it finds the manual after his login', async ({
    browser,
    page,
  }) => {
    await page.goto('sop');
    await button(page, 'QR code: Clean the feeder').click();
    const frame = page.getByTitle('QR code', { exact: true });
    // The service has drawn it.
    await expect(frame.contentFrame().locator('svg')).toBeVisible();
    const drawn = new URL((await frame.getAttribute('src')) ?? '');

    const phone = await browser.newPage({ viewport: { width: 360, height: 740 } });
    await phone.goto(drawn.searchParams.get('url') ?? '');
    await logIn(phone, undefined, 'helper');
    await expect(phone.getByText('Milk that dries in the mixer')).toBeVisible();
    await phone.goBack();
    await expect(cards(phone)).toHaveCount(7);
    await phone.close();
  });
});
