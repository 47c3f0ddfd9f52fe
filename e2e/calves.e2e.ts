// A farmer reads the list of calves: on a laptop while they drink, and on a phone in the barn.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

const rows = (page: Page) => page.locator('[aria-rowindex]:has(strong)');

/** Numbers of the calves in view, in their order, and where in the table each of them stands. */
async function inView(page: Page) {
  const seen = await rows(page).evaluateAll((elements) =>
    elements.flatMap((row) => {
      const area = row.closest('[scrollBar]')?.getBoundingClientRect() ?? new DOMRect();
      const top = Math.round(row.getBoundingClientRect().top - area.top);
      const number = Number(row.querySelector('strong')?.textContent);
      return top > 0 && top < area.height - 50 ? [{ number, top }] : [];
    }),
  );
  return seen.sort((a, b) => a.top - b.top);
}

test('the row that is read stays in place while calves above it leave', async ({
  page,
  disturb,
}) => {
  await page.getByRole('button', { name: 'Calf feeders' }).click();
  await page.getByRole('button', { name: 'Calf list' }).click();
  await expect(rows(page).first()).toBeVisible();
  await page.getByRole('button', { name: 'Feeder number' }).click();
  await rows(page).nth(3).hover();
  for (let step = 0; step < 60; step++) await page.mouse.wheel(0, 100);
  await expect(page.getByText(/^61 - /)).toBeVisible();
  const [read] = await inView(page);
  expect(read).toBeDefined();

  for (const calf of [1, 2, 3]) await disturb({ move: { calf, feeder: 8 } });
  await expect(page.getByText(/^58 - /)).toBeVisible();
  expect((await inView(page)).at(0)).toEqual(read);
});
