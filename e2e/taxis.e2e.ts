// What the milk taxis do, as the start page tells it.
import type { Page } from '@playwright/test';
import { expect, test, untilMorning } from './farm.ts';

test.use({ user: 'farmer' });

/**
 * Each tile of the start page is an element of its own, found by the end of its tag name.
 */
const tile = (page: Page, name: string) => page.locator(`app-pvn-${name}`);

test('a taxi at work is followed live: time left, level and temperature', async ({
  page,
  disturb,
}) => {
  await untilMorning(disturb);
  const current = tile(page, 'current-tasks');
  await expect(current).toContainText('Pasteurisation');
  // Matches whole texts from 00:30:00 to 00:49:59.
  const timeLeft = current.getByText(/^00:[34]\d:\d\d$/);
  const before = await timeLeft.innerText();
  await expect(timeLeft).not.toHaveText(before);
  // Texts compare like times here because each part has two digits: "00:39:59" comes before
  // "00:40:00".
  expect((await timeLeft.innerText()) < before).toBe(true);

  const view = tile(page, 'taxi-view');
  await expect(view.locator('.reading')).toHaveText(/200\skg\s*2[45]\.\d\s°C/);
  await expect(view.locator('app-chart svg').getByText('Temperature (°C)')).toBeVisible();
  await view.getByText('The same as a table').click();
  const readings = await view.getByRole('row').count();
  // Five steps of a minute rather than one of five, so that the table gets a reading for each.
  for (let minute = 0; minute < 5; minute++) await disturb({ advance: 60 });
  await expect(view.locator('.reading')).toHaveText(/200\skg\s*(29|30)\.\d\s°C/);
  expect(await view.getByRole('row').count()).toBeGreaterThanOrEqual(readings + 5);

  // Another 40 minutes, which takes the work past its end. Without work there is no chart either.
  await disturb({ advance: 2400 });
  await expect(current).toContainText('No work processes');
  await expect(view.locator('app-chart')).toHaveCount(0);
});

test('the next tasks stand in the order in which they come, after midnight too', async ({
  page,
}) => {
  const order = tile(page, 'next-tasks').getByRole('row').locator('strong');
  const setTime = async (time: Date) => {
    // Changes only what the page reads as the time. It looks again when it becomes visible, hence
    // the event below.
    await page.clock.setFixedTime(time);
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')));
  };
  // Month 0 is January. At noon 16:30 is still to come today, and 05:30 comes tomorrow.
  await setTime(new Date(2027, 0, 15, 12));
  await expect(order).toHaveText(['16:30', '05:30']);
  // One minute after midnight both are due on the same day, so 05:30 is first.
  await setTime(new Date(2027, 0, 16, 0, 1));
  await expect(order).toHaveText(['05:30', '16:30']);
});

test('all tiles follow the taxi that is chosen', async ({ page, disturb }) => {
  await untilMorning(disturb);
  const current = tile(page, 'current-tasks');
  await expect(current).toContainText('Pasteurisation');
  await tile(page, 'selection').getByRole('button', { name: 'Taxi 1' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Taxi 2' }).click();
  await expect(current).toContainText('No work processes');
  // Tied to the beginning, as "200 kg" would otherwise match too.
  await expect(tile(page, 'taxi-view').locator('.reading')).toHaveText(/^\s*0\skg/);
});

test('each synchronisation can be reached, and a failure stands out until somebody has seen it', async ({
  page,
}) => {
  const states = tile(page, 'sync-states');
  const last = states.getByRole('listitem').last();
  await last.scrollIntoViewIfNeeded();
  await expect(last).toBeInViewport();
  // Only an entry that failed and that nobody has seen has a button.
  const failures = states.getByRole('listitem').getByRole('button');
  const before = await failures.count();
  await failures.first().press('Enter');
  await expect(failures).toHaveCount(before - 1);
  // Its button is gone: whoever uses the keyboard stays in the list.
  await expect(states.getByRole('region')).toBeFocused();
});
