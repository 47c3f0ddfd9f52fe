// A farmer takes his data elsewhere: the server makes a file while he does other things.
import { readFileSync } from 'node:fs';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

test('an export goes on through a reload, can be stopped, and ends as a file', async ({
  page,
  disturb,
}) => {
  await page.goto('/export');
  const days = page.locator('app-export-run').filter({ hasText: 'Export the days' });
  await page.locator('summary').filter({ hasText: 'Settings' }).click();
  await page.getByRole('button', { name: 'File format' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'CSV' }).click();
  await expect(page.getByRole('button', { name: 'Decimal separator' })).toContainText(',');
  await page.getByLabel('Separator', { exact: true }).fill(',');
  await expect(days.getByRole('button', { name: 'Export' })).toBeDisabled();
  await page.getByLabel('Separator', { exact: true }).fill('|');

  // As it is written now, whether that is saved or not.
  await days.getByRole('button', { name: 'Export' }).click();
  await expect(days).toContainText('Export under way');
  await days.getByRole('button', { name: 'Abort' }).click();
  await expect(days).toContainText('The export was stopped.');
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  await expect(page.getByText('Saved')).toBeVisible();

  await days.getByRole('button', { name: 'Export' }).click();
  await expect(days).toContainText('Export under way');
  await page.reload();
  await disturb({ advance: 10 });
  await expect(days).toContainText('The export is finished.');
  const download = page.waitForEvent('download');
  await days.getByRole('button', { name: /^feeder1_.*day_summaries_.*\.csv$/ }).click();
  const file = await download;
  expect(file.suggestedFilename()).toMatch(
    /^feeder1_\d{4}-\d\d-\d\dT\d{4}_day_summaries(_\d{4}-\d\d-\d\d){2}\.csv$/,
  );
  expect(readFileSync(await file.path(), 'utf8')).toMatch(/\n\d\d\.\d\d\.\d{4}\|\d+\|/);
});
