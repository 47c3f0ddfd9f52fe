// Every form control filled by keyboard alone, and by thumb on a small phone.
import type { Locator, Page } from '@playwright/test';
import { expect, kept, logIn, test } from './farm.ts';

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  await logIn(page, undefined, 'developer');
  // The page is for developers only, which the settings tell.
  await kept(page, 'GET_SETTINGS');
  await page.goto('/app-controls');
  await expect(page.getByRole('heading', { name: 'Text fields' })).toBeVisible();
});

/** Goes on with the Tab key until the control has the focus. */
async function tabTo(page: Page, control: Locator): Promise<void> {
  for (let steps = 0; steps < 80; steps++) {
    await page.keyboard.press('Tab');
    if (await control.evaluate((element) => element === document.activeElement)) return;
  }
  throw new Error('The control cannot be reached with the Tab key.');
}

/** What the controls of a section reported last. */
const result = (page: Page, section: string) => page.locator(`app-${section}-section output`);

test('by keyboard', async ({ page }) => {
  const { keyboard } = page;
  const press = async (...keys: string[]) => {
    for (const key of keys) await keyboard.press(key);
  };

  // The way through the sections above would only cost time.
  const beginAt = (section: string) => page.locator(`app-${section}-section h2`).first().click();

  await beginAt('input');
  await tabTo(page, page.getByLabel('20 to 60, message as text'));
  await keyboard.type('61');
  await expect(page.getByRole('alert').first()).toContainText('between 20 and 60');
  await press('Backspace', 'Backspace');
  await keyboard.type('45');
  await expect(result(page, 'input')).toContainText('"value": 45');
  await tabTo(page, page.getByLabel('Amount, bound both ways'));
  await keyboard.press('Control+a');
  await keyboard.type('4.5');
  await expect(result(page, 'input')).toContainText('Amount 4.5');
  await expect(page.getByLabel('Amount, bound both ways')).toHaveValue('4.5');

  await beginAt('select');
  await tabTo(page, page.getByRole('button', { name: 'Tick up to two' }));
  await keyboard.press('Enter');
  const list = page.getByRole('dialog');
  await expect(list.getByRole('checkbox').first()).toBeFocused();
  await press('Space', 'ArrowDown', 'Space');
  await tabTo(page, list.getByRole('button', { name: 'OK' }));
  await keyboard.press('Enter');
  await expect(list).toHaveCount(0);
  await expect(result(page, 'select')).toContainText('Tränkegruppe 2');
  await expect(page.getByRole('button', { name: 'Tick up to two' })).toBeFocused();

  const box = page.getByRole('checkbox', { name: 'Username' }).first();
  await tabTo(page, box);
  await keyboard.press('Space');
  await expect(box).toBeChecked();

  const birth = page.getByRole('textbox', { name: 'Birth, past days only' });
  const before = await birth.inputValue();
  await tabTo(page, birth);
  await press('Enter');
  await expect(page.getByRole('gridcell', { selected: true }).getByRole('button')).toBeFocused();
  await press('ArrowLeft');
  // Before the first of a month another page of the calendar has to come.
  await expect(page.getByRole('gridcell', { selected: false }).locator(':focus')).toBeVisible();
  await press('Enter');
  await expect(birth).not.toHaveValue(before);
  await expect(result(page, 'pickers')).toContainText('timestamp');

  await tabTo(page, page.getByRole('button', { name: 'Time from 07:30' }));
  await press('Enter');
  await expect(page.getByRole('spinbutton').first()).toBeFocused();
  await press('ArrowUp', 'Tab', 'ArrowDown');
  await tabTo(page, page.getByRole('dialog').getByRole('button', { name: 'OK' }));
  await keyboard.press('Enter');
  await expect(result(page, 'pickers')).toContainText('"time_hour":"08","time_minute":"29"');

  await tabTo(page, page.getByRole('button', { name: 'Server address' }));
  await press('Enter');
  await expect(page.getByRole('dialog').getByRole('textbox')).toBeFocused();
  await press('Control+a');
  await keyboard.type('farm/../server');
  await press('Enter');
  await expect(page.getByRole('dialog').getByRole('alert')).toBeVisible();
  await press('Control+a');
  await keyboard.type('farm.local');
  await press('Enter');
  await expect(result(page, 'pickers')).toHaveText('"farm.local"');
});

test.describe('on a small phone', () => {
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

  test('the second tap of an impatient finger changes nothing', async ({ page }) => {
    // What comes up rests for 300 ms, told by an animation: a busy machine needs it slower.
    const browser = await page.context().newCDPSession(page);
    await browser.send('Animation.setPlaybackRate', { playbackRate: 0.06 });
    const tapTwice = async (control: Locator) => {
      await control.tap({ trial: true });
      const [x = 0, y = 0] = await control.evaluate((element) => {
        const { left, top, width, height } = element.getBoundingClientRect();
        return [left + width / 2, top + height / 2];
      });
      await page.touchscreen.tap(x, y);
      await page.waitForTimeout(120);
      await page.touchscreen.tap(x, y);
    };
    await tapTwice(page.getByRole('button', { name: 'Time from 07:30' }));
    await expect(page.getByRole('spinbutton', { name: 'Hours' })).toHaveText('07');
    await tapTwice(page.getByRole('dialog').getByRole('button', { name: 'OK' }));
    await expect(result(page, 'pickers')).toContainText('"time_hour":"07","time_minute":"30"');
    await expect(page.getByRole('dialog')).toHaveCount(0);
  });

  test('by thumb', async ({ page }) => {
    const calf = page.getByRole('button', { name: 'Over the whole app' });
    await calf.tap();
    await page.getByText('Calf 12', { exact: true }).tap();
    await expect(calf).toHaveText('Calf 12');

    const evening = page.getByRole('radio', { name: 'Evening' });
    await evening.tap();
    await expect(page.getByRole('radio', { name: 'Morning' })).not.toBeChecked();
    await evening.tap();
    await expect(evening).toBeChecked();

    await page.getByRole('button', { name: 'Time from 07:30' }).tap();
    await page.locator('#timepicker_canvas').getByText('18', { exact: true }).tap();
    await page.locator('#timepicker_canvas').getByText('15', { exact: true }).tap();
    await page.getByRole('dialog').getByRole('button', { name: 'OK' }).tap();
    await expect(result(page, 'pickers')).toContainText('"time_hour":"18","time_minute":"15"');

    await page.getByRole('button', { name: 'Upload one CSV file' }).tap();
    const csv = { name: 'tags.csv', mimeType: 'text/csv', buffer: Buffer.from('DE0123456789;7') };
    await page.locator('input[type=file]').setInputFiles(csv);
    await page.getByRole('dialog').getByRole('button', { name: 'OK' }).tap();
    await expect(result(page, 'pickers')).toContainText('tags.csv');

    await page.getByRole('button', { name: 'Crop a square' }).tap();
    await page.getByRole('button', { name: 'Accept' }).tap();
    await expect(result(page, 'pickers')).toContainText('data:image/');
    expect(await page.evaluate(() => document.documentElement.scrollWidth)).toBe(360);
  });
});
