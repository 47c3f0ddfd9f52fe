// After a feeding somebody walks along the boxes and enters what was left in each.
import { newSettings } from '../farm/areas/settings/settings.ts';
import { expect, logIn, test, untilMorning } from './farm.ts';

test.use({ user: 'farmer' });

test('the amounts of a round are entered by keyboard alone, and a refused box stays the next one', async ({
  page,
  disturb,
}) => {
  await untilMorning(disturb);
  await page.goto('/app-remaining-amount');
  const rows = page.getByRole('listitem');
  const next = page.locator('.next');
  await expect(next).toContainText('Taxi 1');
  const first = await next.innerText();
  await next.getByRole('button').focus();

  const none = page.getByRole('dialog').getByRole('button', { name: /^0\s?l$/ });
  await page.keyboard.down('Enter');
  await expect(none).toBeFocused();
  // Held for too long, it enters nothing.
  await page.keyboard.down('Enter');
  await page.keyboard.up('Enter');
  await expect(none).toBeFocused();
  for (const key of ['ArrowDown', 'Space', 'ArrowDown', 'Enter']) await page.keyboard.press(key);
  await expect(page.getByRole('dialog').locator('output')).toHaveText(/^1\.5\s?l$/);
  await page.keyboard.press('Enter');
  await expect(rows.first()).toContainText(/1\.5\s?l/);
  await expect(next).not.toHaveText(first);
  await expect(next.getByRole('button')).toBeFocused();

  await disturb({ mishaps: [{ cmd: 'SET_pvn4_remaining_amount', refuse: true }] });
  const second = await next.innerText();
  await page.keyboard.press('Enter');
  await none.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).press('Enter');
  await expect(next).toHaveText(second, { useInnerText: true });

  // The column of the buttons is as wide as its title, in every language.
  const data = newSettings({ is_admin: true, language: 'ru' });
  await disturb({ say: JSON.stringify({ cmd: 'GET_SETTINGS', data }) });
  const title = page.getByText('Действие', { exact: true });
  await expect(title).toHaveJSProperty('offsetHeight', 24);
  const width = await title.evaluate((head: HTMLElement) => head.offsetWidth);
  await expect(next.getByRole('button')).toHaveJSProperty('offsetWidth', width);
});

test.describe('on a phone', () => {
  test.use({ user: undefined, viewport: { width: 360, height: 740 } });

  test('the number of a box stays in one line on a farm with many', async ({ page }) => {
    await page.routeWebSocket(/./, (app) => {
      const server = app.connectToServer();
      server.onMessage((text) => app.send(String(text).replace(/"box_number":/g, '$&11')));
    });
    await page.goto('/');
    await logIn(page);
    await page.waitForURL('**/app-home');
    await page.goto('/app-remaining-amount');
    const number = page.getByRole('listitem').getByText('111', { exact: true }).first();
    await expect(number).toHaveJSProperty('offsetHeight', 24);
  });
});

test.describe('in the cloud', () => {
  test.use({ environment: 'VELMORA.NET', user: 'technician' });

  test('a technician who turns to another farm finds nothing of the last one', async ({ page }) => {
    const choose = async (farm: string) => {
      await page.getByRole('button', { name: 'Farm', exact: true }).click();
      await page.getByRole('dialog').getByText(farm).click();
      await expect(page.getByRole('banner').getByText(farm)).toBeVisible();
    };
    await choose('Sonnenhof');
    await page.goto('/app-remaining-amount');
    await page.locator('.next').getByRole('button').click();
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^0\s?l$/ })
      .click();
    const rows = page.getByRole('listitem').filter({ hasText: /Taxi|0\s?l/ });
    await expect(rows.first()).toContainText(/0\s?l$/);
    await choose('Lindenhof');
    await expect(rows.first()).toHaveClass(/next/);
  });
});
