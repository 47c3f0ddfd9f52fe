// Two people at one farm: what one has saved the other one overwrites only knowingly.
import type { Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

test.use({ user: 'farmer' });

interface Form {
  address: string;
  /** Leads to the fields. */
  open: (page: Page) => Promise<unknown>;
  field: (page: Page) => ReturnType<Page['locator']>;
  /** What each of them types, and how the question names it. */
  mine: string;
  theirs: string;
  name: string;
}

const pencil = (page: Page) => page.getByRole('button', { name: 'Edit', exact: true }).first();

const forms: readonly Form[] = [
  {
    address: 'app-calf-list',
    open: async (page) => {
      await page.getByRole('button', { name: 'Action', exact: true }).click();
      await page.getByRole('button', { name: 'Edit', exact: true }).click();
      await page
        .getByRole('row', { name: '2', exact: true })
        .getByRole('button', { name: 'Edit' })
        .click();
    },
    field: (page) => page.getByPlaceholder('Age in days'),
    mine: '40',
    theirs: '44',
    name: 'Age in days',
  },
  {
    address: 'app-pvn-settings-dosings',
    open: (page) => pencil(page).click(),
    field: (page) => page.getByRole('textbox', { name: 'Quantity' }),
    mine: '1.7',
    theirs: '1.2',
    name: 'Quantity',
  },
];

test('what somebody else has saved meanwhile is overwritten only knowingly', async ({
  page,
  browser,
  farm,
}) => {
  const context = await browser.newContext({ baseURL: farm });
  const other = await context.newPage();
  await other.route('**/settings.json', async (route) => {
    const settings = (await (await fetch(`${farm}settings.json`)).json()) as object;
    await route.fulfill({ json: { ...settings, environment: 'VELMORA.LOCAL' } });
  });
  await other.goto('/');
  await logIn(other);
  await other.waitForURL('**/app-home');

  for (const { address, open, field, mine, theirs, name } of forms) {
    for (const one of [page, other]) {
      await one.goto(`/${address}`);
      await open(one);
    }
    await field(page).fill(mine);
    await field(other).fill(theirs);
    await other.getByRole('button', { name: 'Save', exact: true }).click();
    await expect(field(other)).toHaveCount(0);

    await page.getByRole('button', { name: 'Save', exact: true }).click();
    const question = page.getByRole('dialog', { name: 'Changed by somebody else' });
    await expect(question).toContainText(name);
    await expect(question.getByRole('definition')).toContainText([mine, theirs]);
    await question.getByRole('button', { name: 'Abort' }).click();
    await expect(field(page)).toHaveValue(mine);
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await question.getByRole('button', { name: 'Replace it with mine' }).click();
    await expect(field(page)).toHaveCount(0);
  }
  await context.close();
});
