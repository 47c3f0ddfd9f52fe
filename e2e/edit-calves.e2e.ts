// A farmer changes his calves: one in its row, one on the phone, and ten together.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

async function openView(page: Page, name: 'Edit' | 'Edit several') {
  // Not by its address: after a reload nobody can change a calf until the farm has listed its feeders.
  if ((page.viewportSize()?.width ?? 0) < 768) {
    await page.getByRole('button', { name: 'Menu' }).click();
  }
  await page.getByRole('button', { name: 'Calf feeders' }).click();
  await page.getByRole('button', { name: 'Calf list' }).click();
  await page.getByRole('button', { name: 'Action' }).click();
  await page.getByRole('button', { name, exact: true }).click();
}

const rowOf = (page: Page, number: number) =>
  page.getByRole('row', { name: String(number), exact: true });

test('one calf gets another number, by keyboard alone', async ({ page }) => {
  await openView(page, 'Edit');
  const field = page.getByPlaceholder('Calf number');
  await rowOf(page, 5).getByRole('button', { name: 'Edit' }).press('Enter');
  await expect(field).toBeFocused();
  // The old number is marked, so that typing replaces it.
  await page.keyboard.type('6');
  await expect(page.getByText('Calf number 6 already assigned.')).toBeVisible();
  await page.keyboard.press('Enter');
  const report = page.getByRole('dialog', { name: 'Only a part was saved' });
  await expect(report).toContainText('Calf number 6 already assigned.');
  await report.getByRole('button', { name: 'OK' }).press('Enter');

  // It can be put right at once, and back again.
  await expect(field).toBeFocused();
  for (const number of [5005, 5]) {
    await field.press('ControlOrMeta+A');
    await page.keyboard.type(String(number));
    await page.keyboard.press('Enter');
    await expect(field).toHaveCount(0);
    if (number === 5) break;
    await rowOf(page, 5).waitFor({ state: 'detached' });
    await page.getByRole('grid').getByRole('row').nth(1).press('End');
    await rowOf(page, number).getByRole('button', { name: 'Edit' }).press('Enter');
  }
  await page.getByRole('grid').getByRole('row').nth(1).press('Home');
  await expect(rowOf(page, 5)).toBeVisible();
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true });

  test('a calf gets another ear tag', async ({ page }) => {
    await openView(page, 'Edit');
    await rowOf(page, 3).getByRole('button', { name: 'Edit' }).tap();
    const dialog = page.getByRole('dialog', { name: 'Edit' });
    await dialog.getByRole('button', { name: 'Remove the ear tag' }).tap();
    await dialog.getByRole('button', { name: 'Choose an ear tag' }).tap();

    const tags = page.getByRole('dialog', { name: 'Ear tag' });
    await expect(tags).toContainText('Ear tag for calf 3');
    // The keyboard lies over the lower part of the page.
    await page.evaluate(() => {
      if (!visualViewport) return;
      Object.defineProperty(visualViewport, 'height', { value: 440 });
      visualViewport.dispatchEvent(new Event('resize'));
    });
    const digits = tags.getByRole('textbox', { name: 'Digits' });
    await digits.fill('17');
    for (const part of [digits, tags.getByText('DE 0000000017'), tags.getByText('OK')]) {
      await expect(part).toBeInViewport({ ratio: 1 });
      const { y = 0, height = 0 } = (await part.boundingBox()) ?? {};
      expect(y + height).toBeLessThan(440);
    }
    const free = tags.getByRole('listitem').first();
    const tag = (await free.innerText()).trim();
    await free.tap();
    await expect(dialog).toContainText(tag);
    await dialog.getByRole('button', { name: 'Save' }).tap();
    await expect(dialog).toHaveCount(0);
    await expect(rowOf(page, 3)).toContainText(tag);
  });
});

test('ten calves together: a refusal and a silence are told, and tried again', async ({
  page,
  disturb,
}) => {
  await openView(page, 'Edit several');
  for (let number = 1; number <= 10; number++) {
    await page.getByRole('checkbox', { name: `Calf number ${number}`, exact: true }).press('Space');
  }
  await expect(page.getByText('10 selected')).toBeVisible();

  const { calves = {} } = await disturb({ names: true });
  const changing = (number: number) => ({
    cmd: 'SET_CALF_values',
    only: { CALF_iso: calves[number]?.['CALF_iso'] },
  });
  await disturb({
    mishaps: [
      { ...changing(3), refuse: { answer: 'BUSY' } },
      { ...changing(7), drop: true },
    ],
  });
  const dialog = page.getByRole('dialog', { name: 'Change age' });
  const setAge = async () => {
    await page.getByRole('button', { name: 'Change age' }).click();
    await dialog.getByLabel('Age in days').fill('30');
    await dialog.getByRole('button', { name: 'Save' }).click();
  };
  await setAge();
  await expect(dialog).toContainText('Done for 8 of 10 calves.');
  await expect(dialog).toContainText('Not done: calf 3.');
  await expect(dialog).toContainText('No answer: calf 7.');
  await dialog.getByRole('button', { name: 'OK' }).click();

  await disturb({ calm: true });
  await expect(page.getByText('2 selected')).toBeVisible();
  await setAge();
  await expect(dialog).toContainText('Done for 2 of 2 calves.');
  await dialog.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('0 selected')).toBeVisible();
});
