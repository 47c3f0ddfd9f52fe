// Settings change what all open screens show, and what the machines do.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

test('a saved unit is there in every open window at once', async ({ page }) => {
  const other = await page.context().newPage();
  await other.goto('/app-feeder-overview');
  await other.getByRole('button', { name: 'Online 1 - Barn' }).click();
  const milk = other
    .locator('app-page')
    .getByText(/\d gal$/)
    .first();
  await expect(other.locator('app-page').getByText(/\d l$/).first()).toBeVisible();
  await expect(milk).toHaveCount(0);

  await page.goto('/general-settings-page');
  // What is chosen moves nothing.
  const example = page.getByText(/^\s*12\/31\/\d{4}\s*$/);
  const format = page.getByText('Month/Day/Year');
  // Brings it into view, once the page has settled.
  await format.click({ trial: true });
  const place = await example.boundingBox();
  await format.click();
  await expect(page.getByRole('radio', { name: 'Month/Day/Year' })).toBeChecked();
  expect(await example.boundingBox()).toEqual(place);

  await page.getByText('gal', { exact: true }).click();
  await expect(page.getByText('Not saved yet')).toBeVisible();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect(milk).toBeVisible();
});

test('a limit is written to the feeder, and read back from it', async ({ page, disturb }) => {
  await page.goto('/app-calf-management');
  const open = () => page.locator('summary').filter({ hasText: 'Quantity alarm' }).click();
  const field = page.getByRole('textbox', { name: 'Threshold ad libitum' });
  await open();
  await field.fill('3');
  await field.blur();
  await expect(page.getByRole('button', { name: 'Save', exact: true })).toBeDisabled();
  await field.fill('7.5');
  // The feeder refuses the first of three values, and this one is the second.
  await disturb({ mishaps: [{ cmd: 'SET_API_config', nth: 1, refuse: true }] });
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Only a part was saved')).toBeVisible();
  await page.reload();
  await open();
  await expect(field).toHaveValue('7.5');
});
