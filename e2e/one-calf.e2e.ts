// One calf in full: its life as a curve, and what a farmer corrects in it.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', viewport: { width: 360, height: 740 } });

test('a calf is opened and gets another number, which its feeder takes only at the second attempt', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-calf-list');
  await page.getByRole('row', { name: '2', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Calf 2' })).toBeVisible();
  await expect(page.locator('app-chart canvas').first()).toBeInViewport();

  await page.locator('summary').filter({ hasText: 'Edit' }).click();
  const number = page.getByRole('textbox', { name: 'Calf number' });
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await number.fill('1');
  await expect(page.getByText('Another calf has this number.')).toBeVisible();
  await expect(save).toBeDisabled();

  await number.fill('9002');
  await disturb({ mishaps: [{ cmd: 'SET_CALF_values', nth: 1, refuse: true }] });
  await save.click();
  await expect(page.getByRole('alert')).toContainText('The change was not saved.');
  await expect(number).toHaveValue('9002');
  await save.click();
  await expect(page.getByRole('heading', { name: 'Calf 9002' })).toBeVisible();
});
