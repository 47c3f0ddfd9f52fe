// Who works on the farm, and what each may do.
import { expect, logIn, test } from './farm.ts';

test.use({ user: 'farmer' });

test('a new helper may look but not change, until his rights say otherwise', async ({
  page,
  browser,
  farm,
  disturb,
}) => {
  await page.goto('/user-settings-page');
  await page.getByRole('button', { name: 'Add user', exact: true }).click();
  const dialog = page.getByRole('dialog');
  const entries = {
    Username: 'milker',
    Password: 'secret',
    'Repeat password': 'secret',
    Email: 'milker@farm.example',
    'Repeat email address': 'milker@farm.example',
  };
  for (const [label, entry] of Object.entries(entries)) {
    await dialog.getByLabel(label, { exact: true }).fill(entry);
  }
  const save = dialog.getByRole('button', { name: 'Save', exact: true });
  await save.click();
  await expect(page.getByRole('rowheader', { name: 'milker', exact: true })).toBeVisible();

  const context = await browser.newContext({ baseURL: farm });
  const helper = await context.newPage();
  await helper.goto('/');
  await logIn(helper, undefined, 'milker', 'secret');
  await helper.getByRole('button', { name: 'Yes', exact: true }).click();
  await helper.waitForURL('**/app-home');
  await helper.goto('/app-calf-list');
  const calendar = helper.getByRole('navigation').getByRole('button', { name: 'Calendar' });
  const action = helper.getByRole('button', { name: 'Action', exact: true });
  await expect(calendar).toBeVisible();
  await expect(action).toBeDisabled();

  await page.getByRole('button', { name: 'Access rights: milker', exact: true }).click();
  await dialog.getByRole('button', { name: 'Feeder', exact: true }).click();
  await dialog.getByRole('checkbox', { name: 'Calf list: Manage', exact: true }).click();
  await dialog.getByRole('checkbox', { name: 'Calendar: Access', exact: true }).click();
  await disturb({ mishaps: [{ cmd: 'UPDATE_USER_ACCESS', nth: 1, refuse: true }] });
  await save.click();
  await expect(dialog.getByRole('alert')).toBeVisible();
  await expect(calendar).toBeVisible();
  await save.click();
  await expect(dialog).toHaveCount(0);
  await expect(action).toBeEnabled();
  await expect(calendar).toHaveCount(0);
  await context.close();
});

test('whoever loses the right to a page that he is filling reads why before he is asked', async ({
  page,
  disturb,
}) => {
  await page.goto('/velnet-registration-settings-page');
  await page.getByLabel('Description of the farm server').fill('Above the');
  const none = { access: 'none', manage: 'none' };
  const data = { settings: { ...none, settings_velmora_net_registration: none } };
  await disturb({ say: JSON.stringify({ cmd: 'GET_USER_ACCESS', data }) });
  const dialog = page.getByRole('dialog');
  await expect(dialog).toContainText('You may no longer open this page.');
  await dialog.getByRole('button', { name: 'OK', exact: true }).click();
  await dialog.getByRole('button', { name: 'Discard changes', exact: true }).click();
  await page.waitForURL('**/app-home');
});

test('whoever loses the right to change calves while he does reads why, and goes back to the list', async ({
  page,
  disturb,
}) => {
  await page.setViewportSize({ width: 360, height: 740 });
  await page.goto('/app-calf-list');
  await page.getByRole('button', { name: 'Action', exact: true }).click();
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  const row = page.getByRole('row', { name: '2', exact: true });
  await row.getByRole('button', { name: 'Edit' }).click();
  await page.getByPlaceholder('Age in days').fill('40');
  const granted = { access: 'granted', manage: 'granted' };
  const data = { feeder: { ...granted, feeder_calf_list: { access: 'granted', manage: 'none' } } };
  await disturb({ say: JSON.stringify({ cmd: 'GET_USER_ACCESS', data }) });

  const dialog = page.getByRole('dialog');
  await expect(dialog.last()).toContainText('You may no longer change anything here.');
  await dialog.getByRole('button', { name: 'OK', exact: true }).click();
  await dialog.last().getByRole('button', { name: 'Abort', exact: true }).click();
  await expect(page.getByPlaceholder('Age in days')).toHaveValue('40');
  await dialog.getByRole('button', { name: 'Abort', exact: true }).click();
  await expect(dialog).toHaveCount(0);
  await expect(row.getByRole('button', { name: 'Edit' })).toHaveCount(0);
});
