// The farm server's own settings.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', expected: /^WebSocket connection/ });

test('an update is followed while the farm server restarts, and to its end', async ({
  page,
  disturb,
}) => {
  await page.goto('/update-page');
  // Each step takes as long as the journey needs to look at it.
  await disturb({ still: true });
  await page.getByRole('button', { name: 'Install firmware' }).click();
  const dialog = page.getByRole('dialog');
  await expect(dialog).toHaveAccessibleName('Changes');
  await expect(dialog).toContainText('Taxis tell their fill level');
  await dialog.getByRole('button', { name: 'Install firmware' }).click();
  await expect(dialog.getByText('The farm server is being updated')).toBeVisible();
  await expect(dialog.getByRole('progressbar')).toBeVisible();
  // The page below has asked for itself.
  await expect(page.locator('main progress')).toBeVisible();

  await disturb({ advance: 40 });
  await expect(page.getByText('Farm server does not answer')).toBeVisible();
  await expect(dialog.getByRole('progressbar')).toBeVisible();
  await expect(dialog.getByRole('button')).toHaveCount(0);

  // Nobody is connected when the server tells that it is done.
  await disturb({ advance: 40 });
  await expect(dialog.getByText('The farm server is up to date')).toBeVisible();
  await dialog.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('2.9.0')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Install firmware' })).toHaveCount(0);
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 } });

  test('whoever sends the farm server into another Wi-Fi sees how to follow it', async ({
    page,
    disturb,
  }) => {
    await page.goto('/wifi-settings-page');
    await page.getByLabel('SSID').fill('Farmhouse 2');
    await disturb({ drop: ['SET_NETWORK_SETTINGS'] });
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('moves to the Wi-Fi Farmhouse 2')).toBeInViewport({ ratio: 1 });
  });
});
