// Seen from afar, a machine is worked as if one stood before it. Its lamps tell that it has heard a key.
import type { Page } from '@playwright/test';
import { dragWithThumb } from './curve.ts';
import { expect, test } from './farm.ts';

const key = (page: Page, name: string) =>
  page.locator('app-terminal').getByRole('button', { name, exact: true });

/** The feeder asks for figures, and lights their keys; otherwise those beside its lines are lit. */
async function expectsFigures(page: Page, isExpected = true) {
  await expect(key(page, '7')).toHaveClass(isExpected ? /yellow/ : /grey/);
  await expect(key(page, 'Left key 5')).toHaveClass(isExpected ? /yellow/ : /green/);
}

test.describe('a technician', () => {
  test.use({ user: 'service', viewport: { width: 1366, height: 768 }, hasTouch: true });

  test('works a feeder with mouse and thumb, and gets a lost connection back', async ({
    page,
    disturb,
  }) => {
    // The farm names its machines again and again, which is no reason for another session.
    await disturb({ restless: true });
    const menu = page.locator('app-side-menu');
    await menu.getByRole('button', { name: 'Calf feeders', exact: true }).click();
    await menu.getByRole('button', { name: 'Remote access', exact: true }).click();
    await expectsFigures(page, false);
    await key(page, 'Left key 2').click();
    await expectsFigures(page);

    const canvas = page.locator('app-terminal canvas');
    await canvas.click({ position: { x: 60, y: 230 } }); // "Back"
    await expectsFigures(page, false);
    await key(page, 'Left key 2').click();
    await expectsFigures(page);

    // The phone shows the same session upright and turned.
    const picture = await canvas.elementHandle();
    await page.setViewportSize({ width: 360, height: 740 });
    await key(page, 'Left key 5').tap();
    await expectsFigures(page, false);

    // A thumb that scrolls the page over the display presses nothing there; a tap does.
    await page.setViewportSize({ width: 360, height: 480 });
    const room = page.getByRole('main');
    await expect(async () => {
      // After the turn the browser may bring back the key that was pressed.
      await room.evaluate((room) => room.scrollTo(0, 0));
      const { x = 0, y = 0, height = 0 } = (await canvas.boundingBox()) ?? {};
      const field = { x: x + 30, y: y + 0.37 * height };
      await dragWithThumb(page, field, { ...field, y: field.y - 90 });
      expect(await room.evaluate((room) => room.scrollTop)).toBeGreaterThan(40);
    }).toPass();
    await expectsFigures(page, false);
    await canvas.tap({ position: { x: 30, y: 73 } });
    await expectsFigures(page);
    await key(page, 'Left key 5').tap();
    await expectsFigures(page, false);

    await page.setViewportSize({ width: 740, height: 360 });
    await key(page, 'Left key 2').tap();
    await expectsFigures(page);
    expect(await picture?.isVisible()).toBe(true);

    await disturb({ hangUp: 'displays' });
    await expect(page.getByText('As of')).toBeVisible();
    await expect(key(page, '7')).toBeDisabled();
    await expectsFigures(page);
    await key(page, 'Left key 5').tap();
    await expectsFigures(page, false);
    const { heard = [] } = await disturb({ heard: true });
    expect(heard.filter(({ cmd }) => cmd === 'REQUEST_VNC_TOKEN')).toHaveLength(2);
  });
});

test.describe('without a farm', () => {
  test.use({ environment: 'VELMORA.NET' });

  for (const demo of ['Drovik', 'Scalora']) {
    test(`the ${demo} can be tried until the time is over`, async ({ page }) => {
      await page.clock.install();
      await page.goto('/');
      await page.getByRole('button', { name: `${demo} Demo`, exact: true }).click();
      const dialog = page.getByRole('dialog');
      await dialog.getByLabel('Password').fill('kavu');
      await dialog.getByRole('button', { name: 'Login', exact: true }).click();
      await page.getByRole('button', { name: 'English' }).click();
      await expect(key(page, 'Left key 1')).toBeEnabled();
      await expect(page.getByText('Time left: 9:')).toBeVisible();
      await page.clock.fastForward('09:10');
      await expect(page.getByText('Time left: 0:')).toBeVisible();
      await page.clock.fastForward('01:00');
      await page.waitForURL('**/app-login-dialog');
    });
  }
});
