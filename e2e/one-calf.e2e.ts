// One calf in full: its life as a curve, and what a farmer corrects in it.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', viewport: { width: 360, height: 740 } });

test('a calf is opened and gets another number, which its feeder takes only at the second attempt', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-calf-list');
  await page.getByRole('row', { name: '2', exact: true }).click();
  await expect(page.getByRole('heading', { name: 'Calf 2' })).toBeVisible();
  await expect(page.locator('app-chart svg').first()).toBeInViewport();

  await page.locator('summary').filter({ hasText: 'Edit' }).click();
  const number = page.getByRole('textbox', { name: 'Calf number' });
  const save = page.getByRole('button', { name: 'Save', exact: true });
  await number.fill('1');
  await expect(page.getByRole('alert')).toContainText('Another calf has this number.');
  await expect(save).toBeDisabled();

  await number.fill('9002');
  await disturb({ mishaps: [{ cmd: 'SET_CALF_values', nth: 1, refuse: true }] });
  await save.click();
  await expect(page.getByText('Not saved')).toBeVisible();
  await expect(number).toHaveValue('9002');
  const place = async () => {
    const [field, button] = await Promise.all([number.boundingBox(), save.boundingBox()]);
    return (button?.y ?? 0) - (field?.y ?? 0);
  };
  const before = await place();
  await save.click();
  await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Calf 9002' })).toBeVisible();
  expect(await place()).toBe(before);
});

test('the magnified part of a curve stays on a restless farm, which draws nothing anew', async ({
  page,
  disturb,
}) => {
  await page.goto('/app-calf-list');
  await page.getByRole('row', { name: '2', exact: true }).click();
  const curve = page.locator('app-chart svg');
  await curve.scrollIntoViewIfNeeded();
  const days = async () => (await curve.locator('text').allTextContents()).join(' ');
  const [whole, frame, zero] = await Promise.all([
    days(),
    curve.boundingBox(),
    curve.getByText('0', { exact: true }).first().boundingBox(),
  ]);
  if (!frame || !zero) throw new Error('The curve is not there.');

  // The left end of the strip stands below the axis.
  await page.mouse.move(zero.x + zero.width + 10, frame.y + frame.height - 56);
  await page.mouse.down();
  await page.mouse.move(frame.x + frame.width / 2, frame.y + frame.height - 56, { steps: 5 });
  await page.mouse.up();
  await expect.poll(days).not.toBe(whole);
  await page.mouse.move(0, 0);
  const magnified = await days();

  await disturb({ restless: true });
  const changes = () =>
    curve.evaluate(
      (svg) =>
        new Promise<number>((resolve) => {
          let count = 0;
          const observer = new MutationObserver((records) => (count += records.length));
          observer.observe(svg, { subtree: true, childList: true, attributes: true });
          setTimeout(() => resolve(count), 1500);
        }),
    );
  // The hand's own change may still be fading in.
  await expect.poll(changes).toBe(0);
  expect(await days()).toBe(magnified);
});
