// A farmer looks after the boxes that his milk taxis feed.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

async function openBoxes(page: Page, tab?: string, entry?: string) {
  await page.goto('/app-boxes-list');
  await expect(boxOf(page, '1, Taxi 1')).toBeVisible();
  if (tab && entry) await choose(page, tab, entry);
}

async function choose(page: Page, tab: string, entry: string) {
  await page.getByRole('navigation').getByRole('button', { name: tab, exact: true }).click();
  await page.getByRole('button', { name: entry, exact: true }).click();
}

const boxOf = (page: Page, name: string) => page.getByRole('row', { name, exact: true });

test('a box is found by its number or its ear tag, and changed by keyboard alone', async ({
  page,
}) => {
  await openBoxes(page, 'Action', 'Edit');
  const search = page.locator('app-list-search').getByRole('textbox');
  await search.fill('de 0140001050');
  await expect(boxOf(page, '5, Taxi 2')).toHaveCount(0);
  await expect(boxOf(page, '6, Taxi 2')).toBeVisible();
  await search.fill('Box 12');
  const box = boxOf(page, '12, Taxi 1');
  await expect(box).toBeVisible();
  await expect(page.getByRole('grid').getByRole('row')).toHaveCount(3);

  await box.getByRole('button', { name: 'Edit' }).press('Enter');
  const age = box.getByPlaceholder('Age');
  await expect(age).toBeFocused();
  await page.keyboard.type('0');
  await expect(box.getByRole('button', { name: 'Save' })).toBeDisabled();
  await age.press('ControlOrMeta+A');
  await page.keyboard.type('21');
  await box.getByPlaceholder('Curve').fill('4');
  await page.keyboard.press('Enter');
  await expect(age).toHaveCount(0);
  await expect(box.getByRole('button', { name: 'Edit' })).toBeFocused();
  await expect(box).toContainText(/12\s+21\s+\d\d.\d\d.\d\d\s+\d\s+\d\s+4/);
});

test('a note for all boxes of a taxi: what one refuses is told, and sent again', async ({
  page,
  disturb,
}) => {
  await openBoxes(page, 'Event', 'New note');
  const entry = page.getByRole('dialog', { name: 'New note' });
  await entry.getByRole('textbox').fill('Electrolytes');
  await page.keyboard.press('Enter');
  await page.locator('app-list-search').getByRole('textbox').fill('Taxi 2');
  await expect(boxOf(page, '1, Taxi 1')).toHaveCount(0);
  await page.getByRole('checkbox', { name: 'Select all boxes' }).press('Space');

  await disturb({ mishaps: [{ cmd: 'SET_pvn4_box_note', nth: 5, refuse: { answer: 'BUSY' } }] });
  const save = page.getByRole('button', { name: 'Save', exact: true }).first();
  await save.click();
  const report = page.getByRole('dialog', { name: 'Only a part was saved' });
  await expect(report.getByRole('listitem').first()).toContainText('Box 5 (Taxi 2)');
  await expect(report).toContainText('4 boxes');
  await report.getByRole('button', { name: 'OK' }).click();

  await expect(page.getByText('Electrolytes')).toBeVisible();
  const ticks = page.getByRole('grid').getByRole('checkbox');
  await expect(ticks.nth(3)).not.toBeChecked();
  await expect(ticks.nth(4)).toBeChecked();
  await save.click();
  // The list is there again, with all boxes.
  await expect(page.getByRole('grid', { name: 'Box list' })).toBeVisible();
  await expect(boxOf(page, '1, Taxi 1')).toBeVisible();
});

test('the list is printed from a window of its own, whatever stands in it', async ({
  page,
  context,
}) => {
  await openBoxes(page);
  // No printer answers here.
  await page.evaluate(() => {
    const open = window.open.bind(window);
    window.open = (...target) => {
      const sheet = open(...target);
      if (sheet) sheet.print = () => (sheet.document.title = 'printed');
      return sheet;
    };
  });
  const [sheet] = await Promise.all([
    context.waitForEvent('page'),
    choose(page, 'Action', 'Print'),
  ]);
  await expect(sheet.getByRole('row')).toHaveCount(29);
  await expect(sheet.getByRole('row').nth(1)).toContainText('1 (Taxi 1)');
  await expect(sheet).toHaveTitle('printed');
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true });

  test('three boxes become one', async ({ page }) => {
    await openBoxes(page, 'Action', 'Merge boxes');
    const tick = (number: number) =>
      page.getByRole('checkbox', { name: `Box ${number} (Taxi 1)`, exact: true }).tap();
    for (const number of [1, 2, 3]) await tick(number);
    await page.getByRole('button', { name: 'Choose the box into which they go' }).tap();
    await tick(2);
    const dialog = page.getByRole('dialog', { name: 'Merge boxes' });
    await dialog.getByRole('button', { name: 'Merge boxes' }).tap();
    await expect(dialog).toHaveCount(0);
    await expect(boxOf(page, '1, Taxi 1')).toHaveCount(0);
    await expect(boxOf(page, '2, Taxi 1')).toContainText(/2\s+8\s+3\s+3/);
  });
});
