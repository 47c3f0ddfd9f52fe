// A feeding curve in the hands of its farmer: drawn with a thumb, typed, and changed by keyboard alone.
import { dragWithThumb, findSpots } from './curve.ts';
import { expect, test } from './farm.ts';

test.use({ user: 'developer', viewport: { width: 360, height: 740 }, hasTouch: true });

test('a curve is drawn, typed and changed by keyboard, and only what was touched is new', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-controls');
  const curve = page.locator('app-curve-editor').first();
  const points = () =>
    curve.locator('input').evaluateAll((fields: HTMLInputElement[]) => {
      const texts = fields.map(({ value }) => value);
      return texts.flatMap((day, at) => (at % 2 ? [] : [`${day}: ${texts[at + 1]}`]));
    });
  await curve.scrollIntoViewIfNeeded();
  await expect(curve.locator('svg text').first()).toBeVisible();
  // A thumb leaves the focus in the field of the point that it then drags.
  await curve.getByLabel('4, Quantity').fill('5');
  await curve.locator('app-chart').evaluate((chart) => chart.scrollIntoView({ block: 'center' }));

  const before = await findSpots(curve);
  await dragWithThumb(page, before(52, 5), before(40, 6));
  await expect.poll(points).toEqual(['0: 6.25', '10: 8', '35: 8', '40: 6', '70: 2']);
  // The page did not scroll meanwhile.
  const spots = await findSpots(curve);
  expect(spots(0, 0)).toEqual(before(0, 0));
  await page.touchscreen.tap(spots(60, 8).x, spots(60, 8).y);
  await expect.poll(points).toContain('60: 8');

  await disturb({ restless: true });
  const amount = curve.getByLabel('2, Quantity');
  await amount.fill('7.');
  await page.waitForTimeout(1000);
  await expect(amount).toHaveValue('7.');
  await page.keyboard.type('5');

  // Behind each amount stand the buttons that add a point and take it away.
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key);
  };
  await press('Tab', 'Enter');
  await expect(curve.getByLabel('3, Age (Days)')).toBeFocused();
  await page.keyboard.type('20');
  await expect.poll(points).toContain('20: 7.5');
  await press('Tab', 'Tab', 'Tab', 'Enter');
  await expect(page.getByRole('dialog')).toContainText('Day 20 - 7.5 l');
  await press('Tab', 'Enter');
  await expect.poll(points).toEqual(['0: 6.25', '10: 7.5', '35: 8', '40: 6', '60: 8', '70: 2']);
  await expect(curve.getByRole('button', { name: 'Remove point' }).nth(2)).toBeFocused();

  await page.getByRole('button', { name: 'Save the curves' }).click();
  await expect(page.locator('app-curve-section output')).toContainText(
    '0: 6250, 10: 7500, 35: 8000, 40: 6000, 60: 8000, 70: 2000',
  );
});

test('an amount to the ml is read whole in its field on the smallest phone', async ({ page }) => {
  await page.setViewportSize({ width: 320, height: 568 });
  await page.goto('/app-pvn-settings-curves');
  const curve = page.locator('app-curve-editor').first();
  await page.getByRole('button', { name: 'Edit' }).first().click();
  const amount = curve.getByLabel('2, Quantity');
  await amount.fill('12.125');
  expect(await amount.evaluate((field) => field.scrollWidth - field.clientWidth)).toBe(0);
});

test('on a phone on its side the keyboard leaves the field in view that one types in', async ({
  page,
}) => {
  for (const [address, edit] of [
    ['/app-pvn-settings-curves', 'Edit'],
    ['/app-calf-feedingcurves', undefined],
  ] as const) {
    await page.setViewportSize({ width: 740, height: 360 });
    await page.goto(address);
    if (edit) await page.getByRole('button', { name: edit }).first().click();
    const amount = page.getByLabel('2, Quantity').first();
    await amount.click();
    await page.setViewportSize({ width: 740, height: 150 });
    await amount.scrollIntoViewIfNeeded();
    // The page grows smaller after the window.
    await expect(page.locator('app-root > .frame')).toHaveCSS('height', '150px');
    const isSeen = (field: Element) => {
      const { x, y, height } = field.getBoundingClientRect();
      return [1, height - 1].every((at) => document.elementFromPoint(x + 20, y + at) === field);
    };
    await expect.poll(() => amount.evaluate(isSeen)).toBe(true);
  }
});
