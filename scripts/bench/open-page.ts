// Logs a user in and goes to one of the app's pages.
import type { Page } from '@playwright/test';

export async function openPage(page: Page, address: string, user: string, path: string) {
  await page.goto(address);
  for (const label of ['Username', 'Password']) {
    await page.getByLabel(label).filter({ visible: true }).fill(user);
  }
  await page.getByRole('button', { name: 'Login', exact: true }).click();
  await page.waitForURL('**/app-home');
  await goTo(page, path);
}

/** Without loading the app again. */
export const goTo = (page: Page, path: string) =>
  page.evaluate((target) => {
    history.pushState({}, '', target);
    dispatchEvent(new PopStateEvent('popstate'));
  }, path);
