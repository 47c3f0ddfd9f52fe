// What people meet first, and every morning after: login, registration, start page and demo.
import { expect, logIn, test } from './farm.ts';

const phone = { width: 360, height: 740 };
const laptop = { width: 1366, height: 768 };

for (const [device, viewport] of Object.entries({ phone, laptop })) {
  test.describe(`on a ${device}`, () => {
    test.use({ viewport });

    test('the morning look shows the feeder in alarm and the calf that did not drink', async ({
      page,
      disturb,
    }) => {
      const { feeders } = await disturb({ names: true });
      const problem = { source: 'MIXER', identifier: 1, label: 'farm_lid_open', icon: 'lid_open' };
      const data = { status: 5, status_by_source: { FEEDER: 5 }, problems: { 5: [problem] } };
      const only = { feeder: String(feeders?.[2]?.['feeder']) };
      await disturb({ mishaps: [{ cmd: 'GET_SYSTEM_STATUS', only, refuse: { data } }] });

      await page.goto('/');
      await logIn(page, undefined, 'farmer', 'wrong');
      await expect(page.getByRole('alert')).toContainText('Wrong password');
      await logIn(page);
      const feeder = page.getByRole('button', { name: /^Drovik 2/ });
      await expect(feeder).toBeInViewport();
      await expect(feeder).toContainText('Mixer 1: The lid of the powder container is open');
      await feeder.click();
      const parts = page.getByRole('listitem').filter({ has: feeder }).getByRole('listitem');
      await expect(parts.filter({ hasText: 'Mixer 1' })).toBeVisible();

      await page.getByRole('button', { name: 'Information' }).click();
      await expect(page.getByText('No calf is being fed')).toBeVisible();
      await page.getByRole('button', { name: 'Information' }).click();

      // Late in the day others are newer.
      for (const kind of ['Critical error', 'Warning', 'Note', 'System message']) {
        await page.getByRole('button', { name: kind, exact: true }).click();
      }
      const calf = page.getByRole('button', { name: /Calf \d+ has drunk too little/ }).first();
      const unread = calf.getByLabel('Unread');
      await expect(calf).toBeVisible();
      const before = await unread.count();
      await calf.click();
      await expect(unread).toHaveCount(1 - before);
      await page.getByRole('button', { name: 'All messages read' }).click();
      await expect(page.getByLabel('Unread')).toHaveCount(0);
    });

    test.describe('at the cloud', () => {
      test.use({ environment: 'VELMORA.NET' });

      test('an app that is too old asks for its update', async ({ page }) => {
        await page.route('**/settings.json', (route) =>
          route.fulfill({ json: { environment: 'VELMORA.NET', app_version: '1.4.0' } }),
        );
        await page.goto('/');
        await logIn(page, 'Sonnenhof');
        await expect(page.getByRole('alert')).toContainText('Your version is outdated');
      });

      test('who has forgotten his password gets a mail', async ({ page }) => {
        await page.goto('/');
        await page.getByRole('button', { name: 'Forgot your password?' }).click();
        // The login has fields of the same names, and goes a moment after the press.
        await expect(page.getByRole('heading', { name: 'Recover password' })).toBeVisible();
        await page.getByLabel('Farm').fill('Sonnenhof');
        await page.getByLabel('Username').fill('nobody');
        await page.getByRole('button', { name: 'Submit' }).click();
        await expect(page.getByRole('alert')).toContainText('Wrong password and/or user name');
        await page.getByLabel('Username').fill('farmer');
        await page.getByRole('button', { name: 'Submit' }).click();
        await expect(page.getByText('An email has been sent')).toBeVisible();
        await page.getByRole('button', { name: 'Back' }).click();
        await expect(page.getByLabel('Password')).toBeVisible();
      });

      test('a new farm registers, and its farmer logs in', async ({ page, disturb }) => {
        const farm = `Neuhof ${device} ${test.info().repeatEachIndex}`;
        await page.goto('/');
        await page.getByRole('button', { name: 'Registration' }).click();
        await page.getByRole('button', { name: 'English' }).click();
        await expect(page.getByText(/00:59:5\d/)).toBeVisible();
        await disturb({ advance: 10 });

        const field = (label: string) => page.getByLabel(label, { exact: true });
        await field('Farm').fill('Sonnenhof');
        await expect(page.getByText('This farm name has already been allocated.')).toBeVisible();
        await field('Farm').fill(farm);
        await field('Username').fill('anna');
        for (const label of ['Password', 'Repeat password']) await field(label).fill('secret');
        for (const label of ['Email', 'Repeat email address']) await field(label).fill('a@b.de');
        await page.getByRole('button', { name: 'Register farm' }).click();
        await page.getByRole('button', { name: 'To login' }).click();

        await logIn(page, farm, 'anna', 'secret');
        await page.getByRole('button', { name: 'Yes' }).click();
        await expect(page.getByRole('heading', { name: 'Home page' })).toBeVisible();
      });

      test('the demo farm can be looked at and left', async ({ page }) => {
        await page.goto('/');
        await page.getByRole('button', { name: 'Velmora Demo' }).click();
        await page.getByRole('button', { name: 'English' }).click();
        await expect(page.getByRole('heading', { name: 'Drovik - Status' })).toBeVisible();
        await expect(page.getByText(/Today \d\d:/).first()).toBeVisible();
        await expect(page.locator('app-pvn-next-tasks')).toContainText('05:30');
        await page.getByRole('button', { name: 'Log out' }).click();
        await expect(page.getByLabel('Password')).toBeVisible();
      });

      test('service staff comes in by the token in the address', async ({ page }) => {
        await page.goto('/?service_connection_token=service');
        await expect(page.getByRole('heading', { name: 'Home page' })).toBeVisible();
        await expect(page).not.toHaveURL(/token/);
      });
    });
  });
}
