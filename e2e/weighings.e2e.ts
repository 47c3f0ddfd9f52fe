// What a scale has weighed is put right: a scale keeps its own weighings, and the cloud those of others.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

for (const place of ['Cloud', '4711']) {
  test(`a weighing is corrected and deleted: ${place}`, async ({ page, disturb }) => {
    const rows = page.getByRole('rowgroup').getByRole('row');
    const dialog = page.getByRole('dialog');
    const button = (name: string) => dialog.last().getByRole('button', { name, exact: true });

    await page.goto('/scalora-list');
    await page.getByRole('button', { name: place }).click();
    await rows.nth(1).click();
    await dialog.getByLabel('Ear tag').fill('DE 0999');
    await expect(button('Save')).toBeDisabled();
    await dialog.getByLabel('Ear tag').fill('de0999999999');
    await dialog.getByLabel('Weight (kg)').fill('123.4');
    await button('Save').click();
    await expect(dialog).toHaveCount(0);
    const corrected = rows.filter({ hasText: '123.4 kg' });
    await expect(corrected).toContainText('DE 0999999999');

    await corrected.click();
    await button('Delete').click();
    await disturb({
      mishaps: [{ cmd: 'pj_api:weighing_edit', nth: 1, refuse: { mqtt_return: 2 } }],
    });
    await button('Delete weighing').click();
    await expect(page.getByText('The weighing was not deleted.')).toBeVisible();
    await button('OK').click();
    await button('Delete').click();
    await button('Delete weighing').click();
    await expect(dialog).toHaveCount(0);
    await expect(corrected).toHaveCount(0);
  });
}

test('the number by which a scale knew a calf is whole beside the fields', async ({ page }) => {
  await page.goto('/scalora-list');
  await page.getByRole('row').getByText('999000103701924').first().click();
  const number = page.getByRole('dialog').getByText('999000103701924');
  await expect(number).toBeInViewport({ ratio: 1 });
});

test('titles that share a column break between their words only', async ({ page }) => {
  const next = page.getByRole('button', { name: 'Next column', exact: true });
  const broken = () =>
    page.locator('.head .title').evaluateAll((titles) =>
      titles.flatMap((title) => {
        const text = title.firstChild;
        const [word = ''] = text?.textContent?.split(/[\s\u00ad]/) ?? [];
        const range = document.createRange();
        if (text) range.setStart(text, 0);
        if (text) range.setEnd(text, word.length);
        return range.getClientRects().length > 1 ? [word] : [];
      }),
    );
  await page.setViewportSize({ width: 1366, height: 768 });
  await page.goto('/scalora-calf-list');
  await expect(page.getByRole('columnheader', { name: 'Weighing 1' })).toBeVisible();
  await expect(async () => {
    if (await next.isVisible()) await next.click({ timeout: 1000 });
    await expect(next).toBeHidden({ timeout: 100 });
  }).toPass();
  expect(await broken()).toEqual([]);
});
