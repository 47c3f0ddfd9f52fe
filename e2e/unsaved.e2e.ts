// What somebody types stays: on a farm that never rests, before a reload, and beside a second window.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

const openCalves = async (page: Page, ...tabs: string[]) => {
  await page.getByRole('button', { name: 'Calf feeders' }).click();
  await page.getByRole('button', { name: 'Calf list' }).click();
  for (const name of tabs) await page.getByRole('button', { name, exact: true }).click();
};

test('an unsaved row stays as it is, and whatever would lose it asks first', async ({
  page,
  disturb,
}) => {
  await openCalves(page, 'Action', 'Edit');
  const row = page.getByRole('row', { name: '5', exact: true });
  await row.getByRole('button', { name: 'Edit' }).click();
  await page.getByPlaceholder('Calf number').fill('5005');
  const fields = () =>
    page.locator('app-calf-field').evaluateAll((fields) =>
      fields.map((field) => {
        const { x, y } = field.getBoundingClientRect();
        return [x, y, field.querySelector('input')?.value ?? field.textContent.trim()];
      }),
    );
  const before = await fields();
  await disturb({ restless: true });
  await page.waitForTimeout(1500);
  expect(await fields()).toEqual(before);

  // The calf's own form lies over the list. What is saved there is another matter.
  await row.getByRole('button', { name: 'Show details' }).click();
  await page.locator('summary').filter({ hasText: 'Edit' }).click();
  await page.getByRole('textbox', { name: 'Age' }).fill('50');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await page.getByRole('main').getByRole('button', { name: 'Back' }).click();
  await expect(page.getByPlaceholder('Calf number')).toHaveValue('5005');
  await expect(page.getByPlaceholder('Age in days')).toHaveValue('50');

  const asked = page.waitForEvent('dialog');
  await page.evaluate(() => setTimeout(() => location.reload()));
  const question = await asked;
  expect(question.type()).toBe('beforeunload');
  await question.dismiss();

  const other = await page.context().newPage();
  await other.goto('/app-home');
  await other.getByRole('button', { name: 'Log out' }).click();
  const dialog = other.getByRole('dialog');
  await expect(dialog).toContainText('in another window');
  await dialog.getByRole('button', { name: 'Abort' }).click();

  await page.getByRole('button', { name: 'Archive' }).click();
  await expect(page.getByRole('dialog')).toContainText('not saved yet');
  await page.getByRole('button', { name: 'Discard changes' }).click();
  await expect(page.getByPlaceholder('Calf number')).toHaveCount(0);
  await other.getByRole('button', { name: 'Log out' }).click();
  await page.waitForURL('**/app-login-dialog');
});

test('a second step back ends the question about entries, and neither them nor the app', async ({
  page,
}) => {
  await openCalves(page, 'Action', 'Edit');
  await page
    .getByRole('row', { name: '5', exact: true })
    .getByRole('button', { name: 'Edit' })
    .click();
  const number = page.getByPlaceholder('Calf number');
  await number.fill('5005');
  const question = page.getByRole('dialog');
  await page.goBack();
  await expect(question).toContainText('not saved yet');
  await expect(page).toHaveURL(/app-calf-list/);
  await page.goBack();
  await expect(question).toHaveCount(0);
  await expect(number).toHaveValue('5005');
  await page.goBack();
  await question.getByRole('button', { name: 'Discard changes' }).click();
  await expect(page).toHaveURL(/app-home/);
  await expect(number).toHaveCount(0);
});

test('a step back right after a dialog asks about entries, and leads to the page before', async ({
  page,
}) => {
  await page.getByRole('button', { name: 'Settings', exact: true }).click();
  await page.getByText('General settings', { exact: true }).click();
  await page.getByRole('button', { name: 'English' }).click();
  await page.getByText('Français').click();
  await page.evaluate(() => history.back());
  await page.getByRole('button', { name: 'Discard changes' }).click();
  await expect(page).toHaveURL(/app-home/);
});

test('the group chosen for several calves stays while others drink', async ({ page, disturb }) => {
  await openCalves(page, 'Action', 'Edit several');
  for (const number of [1, 2, 3]) {
    await page.getByRole('checkbox', { name: `Calf number ${number}`, exact: true }).press('Space');
  }
  await page.getByRole('button', { name: 'Change group' }).click();
  const dialog = page.getByRole('dialog', { name: 'Change group' });
  await dialog.getByRole('button', { name: 'Feeding group' }).click();
  const groups = page.getByRole('dialog', { name: 'Feeding group' });
  await groups.getByText('3', { exact: true }).click();
  await disturb({ restless: true });
  await page.waitForTimeout(1500);
  await dialog.getByRole('button', { name: 'Save' }).click();
  await expect(dialog).toContainText('Done for 3 of 3 calves.');
  await dialog.getByRole('button', { name: 'OK' }).click();
  for (const number of [1, 2, 3]) {
    const row = page.getByRole('row', { name: String(number), exact: true });
    await expect(row.locator('.td-CALF_grp')).toHaveText('3');
  }
});

test('two windows change the saved filters and the column pages, and neither undoes the other', async ({
  page,
  disturb,
}) => {
  await openCalves(page);
  const other = await page.context().newPage();
  await other.goto('/app-calf-list');
  await disturb({ restless: true });

  const filters = page.getByRole('dialog', { name: 'Manage filters' });
  await page.getByRole('button', { name: 'Save the filter' }).click();
  await filters
    .getByRole('listitem')
    .filter({ hasText: 'First weeks' })
    .getByRole('button')
    .click();
  await other.getByRole('textbox', { name: 'Search for a calf' }).fill('5');
  await other.getByRole('button', { name: 'Save the filter' }).click();
  await other.getByRole('textbox', { name: 'Name' }).fill('Theirs');
  await other.getByRole('dialog').getByRole('button', { name: 'Save' }).last().click();
  await expect(filters.getByRole('listitem')).toHaveText(['Theirs']);
  await filters.getByRole('button', { name: 'Save' }).last().click();
  await expect(filters).toHaveCount(0);

  for (const window of [page, other]) {
    await window.getByRole('button', { name: 'Configuration' }).click();
    await window.getByRole('button', { name: 'Pages of the calf list' }).click();
  }
  await page.getByRole('button', { name: 'Add page' }).click();
  await other.getByRole('button', { name: 'Delete page 1' }).click();
  await other.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  for (const window of [other, page]) {
    await window.getByRole('button', { name: 'Save the pages' }).click();
    if (window === other) await expect(other.getByText('Saved', { exact: true })).toBeVisible();
  }
  await expect(page.getByRole('dialog')).toContainText('Changed by somebody else');
  await page.getByRole('button', { name: 'Replace it with mine' }).click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect(other.getByRole('heading', { name: 'Page 3' })).toBeVisible();
});
