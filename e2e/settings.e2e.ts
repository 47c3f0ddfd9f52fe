// Settings change what all open screens show, and what the machines do.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

test('a saved unit is there in every open window at once', async ({ page }) => {
  const other = await page.context().newPage();
  await other.goto('/app-feeder-overview');
  const milk = other
    .locator('app-page')
    .getByText(/\d gal$/)
    .first();
  await expect(other.locator('app-page').getByText(/\d l$/).first()).toBeVisible();
  await expect(milk).toHaveCount(0);

  await page.goto('/general-settings-page');
  await page.getByText('gal', { exact: true }).click();
  await expect(page.getByText('Not saved yet')).toBeVisible();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect(milk).toBeVisible();
});
