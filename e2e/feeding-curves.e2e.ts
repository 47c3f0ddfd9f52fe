// What calves are fed is changed on screen, and the feeder has exactly that, or the page says what it lacks.
import type { Page } from '@playwright/test';
import { dragWithThumb, findSpots } from './curve.ts';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', hasTouch: true });

/** The same names also stand in the list of curves to compare. */
const choose = (page: Page, name: string) =>
  page.locator('.edit').getByRole('button', { name, exact: true }).click();

async function save(page: Page) {
  await page.getByRole('button', { name: 'Saving feeding curve' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Saving feeding curve' }).click();
}

test('what a feeder refuses stays unsaved, and the next save brings it there', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-calf-feedingcurves');
  const amount = page.getByLabel('1, Quantity');
  const drawing = page.locator('app-curve-drawing');
  await expect(drawing.locator('svg text').first()).toBeVisible();
  const spots = await findSpots(drawing);
  await dragWithThumb(page, spots(42, 8), spots(30, 7));
  await expect(page.getByLabel('3, Age (Days)')).toHaveValue('30');
  await amount.fill('6.2');
  await choose(page, 'Quantity per visit');
  await amount.fill('1.5');
  await expect(page.getByText('2 not saved')).toBeVisible();

  await disturb({ mishaps: [{ cmd: 'SET_GROUP_graph', nth: 2, refuse: true }] });
  await save(page);
  await expect(page.getByRole('dialog')).toContainText('Only a part was saved');
  await page.getByRole('dialog').getByRole('button').last().click();
  await expect(page.getByText('1 not saved')).toBeVisible();

  await disturb({ calm: true });
  await save(page);
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await page.reload();
  await expect(amount).toHaveValue('6.2');
  await expect(page.getByLabel('3, Age (Days)')).toHaveValue('30');
  await choose(page, 'Quantity per visit');
  await expect(amount).toHaveValue('1.5');
});

test('a free group gets the curves of another one, whatever their numbers', async ({ page }) => {
  await page.goto('/app-calf-feedingcurves');
  await page.getByRole('button', { name: /2 - Barn$/ }).click();
  await page.getByRole('button', { name: 'Group 6' }).click();
  await page.getByText('Copy', { exact: true }).click();
  await page.getByText('Feeding group 2', { exact: true }).click();
  await expect(page.getByLabel('1, Quantity')).toBeVisible();
});

test('a mix of which the feeder has only one part is named, whoever opens the group, until it is whole', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-calf-feedingcurves');
  await page.getByRole('button', { name: /2 - Barn$/ }).click();
  await choose(page, 'CMR 2');
  await page
    .locator('.edit')
    .getByRole('switch', { name: /^CMR 2:/ })
    .click();
  await page.getByLabel('1, Quantity').fill('40');
  await disturb({
    mishaps: [
      { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 5 }, refuse: true },
      // It does not take the old mix back either.
      { cmd: 'SET_GROUP_graph', only: { GROUP_graph: 3 }, nth: 2, refuse: true },
    ],
  });
  await save(page);
  await expect(page.getByRole('dialog')).toContainText('Only a part was saved');
  await page.getByRole('dialog').getByRole('button').last().click();
  await disturb({ mishaps: [{ cmd: 'SET_GROUP_graph', refuse: true }] });
  await page.getByRole('button', { name: 'Group 2' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Rejecting changes' }).click();
  await expect(page.getByRole('dialog')).toContainText('has not taken its old mix back');
  await page.getByRole('dialog').getByRole('button').click();
  await expect(page.getByText('No changes')).toBeVisible();

  await page.getByRole('button', { name: 'Group 1' }).click();
  const fault = page.getByText('The mix on the feeder does not make 100 %');
  await expect(fault).toContainText('“CMR concentration” has 40 % and “CMR 2” 0 %');
  await disturb({ calm: true });
  await save(page);
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect(fault).toBeHidden();
  await page.reload();
  await expect(page.getByText('No changes')).toBeVisible();
  await expect(fault).toBeHidden();
});
