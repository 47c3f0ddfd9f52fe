// The ear tags of a farm: entered, given to calves and boxes, taken off again, deleted.
import { expect, test } from './farm.ts';

test.use({ user: 'farmer', viewport: { width: 360, height: 740 } });

test('ear tags come by hand, go to a calf and a box, and free ones are deleted', async ({
  page,
  disturb,
}) => {
  const dialog = page.getByRole('dialog').last();
  const press = (name: string) => dialog.getByRole('button', { name }).click();
  const tag = (name: string) => page.getByRole('row', { name });
  const add = async (digits: string) => {
    await page.getByRole('button', { name: 'Add ear tag' }).click();
    await dialog.getByRole('textbox', { name: 'Digits' }).fill(digits);
    await press('Save');
    await expect(dialog).toBeHidden();
  };

  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Ear tags', exact: true }).click();
  await page.getByRole('button', { name: 'Manage ear tags' }).click();

  await add('0000000017');
  await add('0000000018');
  await add('0000000019');
  // The newest have the lowest numbers here.
  await page.getByRole('columnheader', { name: 'Ear tag' }).click();

  await tag('DE 0000000017').click();
  await press('Give to a calf');
  await disturb({ mishaps: [{ cmd: 'SET_CALF_lom', nth: 1, refuse: true }] });
  await press('Calf 1');
  await expect(dialog).toContainText('The change was not saved.');
  await press('OK');
  await press('Calf 1');
  await expect(dialog).toBeHidden();
  await expect(tag('DE 0000000017')).toHaveText(/0017\s*1\s*$/);

  await tag('DE 0000000017').click();
  await press('Take off the calf');
  await expect(tag('DE 0000000017')).toHaveText(/0017\s*$/);

  await tag('DE 0000000018').click();
  await press('Put into a box');
  await dialog.getByPlaceholder('No.').fill('16');
  await press('Box 16');
  await expect(dialog).toContainText('The pen is activated for this operation.');
  await press('Yes');
  await expect(tag('DE 0000000018')).toHaveText(/0018\s*16\s*$/);

  await tag('DE 0000000019').click();
  await press('Delete');
  await expect(tag('DE 0000000019')).toBeHidden();

  // Somebody else is quicker.
  await tag('DE 0000000017').click();
  await expect(dialog).toContainText('Give to a calf');
  const data = { LifeId: '276000000000017', AvailableForAssignment: false };
  await disturb({ say: JSON.stringify({ event_type: 'EVENT_ASSIGNABLE_LIFE_ID', data }) });
  await expect(page.locator('[role=row]', { hasText: 'DE 0000000017' })).toHaveCount(0);
  await press('Give to a calf');
  await expect(dialog).toContainText('has changed or deleted “DE 0000000017”');
});

test('a file of ear tags is imported once its mistakes are out of it', async ({ page }) => {
  const dialog = page.getByRole('dialog').last();
  const press = (name: string | RegExp) => dialog.getByRole('button', { name }).click();
  const [one, two, three] = [21, 22, 23].map((at) => `DE 00000000${at}`);
  const lines = ['Ear tag;Box', `${one};5`, `${two};1000`, `${one};6`, `${three};6`, ''];

  await page.goto('/app-manage-life-ids-page');
  await page.getByRole('button', { name: 'Import' }).click();
  await dialog.locator('input[type=file]').setInputFiles({
    name: 'tags.csv',
    mimeType: 'text/csv',
    buffer: Buffer.from(lines.join('\r\n')),
  });
  await press('OK');
  await press('Add machine');
  await press('Taxi 1');

  await expect(dialog.getByRole('row', { name: two })).toContainText('1 to 999');
  await expect(dialog.getByRole('alert')).toContainText('Line 1: This is no valid ear tag.');
  for (const tag of ['Ear tag', two, one]) await press(`Delete: ${tag}`);
  await press('Import');
  await expect(dialog).toContainText('2 of 2 lines saved.');
  await press('OK');

  await page.getByPlaceholder('Ear tag').fill('DE 000000002');
  await expect(page.getByRole('row', { name: one })).toHaveText(/\d1\s*5\s*$/);
  await expect(page.getByRole('row', { name: three })).toHaveText(/\d3\s*6\s*$/);
});
