// What is known of one box, in use or not, and how boxes come into use and out of it.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', viewport: { width: 360, height: 740 } });

const boxOf = (page: Page, name: string) => page.getByRole('row', { name, exact: true });

async function choose(page: Page, action: string) {
  await page.getByRole('button', { name: 'Action', exact: true }).click();
  await page.getByRole('button', { name: action, exact: true }).click();
}

test('a box opens at the second attempt, with its days, each dosing and its ear tags', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-boxes-list');
  const box = boxOf(page, '4, Taxi 1');
  await disturb({ mishaps: [{ cmd: 'GET_pvn4_box', nth: 1, refuse: { answer: 'ERROR' } }] });
  await box.click();
  await page.getByRole('button', { name: 'OK' }).click();
  await box.click();
  await expect(
    page.getByRole('heading', { name: /^Statistics box 4 \(Taxi 1\) \[[\d.]+\]$/ }),
  ).toBeFocused();
  const chart = page.locator('app-chart');
  await expect(chart.locator('svg').first()).toBeVisible();

  await page.getByText('The same as a table').click();
  const rows = chart.locator('tbody tr');
  await expect(rows.first()).toHaveText(/^\d\d\.\d\d\.\d{4}4\d+\.\d\sl/);
  const days = await rows.count();
  await page.getByRole('button', { name: 'All dosing processes' }).click();
  await expect(rows.first()).toHaveText(/^\d\d\.\d\d\.\d{4} \d\d:\d\d:\d\d4\d+\.\d\sl/);
  expect(await rows.count()).toBeGreaterThan(days);

  await page.locator('summary').filter({ hasText: 'Statistics' }).click();
  await expect(page.getByRole('term').filter({ hasText: 'DE 0140000030' })).toBeVisible();
  await page.goBack();
  await expect(box).toBeVisible();
});

test('boxes are taken out of use, and back into it once their server agrees', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-boxes-list');
  await expect(boxOf(page, '1, Taxi 1')).toBeVisible();
  await choose(page, 'Deactivate');
  for (const name of ['Box 1 (Taxi 1)', 'Box 1 (Taxi 2)', 'Box 2 (Taxi 1)'])
    await page.getByRole('checkbox', { name }).click();
  await page.getByRole('button', { name: 'Save', exact: true }).click();
  const meant = page.getByRole('dialog', { name: 'Deactivate boxes' });
  await expect(meant.getByRole('row')).toHaveText([
    /Box/,
    'Taxi 1',
    /^ ?1/,
    /^ ?2/,
    'Taxi 2',
    /^ ?1/,
  ]);
  await meant.getByRole('button', { name: 'Deactivate' }).click();
  await expect(boxOf(page, '1, Taxi 1')).toHaveCount(0);
  await expect(boxOf(page, '3, Taxi 1')).toBeVisible();

  await choose(page, 'Activate');
  const idle = page.getByRole('dialog', { name: 'Activate boxes' });
  await idle.getByRole('textbox').fill('1');
  await idle.getByRole('checkbox').click();
  await idle.getByRole('textbox').fill('2');
  await idle.getByRole('checkbox').click();
  await disturb({
    mishaps: [{ cmd: 'SET_activate_pvn4_boxes', nth: 1, refuse: { answer: 'BUSY' } }],
  });
  const activate = idle.getByRole('button', { name: 'Activate boxes' });
  await activate.click();
  const report = page.getByRole('dialog', { name: 'Nothing was saved' });
  await expect(report).toContainText('Box 1, 2 (Taxi 1)');
  await report.getByRole('button', { name: 'OK' }).click();
  await expect(idle.getByRole('checkbox')).toBeChecked();
  await activate.click();
  await expect(idle).toHaveCount(0);
  await expect(boxOf(page, '1, Taxi 1')).toBeVisible();
  await expect(boxOf(page, '1, Taxi 2')).toHaveCount(0);
});

test('an archive that is refused says so, and a box of it opens and closes again', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-boxes-list');
  await expect(boxOf(page, '1, Taxi 1')).toBeVisible();
  await disturb({ mishaps: [{ cmd: 'GET_archive_boxes', nth: 1, refuse: { answer: 'BUSY' } }] });
  await page.getByRole('button', { name: 'Archive', exact: true }).click();
  await page.getByRole('button', { name: 'Try again' }).click();
  const box = boxOf(page, '4, Taxi 2');
  await box.click();
  await expect(
    page.getByRole('heading', { name: /^Statistics box 4 \(Taxi 2\) \[[\d.]+ - [\d.]+\]$/ }),
  ).toBeFocused();
  await expect(page.locator('app-chart svg').first()).toBeVisible();
  await page.goBack();
  await expect(box.locator(':focus')).toBeVisible();
});
