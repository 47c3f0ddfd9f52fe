// Two people at one farm: what one has saved the other one overwrites only knowingly.
import type { Browser, Page } from '@playwright/test';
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

async function openCalf(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Action', exact: true }).click();
  await page.getByRole('button', { name: 'Edit', exact: true }).click();
  const row = page.getByRole('row', { name: '2', exact: true });
  await row.getByRole('button', { name: 'Edit' }).click();
}

const forms: readonly Form[] = [
  {
    address: 'app-calf-list',
    open: openCalf,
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

/** Somebody else, in a browser of his own. */
async function openOther(browser: Browser, farm: string): Promise<Page> {
  const context = await browser.newContext({ baseURL: farm });
  const other = await context.newPage();
  await other.route('**/settings.json', async (route) => {
    const settings = (await (await fetch(`${farm}settings.json`)).json()) as object;
    await route.fulfill({ json: { ...settings, environment: 'VELMORA.LOCAL' } });
  });
  await other.goto('/');
  await logIn(other);
  await other.waitForURL('**/app-home');
  return other;
}

test('what somebody else has saved meanwhile is overwritten only knowingly', async ({
  page,
  browser,
  farm,
}) => {
  const other = await openOther(browser, farm);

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
  await other.context().close();
});

interface Pair {
  address: string;
  open: (page: Page) => Promise<unknown>;
  /** What each of them changes. */
  mine: (page: Page) => Promise<unknown>;
  theirs: (page: Page) => Promise<unknown>;
  cmd: string;
  /** What the farm gets in the end. */
  both: Record<string, unknown>;
}

const tick = (page: Page, name: string) => page.getByRole('checkbox', { name }).click();

const pairs: readonly Pair[] = [
  {
    address: 'app-calf-list',
    open: openCalf,
    mine: (page) => page.getByPlaceholder('Age in days').fill('40'),
    theirs: (page) => page.getByPlaceholder('Calf number').fill('4711'),
    cmd: 'SET_CALF_values',
    both: { CALF_age: 40, CALF_number: 4711 },
  },
  {
    address: 'user-settings-page',
    open: (page) => page.getByRole('button', { name: 'Access rights: helper' }).click(),
    mine: (page) => tick(page, 'Calendar: Manage'),
    theirs: (page) => tick(page, 'Work instructions: Access'),
    cmd: 'UPDATE_USER_ACCESS',
    both: { user_access: { calendar: { manage: 'granted' }, sop: { access: 'none' } } },
  },
];

test('whatever two people save at the same moment the farm has in the end', async ({
  page,
  browser,
  farm,
  disturb,
}) => {
  const other = await openOther(browser, farm);
  for (const { address, open, mine, theirs, cmd, both } of pairs) {
    const heard = async () => {
      const { heard = [] } = await disturb({ heard: true });
      return heard.filter((command) => command['cmd'] === cmd).map(({ data }) => data);
    };
    for (const one of [page, other]) {
      await one.goto(`/${address}`);
      await open(one);
    }
    await mine(page);
    await theirs(other);
    // Both answers follow one another at once.
    await disturb({ mishaps: [{ cmd, nth: 1, after: cmd }] });
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await expect.poll(heard).toHaveLength(1);
    await other.getByRole('button', { name: 'Save', exact: true }).click();
    await expect.poll(async () => (await heard())[2]).toMatchObject(both);
  }
  await other.context().close();
});
