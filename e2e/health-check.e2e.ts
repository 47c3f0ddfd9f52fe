// The health check in a barn: one free hand, and no connection.
import type { Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

const phone = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };
const questions = 9;

const rowOf = (page: Page, calf: number) =>
  page
    .getByRole('row')
    .filter({ has: page.getByRole('rowheader', { name: `${calf}`, exact: true }) });

/** Answers all questions but the first with the keyboard: a thumb takes longer, as it may tap twice. */
async function judge(page: Page, calf: number, answer: number): Promise<void> {
  await page.getByRole('button', { name: `Health check: Calf ${calf}`, exact: true }).click();
  await page.locator('.answer').nth(answer).click();
  await page.evaluate(async (questions) => {
    const frame = () => new Promise(requestAnimationFrame);
    const active = () =>
      [...document.querySelectorAll('.groups button')].findIndex((group) =>
        group.matches('.active'),
      );
    for (let question = 1; question < questions; question++) {
      while (active() !== question) await frame();
      await frame();
      (document.activeElement as HTMLElement).click();
    }
  }, questions);
  await page.getByRole('button', { name: 'Save' }).click();
}

test.describe('without a connection', () => {
  test.use({
    ...phone,
    user: 'farmer',
    fetchesAhead: true,
    expected: /WebSocket connection|ERR_INTERNET_DISCONNECTED/,
  });

  test('twenty calves are judged, and every result reaches the farm later', async ({
    page,
    context,
    disturb,
  }) => {
    test.slow();
    await page.goto('/app-health-scorer');
    await expect(rowOf(page, 1).getByRole('listitem').first()).toBeVisible();
    await disturb({ refuse: true, hangUp: true });
    await context.setOffline(true);
    const calves = Array.from({ length: 20 }, (_, at) => at + 1);
    for (const calf of calves) {
      await judge(page, calf, calf % 4);
      await expect(
        rowOf(page, calf).getByRole('img', { name: 'Not on the farm yet' }),
      ).toBeVisible();
    }
    await expect(page.getByRole('contentinfo')).toContainText('waiting here: 20');

    await disturb({ calm: true });
    await context.setOffline(false);
    const results = async () => {
      const { heard = [] } = await disturb({ heard: true });
      return heard.filter(({ cmd }) => cmd === 'SET_HEALTHSCORE').map(({ data }) => data);
    };
    await expect.poll(async () => (await results()).length).toBe(20);
    await expect(page.getByRole('img', { name: 'Not on the farm yet' })).toHaveCount(0);
    await expect(rowOf(page, 20).getByRole('listitem').first()).toContainText(/01.27/);
  });
});

test.describe('on a device without room', () => {
  test.use({
    user: 'farmer',
    fetchesAhead: true,
    expected: /WebSocket connection|ERR_INTERNET_DISCONNECTED/,
  });

  test('whoever judges without a connection hears that he must leave the app open', async ({
    page,
    context,
    disturb,
  }) => {
    await page.goto('/app-health-scorer');
    await expect(rowOf(page, 1)).toBeVisible();
    await page.evaluate(() => {
      IDBObjectStore.prototype.put = () => {
        throw new DOMException('No room', 'QuotaExceededError');
      };
    });
    await disturb({ refuse: true, hangUp: true });
    await context.setOffline(true);
    await expect(page.getByRole('contentinfo')).toContainText('No network');
    await judge(page, 1, 0);
    await expect(page.getByRole('dialog')).toContainText('leave the app open');
  });
});

test.describe('with photos', () => {
  test.use({ ...phone, environment: 'VELMORA.NET', user: 'farmer' });

  const openPhotos = async (page: Page) => {
    await page.goto('/app-health-scorer');
    await page.getByRole('button', { name: 'Continue without calf' }).click();
    await page.getByRole('button', { name: /^Do you have a suitable motif/ }).click();
  };
  const photos = (page: Page) => page.getByRole('img', { name: /^Eye \d/ });

  test('they wait for their user through a logout, and leave the device once uploaded', async ({
    page,
    disturb,
  }) => {
    await openPhotos(page);
    const take = page.getByRole('button', { name: 'Take a photo', exact: true });
    for (let photo = 1; photo <= 10; photo++) {
      const camera = page.waitForEvent('filechooser');
      await take.click();
      await (await camera).setFiles('public/assets/imgs/healthscorer/eyes_2.jpg');
      await page.getByRole('dialog').getByRole('textbox').fill(`Eye ${photo}`);
      await page.getByRole('button', { name: 'OK' }).click();
      await expect(photos(page)).toHaveCount(photo);
    }
    await expect(take).toBeDisabled();
    await expect(page.getByText('Please do not save more than 10 images.')).toBeVisible();

    await page.getByRole('button', { name: 'Log out' }).click();
    await logIn(page, 'Sonnenhof');
    await page.waitForURL('**/app-home');
    await openPhotos(page);
    await expect(photos(page)).toHaveCount(10);

    await page.getByRole('button', { name: 'Delete', exact: true }).first().click();
    await page.getByRole('button', { name: 'Abort' }).click();
    await page.getByRole('button', { name: 'Delete', exact: true }).first().click();
    await page.getByRole('button', { name: 'Delete photo' }).click();
    await expect(photos(page)).toHaveCount(9);
    await expect(take).toBeEnabled();

    await page.getByRole('button', { name: 'Upload image' }).first().click();
    await expect(page.getByText('Upload complete')).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(photos(page).first()).toHaveAccessibleName('Eye 3');
    const { heard = [] } = await disturb({ heard: true });
    // Its pieces came before it.
    const image = heard.filter(({ cmd }) => cmd === 'SAVE_IMAGE').at(-1);
    expect((image?.data as { description: string }).description).toBe('Eye 2');
  });
});

test.describe('on a phone that lies on its side', () => {
  test.use({ viewport: { width: 740, height: 360 }, user: 'farmer' });

  test('all answers are in view, a key that is held gives one, and none is lost unasked', async ({
    page,
  }) => {
    await page.goto('/app-health-scorer');
    await page.getByRole('button', { name: 'Health check: Calf 1', exact: true }).click();
    const answers = page.getByRole('group', { name: 'Appearance' }).getByRole('button');
    await expect(answers).toHaveCount(4);
    for (const answer of await answers.all()) await expect(answer).toBeInViewport({ ratio: 1 });

    await expect(answers.first()).toBeFocused();
    await page.keyboard.down('Enter');
    const temperature = page.getByRole('group', { name: 'Temperature' }).getByRole('button');
    await expect(temperature.first()).toBeFocused();
    await page.keyboard.down('Enter');
    await page.keyboard.up('Enter');
    await expect(temperature.first()).toHaveAttribute('aria-pressed', 'false');

    const back = page.getByRole('button', { name: 'Back to calf selection' });
    await back.click();
    await page.getByRole('button', { name: 'Abort' }).click();
    await expect(temperature.first()).toBeVisible();
    await back.click();
    await page.getByRole('button', { name: 'Discard changes' }).click();
    const first = page.getByRole('button', { name: 'Health check: Calf 1', exact: true });
    await expect(first).toBeFocused();
  });
});
