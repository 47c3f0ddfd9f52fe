// The health check in two levels: what one agrees to before, and what the farm does about each finding.
import type { Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

/**
 * Walks through the configuration of the health check, first as somebody who still has to accept
 * the notice of use, then as a farmer who sets the actions for a finding. The last test leaves a
 * check unsent, logs out and in again, and counts what the farm has heard. Refusals are switched
 * on through disturb just before the step they are meant for, and taken back before the next try.
 */
const openConfigurator = async (page: Page) => {
  await page.getByRole('button', { name: 'Health check' }).click();
  await page.getByRole('button', { name: 'Configuration' }).click();
};

test.describe('who has not agreed yet', () => {
  test.use({ user: 'developer' });

  test('reads the notice of use on each page of the health check until he accepts it', async ({
    page,
  }) => {
    await openConfigurator(page);
    // A locator looks anew each time it is used, so this one also finds the notice when it comes
    // up again later.
    const notice = page.getByRole('dialog');
    await expect(notice).toContainText('does not replace the examination');
    // Escape is no answer: the notice must still be there for Deny on the next line.
    await page.keyboard.press('Escape');
    await notice.getByRole('button', { name: 'Deny' }).click();
    await page.waitForURL('**/app-home');

    await page.getByRole('button', { name: 'Configuration' }).click();
    await notice.getByRole('button', { name: 'Accept' }).click();
    await expect(notice).toHaveCount(0);
    // Having accepted must outlast the login, so the same user logs out and comes again.
    await page.getByRole('button', { name: 'Log out' }).click();
    await logIn(page, undefined, 'developer');
    await page.waitForURL('**/app-home');
    await page.getByRole('button', { name: 'Configuration' }).click();
    // Wait for the content first. On a page still empty the count of 0 below would hold without
    // meaning anything.
    await expect(page.getByText('Severe diarrhoea with dehydration')).toBeVisible();
    await expect(notice).toHaveCount(0);
  });
});

test.describe('a farmer', () => {
  test.use({ user: 'farmer' });

  test('lays down what is done about a finding, and keeps it when the farm server refuses', async ({
    page,
    disturb,
  }) => {
    await openConfigurator(page);
    const finding = page.getByRole('listitem').filter({ hasText: 'Light diarrhoea' });
    await expect(finding).toContainText('Give electrolytes');
    await finding.getByRole('button', { name: /^Edit/ }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('checkbox', { name: 'Fresh bedding' }).click();
    await dialog.getByLabel('New action').fill('Warm the calf');
    await page.keyboard.press('Enter');
    // An action just written is added and ticked at once.
    await expect(dialog.getByRole('checkbox', { name: 'Warm the calf' })).toBeChecked();

    await disturb({ mishaps: [{ cmd: 'SET_HEALTHSCORER_SETTINGS', refuse: true }] });
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Not saved')).toBeVisible();
    // Refused by the farm, the new action still stands on the page, so the second Save needs no
    // new input.
    await expect(finding).toContainText('Warm the calf');
    await disturb({ calm: true });
    await page.getByRole('button', { name: 'Save' }).click();
    // Without exact this would also match "Not saved", as text is otherwise found in part and in
    // any case.
    await expect(page.getByText('Saved', { exact: true })).toBeVisible();

    await page.reload();
    // After the reload nothing is left of the page's own state. A list of texts checks number and
    // order as well: the new action comes last.
    await expect(finding.getByRole('listitem')).toHaveText([
      'Give electrolytes',
      'Fresh bedding',
      'Warm the calf',
    ]);
  });

  test('is told of a check that waits before he logs out, and it goes to the farm from any page', async ({
    page,
    disturb,
  }) => {
    const press = (name: string) => page.getByRole('button', { name }).last().click();
    await page.goto('/app-health-scorer-v2');
    await press('Judge calf: DE 0121300143');
    // Set before the last answer, so that the very first sending is refused.
    await disturb({ mishaps: [{ cmd: 'SYNC_LIFE_IDS', refuse: true }] });
    for (const answer of ['Attentive', 'Calm', 'Firm', 'Yes']) await press(answer);
    await expect(page.getByText('Not on the farm yet')).toBeVisible();
    await press('All right');

    await press('Log out');
    await expect(page.getByRole('dialog')).toContainText('stay on this device');
    // The dialog has a button of the same name as the one that opened it; press takes the last
    // match.
    await press('Log out');
    await page.waitForURL('**/app-login-dialog');
    await disturb({ calm: true });
    await page.reload();
    await logIn(page);
    await page.waitForURL('**/app-home');
    const sent = async () =>
      (await disturb({ heard: true })).heard?.filter(({ cmd }) => cmd === 'SYNC_LIFE_IDS').length;
    // One sending was refused before the logout, the second follows the new login. The health
    // check is not opened in between, so the home page is enough to send it.
    await expect.poll(sent).toBe(2);
  });
});
