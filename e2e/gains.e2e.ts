// A farmer looks at how his calves grow, by two scales: one keeps its weighings itself, one in the cloud.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

const press = (page: Page, name: string) =>
  page.getByRole('button', { name, exact: true }).first().click();

/** Figures are filled with blanks of several kinds. */
const plain = (text: string) => text.replace(/\s+/g, ' ').trim();

test('calves stand under the scale that weighed them, and its months read alike in chart and table', async ({
  page,
}) => {
  await page.goto('/scalora-calf-list');
  const scales = page.locator('app-machine-choice').getByRole('button');
  await expect(scales).toHaveCount(2);
  const tags = page.locator('app-list-table').getByText(/^DE \d{10}$/);
  const seen: string[][] = [];
  for (const scale of [0, 1]) {
    await scales.nth(scale).click();
    // Whoever is left of the other scale would keep this from coming true.
    await expect(async () => {
      const own = (await tags.allInnerTexts()).map(plain);
      expect(own.length).toBeGreaterThan(5);
      expect(own.filter((tag) => seen[0]?.includes(tag))).toEqual([]);
      seen[scale] = own;
    }).toPass();
  }

  const chosen = page.locator('app-machine-choice').getByRole('button', { pressed: true });
  const scale = await chosen.innerText();
  const menu = page.locator('app-side-menu');
  await menu.getByText('Analysis').click();
  await expect(chosen).toHaveText(scale, { useInnerText: true });
  for (const scale of [1, 0]) {
    await scales.nth(scale).click();
    await press(page, 'Diagram');
    await page.getByText('The same as a table').click();
    const months = page.locator('app-chart tbody tr');
    await expect(months.first()).toContainText('g');
    const drawn = (await months.allInnerTexts()).map((row) => plain(row).split(' ').slice(0, 3));
    await press(page, 'Table');
    for (const [month = '', gain, unit] of drawn) {
      const row = page.getByRole('row', { name: month, exact: true });
      await expect(row).toContainText(`${gain} ${unit} ±`);
    }
  }
});

test('the head of a control day is called by the day that is seen on it', async ({ page }) => {
  await page.goto('/scalora-calf-list');
  await page.getByRole('button', { name: 'Next page of columns', exact: true }).click();
  const head = page.getByRole('button', { name: 'Control day 1, 28', exact: true });
  await expect(head).toHaveText('28');
});
