// After a feeding somebody walks along the boxes and enters what was left in each.
import { expect, test, untilMorning } from './farm.ts';

test.use({ user: 'farmer' });

test('the amounts of a round are entered by keyboard alone, and a refused box stays the next one', async ({
  page,
  disturb,
}) => {
  await untilMorning(disturb);
  await page.goto('/app-remaining-amount');
  const rows = page.getByRole('listitem');
  const next = page.locator('.next');
  await expect(next).toContainText('Taxi 1');
  const first = await next.innerText();
  await next.getByRole('button').focus();

  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: '0.5 l' }).press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: '1 l', exact: true }).press('Enter');
  await expect(page.getByRole('dialog').locator('output')).toHaveText(/^1\.5\s?l$/);
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).press('Enter');
  await expect(rows.first()).toContainText(/1\.5\s?l/);
  await expect(next).not.toHaveText(first);
  await expect(next.getByRole('button')).toBeFocused();

  await disturb({ mishaps: [{ cmd: 'SET_pvn4_remaining_amount', refuse: true }] });
  const second = await next.innerText();
  await page.keyboard.press('Enter');
  await page
    .getByRole('dialog')
    .getByRole('button', { name: /^0\s?l$/ })
    .press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).press('Enter');
  await expect(next).toHaveText(second, { useInnerText: true });
});
