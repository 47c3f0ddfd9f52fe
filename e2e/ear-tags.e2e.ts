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
});
