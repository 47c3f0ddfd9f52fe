// The farm's machines, its place in the cloud and its links to other programs.
import { expect, logIn, test } from './farm.ts';

test.use({ user: 'farmer' });

test.describe('through the cloud', () => {
  test.use({ environment: 'VELMORA.NET' });

  test('a scale joins the farm by its code, gets a name and leaves again', async ({
    page,
    disturb,
  }) => {
    await page.goto('/devices-settings-page');
    await page.getByRole('button', { name: 'Add machine' }).click();
    await page.getByRole('dialog').getByRole('button', { name: 'Scalora' }).click();
    const code = page.locator('.code');
    await expect(code).toHaveText(/^\w{6}$/);
    await disturb({ advance: 30 });
    await expect(code).toBeHidden();

    await page.locator('summary', { hasText: 'Scalora' }).click();
    const added = page.getByRole('row').filter({ hasNotText: /4711|4712/ });
    await added.getByRole('button', { name: /^Edit/ }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('textbox').fill('Scale at the gate');
    // The key goes to the field alone, not to the button that opens the dialog.
    await dialog.getByRole('textbox').press('Enter');
    const named = page.getByRole('row', { name: /Scale at the gate/ });
    await named.getByRole('button', { name: /^Delete/ }).click();
    await dialog.getByRole('button', { name: 'Delete' }).click();
    await expect(named).toHaveCount(0);
  });
});

test('a milk taxi in reach is paired with the farm server', async ({ page }) => {
  await page.goto('/devices-settings-page');
  await page.getByRole('button', { name: 'Add machine' }).click();
  const dialog = page.getByRole('dialog', { name: 'Pair machine' });
  await dialog.getByLabel('Serial number').fill('250017');
  await dialog.getByRole('button', { name: 'Add taxi' }).first().click();
  await expect(dialog.getByText('The machine was added.')).toBeVisible();
  await dialog.getByRole('button', { name: 'OK' }).click();
  await page.locator('summary', { hasText: 'Pelvano' }).click();
  await expect(page.getByRole('row', { name: /250017/ })).toContainText('Online');
});

test('the farm server leaves its farm, and comes back with a code from the cloud', async ({
  page,
  browser,
  farm,
}) => {
  await page.goto('/velnet-registration-settings-page');
  const leave = page.getByRole('button', { name: 'Take it off the farm' });
  await leave.click();
  await page.getByRole('dialog').getByRole('button', { name: 'Take it off the farm' }).click();
  await expect(page.getByLabel('Registration code')).toBeVisible();

  // Somebody else looks at the same farm through the cloud.
  const cloud = await browser.newPage({ baseURL: farm });
  await cloud.route('**/settings.json', async (route) => {
    const settings = (await (await route.fetch()).json()) as object;
    await route.fulfill({ json: { ...settings, environment: 'VELMORA.NET' } });
  });
  await cloud.goto('/');
  await logIn(cloud, 'Sonnenhof');
  await cloud.waitForURL('**/app-home');
  await cloud.goto('/devices-settings-page');
  await cloud.getByRole('button', { name: 'Add machine' }).click();
  await cloud.getByRole('dialog').getByRole('button', { name: 'Velmora' }).click();
  const code = cloud.locator('.code');
  await expect(code).toBeVisible();

  await page.getByLabel('Registration code').fill(await code.innerText());
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(leave).toBeVisible();
  await expect(code).toBeHidden();
  await cloud.close();
});

test('a new token takes the place of the one that a program has', async ({ page }) => {
  await page.goto('/velmora-link-settings-page');
  const token = page.locator('code').first();
  const before = await token.innerText();
  await page.getByRole('button', { name: 'Generate token: Velmora Link' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Next' }).click();
  await expect(token).not.toHaveText(before);
  await expect(token).toHaveText(/^\w{32}$/);
});
