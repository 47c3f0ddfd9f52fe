// Which calves need somebody: what was found is read again in their list, and at the calf itself.
import type { Page } from '@playwright/test';
import { expect, takesTaps, test } from './farm.ts';

// Judges one calf through both levels of the health check and then looks for its finding in the
// list of calves at risk and at the calf itself. The number of findings read at the start is the
// measure for the number at the end, so it has to be taken before the check begins.
test.use({ user: 'farmer', viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

const press = (page: Page, name: string) => page.getByRole('button', { name }).last().click();

/** The newest check says what it has found, and what is to be done. */
async function expectDiarrhoea(page: Page): Promise<void> {
  await takesTaps(page);
  await page.getByRole('button', { name: / 47$/ }).first().click();
  await expect(page.getByText('Light diarrhoea')).toBeVisible();
  await expect(page.getByText('Give electrolytes')).toBeVisible();
}

test('a calf with a finding is counted among those at risk, and shows it', async ({ page }) => {
  const found = page.getByRole('button', { name: /^\d+ Finding$/ });
  const calves = page.getByRole('heading', { name: /^DE / });
  await page.goto('/app-health-scorer-bad-list');
  // The button reads like "3 Finding", and parseInt takes the digits in front, here 3.
  const before = Number.parseInt(await found.innerText());

  await page.goto('/app-health-scorer-v2');
  await press(page, 'Judge calf: DE 0121300143');
  const answer = (name: string) => page.getByRole('group').getByRole('button', { name }).click();
  for (const name of ['Attentive', 'Calm', 'Soft']) await answer(name);
  // The list behind has "Continue without calf".
  await page.getByRole('button', { name: 'Continue', exact: true }).click();
  // Runny asks for two more answers before the result.
  for (const name of ['Runny', 'None', 'Attentive']) await answer(name);
  await press(page, 'Yes');
  await expect(page.getByText('The farm has the result')).toBeVisible();
  await press(page, 'All right');

  await press(page, 'Show details: DE 0121300143');
  await expect(calves).toHaveText(['DE 0121300143']);
  // The list opens narrowed to this one calf, and the number counts what the search leaves.
  await expect(found).toHaveAccessibleName('1 Finding');
  await expectDiarrhoea(page);
  await page.getByRole('textbox', { name: 'Search' }).clear();
  // With the search empty all findings count again: 3 before gives "4 Finding" now.
  await expect(found).toHaveAccessibleName(`${before + 1} Finding`);

  await page.goto('/app-calf-list');
  await page.getByRole('row', { name: '11', exact: true }).click();
  await page.locator('summary').filter({ hasText: 'Health check' }).click();
  await expectDiarrhoea(page);
});
