// What a farmer arranges for himself: the columns of his tables, here for the calves that have left.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', viewport: { width: 360, height: 740 } });

test('a page of own columns is refused, then saved, and serves in the archive', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-calf-list');
  await page.getByRole('button', { name: 'Configuration' }).click();
  await page.getByRole('button', { name: 'Pages of the archive' }).click();

  await page.getByRole('button', { name: 'Add page' }).click();
  await page.getByRole('button', { name: 'Add columns' }).click();
  await page.getByRole('button', { name: 'Ear tags: Add column to page' }).click();
  for (const name of ['Feeder number', 'Added on', 'Percent consumption'])
    await page.getByRole('button', { name: `${name}: Take off the page` }).click();
  await page.getByRole('button', { name: 'Ear tags: Move up' }).click();
  await expect(page.getByRole('button', { name: 'Ear tags: Move down' })).toBeFocused();

  const save = page.getByRole('button', { name: 'Save the pages of the archive' });
  await disturb({ mishaps: [{ cmd: 'SET_SETTINGS', refuse: { message: 'ERROR' } }] });
  await save.click();
  await expect(page.getByText('What you entered is still here.')).toBeVisible();
  await disturb({ calm: true });
  await save.click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();

  await page.getByRole('button', { name: 'Archive', exact: true }).click();
  const next = page.getByRole('button', { name: 'Next page of columns' });
  await next.click();
  await next.click();
  const calf = page.getByRole('row', { name: '5011' });
  await expect(calf).toHaveText(/^\s*5011\s*DE \d{10}\s*[\d.]{8}\s*$/);

  // Whoever waits in vain for a calf goes back to the archive.
  await disturb({ silent: true });
  await calf.click();
  await expect(page.getByRole('button', { name: 'Back', exact: true })).toBeVisible();
  await page.goBack();
  await disturb({ calm: true });
  await calf.click();
  await expect(page.getByRole('heading', { name: /^Calf \d+/ })).toBeVisible();
  await page.getByText('The same as a table').click();
  await expect(page.getByRole('cell', { name: '7.2 l' }).first()).toBeVisible();
  const curve = page.locator('app-chart svg');
  await curve.scrollIntoViewIfNeeded();
  await expect(curve).toBeInViewport({ ratio: 0.99 });
});
