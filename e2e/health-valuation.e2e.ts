// Calves are judged in the barn: with one thumb, with the keyboard, and without a connection.
import type { Page } from '@playwright/test';
import { expect, test } from './farm.ts';

/**
 * Goes through the health check as it is used in the barn, from the list of calves through the
 * questions to the result and back to the list. Small helpers press buttons by name and find a
 * question or the row of a calf, and each test opens the list afresh through them. The phone
 * settings hold just for the first group; the keyboard test runs without them.
 */
const phone = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

test.use({ user: 'farmer' });

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).click();
/**
 * One after the other, as each answer brings up the button for the next.
 */
const answer = async (page: Page, ...answers: string[]) => {
  for (const name of answers) await press(page, name);
};
const question = (page: Page, name: string) =>
  expect(page.getByRole('group', { name })).toBeVisible();

const openChecks = (page: Page) => page.goto('/app-health-scorer-v2');

/** The row of a calf by the end of its ear tag. */
const calf = (page: Page, tag: string) => page.getByRole('listitem').filter({ hasText: tag });

test.describe('on a phone', () => {
  test.use(phone);

  test('a tap answers, a second one in the same moment does not, and the list is as it was left', async ({
    page,
  }) => {
    await openChecks(page);
    await page.getByRole('textbox', { name: 'Search' }).fill('de 01213');
    await press(page, 'Judge calf: DE 0121300143');
    // Both clicks fall on the same spot. If the second one counted, it would answer the question
    // that has just moved in there, and Breathing would be passed already.
    await page.getByRole('button', { name: 'Attentive' }).dblclick();
    await question(page, 'Breathing');
    await expect(page.getByRole('button', { name: 'Faeces', exact: true })).toBeVisible();
    // An answered question carries its answer in the name, as in "General condition: Dull". The
    // bare name with exact shows that Breathing is still open.
    await expect(page.getByRole('button', { name: 'Breathing', exact: true })).toBeVisible();
    await answer(page, 'Calm', 'Firm');
    // Runs inside the page, so that no time passes between the click and the look at what follows.
    // The box is measured first, because a button that has left the page has none. Frame by frame
    // it waits until the button is gone, then asks what lies at its former centre.
    const hitNext = await page
      .getByRole('button', { name: 'Yes' })
      .evaluate(async (button: HTMLElement) => {
        const { x, y, width, height } = button.getBoundingClientRect();
        button.click();
        while (button.isConnected) await new Promise(requestAnimationFrame);
        return document.elementFromPoint(x + width / 2, y + height / 2)?.closest('button')
          ?.innerText;
      });
    // Undefined means that no button lies there, so a second tap in the same place hits nothing.
    expect(hitNext).toBeUndefined();
    await expect(page.getByText('The farm has the result')).toBeVisible();
    await press(page, 'All right');
    await expect(page.getByRole('textbox', { name: 'Search' })).toHaveValue('de 01213');
    await expect(calf(page, '143')).toHaveClass(/judged/);
  });

  test('a step back asks before it drops answers', async ({ page }) => {
    await openChecks(page);
    await press(page, 'Judge calf: DE 0121300143');
    await press(page, 'Dull');
    await page.goBack();
    await press(page, 'Abort');
    // Abort stays in the check, and the answer given before is still there.
    await expect(page.getByRole('button', { name: 'General condition: Dull' })).toBeVisible();
    await page.goBack();
    await press(page, 'Discard');
    await expect(calf(page, '143')).toBeVisible();
  });

  test('whoever does not wait for a check that was begun judges another calf', async ({
    page,
    disturb,
  }) => {
    await openChecks(page);
    await press(page, 'Judge calf: DE 0121300364');
    // Leaves a check that was begun at level 1, which the next press on the same calf takes up
    // again.
    await answer(page, 'Attentive', 'Calm', 'Soft', 'Save', 'All right');
    await disturb({ mishaps: [{ cmd: 'GET_LIFE_ID_DETAIL', delay: 4000 }] });
    await press(page, 'Judge calf: DE 0121300364');
    // The limit of 3 seconds is shorter than the delay of 4000 milliseconds, so closing has to
    // work while the answer is still out.
    await page.getByRole('button', { name: 'Close', exact: true }).click({ timeout: 3000 });
    // Its neighbour may be out of view, and a pointer would miss it while the list scrolls.
    await page.getByRole('button', { name: 'Judge calf: DE 0121300338' }).press('Enter');
    await press(page, 'Dull');
    // The first answer for the second calf counts, whatever still arrives for the first.
    await question(page, 'Breathing');
  });

  test.describe('without a connection', () => {
    test.use({
      fetchesAhead: true,
      expected: /WebSocket connection|ERR_INTERNET_DISCONNECTED/,
    });

    test('a check waits here, goes on with level 2, and reaches the farm later', async ({
      page,
      context,
      disturb,
    }) => {
      await openChecks(page);
      await expect(calf(page, '143')).toBeVisible();
      // Cut only after the list has shown the calf; without a connection nothing could fetch it
      // any more.
      await context.setOffline(true);
      await disturb({ silent: true, hangUp: true });
      await press(page, 'Judge calf: DE 0121300143');
      const picture = page.getByRole('button', { name: 'Attentive' }).locator('img');
      const width = () => picture.evaluate((image: HTMLImageElement) => image.naturalWidth);
      // An image that did not load has a natural width of 0, though its element is there. Above 0
      // the picture really came, without the network.
      await expect.poll(width).toBeGreaterThan(0);
      await answer(page, 'Attentive', 'Calm', 'Soft', 'Save');
      await expect(page.getByText('Not on the farm yet')).toBeVisible();
      await press(page, 'All right');
      const checks = calf(page, '143').getByRole('img');
      await expect(checks).toHaveAccessibleName(/Not on the farm yet/);
      await press(page, 'Judge calf: DE 0121300143');
      // The list behind has "Continue without calf".
      await press(page, /^Continue$/);
      await answer(page, 'Mushy', 'Yes');
      await expect(page.getByText('Not on the farm yet')).toBeVisible();
      await context.setOffline(false);
      await disturb({ silent: false });
      // Nothing is pressed or reloaded in between: the result goes out by itself once the
      // connection is back.
      await expect(page.getByText('The farm has the result')).toBeVisible();
    });
  });
});

test('a calf is judged with the keyboard alone', async ({ page }) => {
  await openChecks(page);
  await page.getByRole('button', { name: 'Judge calf: DE 0121300143' }).focus();
  await page.keyboard.press('Enter');
  // Enter goes to whatever has the focus, so each question must put it on an answer by itself.
  // Waiting for the question keeps Enter from falling on the one before.
  for (const name of ['General condition', 'Breathing', 'Faeces']) {
    await question(page, name);
    await page.keyboard.press('Enter');
  }
  await expect(page.getByRole('heading', { name: 'Result of the health check' })).toBeFocused();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await expect(page.getByText('The farm has the result')).toBeVisible();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  // The focus returns to the button from which the check was opened, so the next calf is close by.
  await expect(page.getByRole('button', { name: 'Judge calf: DE 0121300143' })).toBeFocused();
});
