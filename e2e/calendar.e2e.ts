// The calendar: what milk taxis did, day by day, and the notes of their users.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

test.use({ user: 'farmer' });

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: true }).filter({ visible: true });
const entries = (page: Page) => page.locator('.days .entry').filter({ visible: true });
const month = (page: Page) => page.locator('.which h2');

test('a month shows what taxis did, filtered and by its alarms', async ({ page }) => {
  await page.goto('/app-calendar-page');
  await expect(entries(page).getByAltText('PVN_FEEDING_PROCESS').first()).toBeVisible();
  await button(page, 'Previous month').click();
  await expect(month(page)).not.toContainText('undefined');

  const taxi2 = page.locator('.days .entry[title^="Taxi 2"]').filter({ visible: true });
  await expect(taxi2.first()).toBeVisible();
  await button(page, 'Machines').click();
  await page.getByRole('dialog').getByText('Taxi 2').click();
  await button(page, 'OK').click();
  await expect(taxi2).toHaveCount(0);
  await expect(button(page, /^Machines \d+\/\d+$/)).toBeVisible();

  const alarm = page.getByAltText('ALARM');
  await expect(entries(page).filter({ hasNot: alarm }).first()).toBeVisible();
  await button(page, 'Alarms only').click();
  await expect(entries(page).filter({ hasNot: alarm })).toHaveCount(0);
  await expect(entries(page).filter({ has: alarm }).first()).toBeVisible();
});

test.describe('on a phone', () => {
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

  test('a process opens, and back leads to the same month at the same place', async ({
    page,
    disturb,
  }) => {
    await page.goto('/app-calendar-page');
    await expect(entries(page).first()).toBeVisible();
    const present = (await month(page).innerText()).trim();
    await button(page, 'Previous month').click();
    await expect(month(page)).not.toContainText(present);
    const shown = (await month(page).innerText()).trim();
    // Days are drawn as one scrolls to them.
    await page.locator('.days > li').nth(25).scrollIntoViewIfNeeded();
    const days = page.locator('.days > li', { has: page.getByAltText('ALARM') });
    const day = await days.last().getAttribute('id');
    const alarm = page.locator(`[id="${day}"] .entry.alarm`).first();
    const place = () => page.locator('main').evaluate(({ scrollTop }) => scrollTop);

    // Refused once, the month stays and says why.
    const refuse = [
      'GET_archive_process',
      'GET_archive_heating_process',
      'GET_archive_cleaning_process',
    ];
    await disturb({ mishaps: refuse.map((cmd) => ({ cmd, nth: 1, refuse: true })) });
    await alarm.click();
    await expect(page.getByText('The details cannot be shown')).toBeVisible();
    await button(page, 'OK').click();
    await disturb({ calm: true });

    // What comes up under the finger takes a moment before it can be pressed.
    await alarm.click({ trial: true });
    const before = await place();
    expect(before).toBeGreaterThan(500);
    await alarm.click();
    const title = page.getByRole('heading', { name: /^Work process / });
    await expect(title).toBeFocused();
    // What went wrong is open; the chart takes its place.
    await expect(page.locator('.note.bad').first()).toBeVisible();
    await page.locator('summary').filter({ hasText: 'Diagram' }).click();
    await expect(page.locator('app-chart svg')).toBeVisible();
    await expect(page.locator('.note.bad')).toHaveCount(0);

    await page.goBack();
    await expect(title).toHaveCount(0);
    await expect(month(page)).toContainText(shown);
    await expect.poll(place).toBe(before);
    await expect(alarm).toBeFocused();
  });

  test('late in the month a new note finds its day without scrolling', async ({ page }) => {
    await page.clock.setFixedTime(new Date(2027, 0, 28, 12));
    await page.goto('/app-calendar-page');
    await expect(page.locator('.today')).toBeInViewport();
    // Until a button can be pressed, the browser's driver scrolls in search of a way to it.
    await button(page, 'Add note').tap({ trial: true });
    const before = await page.locator('main').evaluate(({ scrollTop }) => scrollTop);
    await button(page, 'Add note').tap();
    await expect(page.locator('.today .pick')).toBeInViewport({ ratio: 1 });
    await button(page, 'Close').tap();
    await expect
      .poll(() => page.locator('main').evaluate(({ scrollTop }) => scrollTop))
      .toBe(before);
  });
});

test.describe('a technician', () => {
  test.use({ environment: 'VELMORA.NET', user: 'technician' });

  test('sees nothing of the last farm once another one is chosen', async ({ page }) => {
    const choose = async (farm: string) => {
      await button(page, 'Farm').click();
      await page.getByRole('dialog').getByText(farm).click();
    };
    await choose('Lindenhof');
    await button(page, 'Calendar').click();
    // Notes may be there before the work of the taxis.
    await entries(page).filter({ hasText: ' - ' }).first().click();
    const title = page.getByRole('heading', { name: /^Work process / });
    await expect(title).toBeVisible();
    await choose('Talblick');
    await expect(title).toHaveCount(0);
    await expect(entries(page).first()).toBeVisible();
  });
});

test('a note keeps its text until it is saved, and can be deleted', async ({ page, disturb }) => {
  await page.goto('/app-calendar-page');
  await button(page, 'Add note').click();
  await page.locator('.today .pick').click();
  await expect(page.getByRole('spinbutton', { name: 'Hours' })).toBeFocused();
  await page.keyboard.type('0705');
  await button(page, 'OK').click();
  const text = page.getByRole('textbox', { name: 'Note' });
  await expect(text).toBeFocused();
  await page.keyboard.type('Vet comes <b>early</b>');
  await disturb({ mishaps: [{ cmd: 'SET_calendar_note', nth: 1, refuse: true }] });
  await button(page, 'Save').click();
  await expect(page.getByText('The note was not saved')).toBeVisible();
  await button(page, 'OK').click();
  await expect(text).toHaveValue('Vet comes <b>early</b>');
  await button(page, 'Save').dblclick();

  const note = page.locator('.today .entry').filter({ hasText: '07:05 Vet comes <b>early</b>' });
  await note.press('Enter');
  await expect(page.getByRole('heading', { name: 'Note', exact: true })).toBeFocused();
  // Another user is quicker.
  const other = await page.context().newPage();
  await other.goto('/app-calendar-page');
  const same = other.locator('.today .entry').filter({ hasText: 'Vet comes' });
  await same.click();
  await button(other, 'Delete').click();
  await expect(other.getByRole('dialog')).toHaveCount(0);
  await expect(same).toHaveCount(0);
  await expect(note).toHaveCount(0);
  await button(page, 'Delete').click();
  await expect(page.getByText('has changed or deleted “Vet comes <b>early</b>”')).toBeVisible();
  await button(page, 'OK').click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
});
