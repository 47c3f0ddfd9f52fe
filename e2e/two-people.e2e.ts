// Two people at one farm: what one has saved the other one overwrites only knowingly, also at the same moment.
import type { Browser, Page } from '@playwright/test';
import { expect, logIn, test } from './farm.ts';

test.use({ user: 'farmer' });

interface Form {
  address: string;
  /** Leads to the fields. */
  open: (page: Page) => Promise<unknown>;
  /**
   * A function, since a locator belongs to one page and the same field is needed on both.
   */
  field: (page: Page) => ReturnType<Page['locator']>;
  /** What each of them types, and how the question names it. */
  mine: string;
  /**
   * Has to differ from "mine", or there would be nothing to ask about.
   */
  theirs: string;
  name: string;
}

/**
 * The first one stands for the first entry of the list.
 */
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

/** Somebody else, in a browser of his own. */
async function openOther(browser: Browser, farm: string): Promise<Page> {
  // A context of its own shares neither cookies nor storage with the first user, so this one has
  // to log in separately.
  const context = await browser.newContext({ baseURL: farm });
  const other = await context.newPage();
  // Set up before the first page is opened, because the settings are read while it loads. The real
  // ones are fetched by the test itself, which the route does not catch, and passed on with only
  // the environment replaced.
  await other.route('**/settings.json', async (route) => {
    const settings = (await (await fetch(`${farm}settings.json`)).json()) as object;
    await route.fulfill({ json: { ...settings, environment: 'VELMORA.LOCAL' } });
  });
  await other.goto('/');
  await logIn(other);
  await other.waitForURL('**/app-home');
  return other;
}

// Goes through the question twice for each form: "Abort" must keep the entry and leave the other
// one's value saved, and only the second answer replaces it.
test('what somebody else has saved meanwhile is overwritten only knowingly', async ({
  page,
  browser,
  farm,
}) => {
  const other = await openOther(browser, farm);

  for (const { address, open, field, mine, theirs, name } of forms) {
    // Both open the form before either saves, so both start from the same old value.
    for (const one of [page, other]) {
      await one.goto(`/${address}`);
      await open(one);
    }
    await field(page).fill(mine);
    await field(other).fill(theirs);
    await other.getByRole('button', { name: 'Save', exact: true }).click();
    // The field closes once the other one's value is saved. Without this wait, the first user's
    // save might come first and nobody would be asked.
    await expect(field(other)).toHaveCount(0);

    await page.getByRole('button', { name: 'Save', exact: true }).click();
    const question = page.getByRole('dialog', { name: 'Changed by somebody else' });
    await expect(question).toContainText(name);
    // The question names one's own value first and the other one's second, for example 40 and then
    // 44.
    await expect(question.getByRole('definition')).toContainText([mine, theirs]);
    await question.getByRole('button', { name: 'Abort' }).click();
    // Still in edit with the entry intact, so it can be saved again, which asks again.
    await expect(field(page)).toHaveValue(mine);
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    await question.getByRole('button', { name: 'Replace it with mine' }).click();
    await expect(field(page)).toHaveCount(0);
  }
  await other.context().close();
});

/**
 * One thing that two users change at the same moment. Where they touch different fields, both
 * changes have to be there in the end, unless "replaces" says that the thing is saved whole.
 */
interface Pair {
  address: string;
  /** Leads to the fields. */
  open?: (page: Page) => Promise<unknown>;
  /** What each of them enters. */
  mine: Entries;
  theirs: Entries;
  /**
   * Its sendings are counted, and its first one is held back. It also names the test, so no two
   * pairs may have the same.
   */
  cmd: string;
  /** The button that saves it, "Save" where none is named. */
  save?: string;
  /** Whether that is what is wanted. */
  isAsked?: true;
  /** What the page shows of both in the end, where that is not in its fields. */
  shows?: readonly string[];
  /** What is saved whole, so that only the later entry stays: its user reads that. */
  replaces?: string;
}

/** By the name of the field: a text, or whether it is ticked afterwards. */
type Entries = Readonly<Record<string, string | boolean>>;

/**
 * Gives back a function that waits for its page, so that it can stand as "open" in a pair or be
 * called at once with a page.
 */
const press = (name: string | RegExp) => (page: Page) =>
  page.getByRole('button', { name, exact: true }).first().click();

/** Pages that change what there is. */
const pairs: readonly Pair[] = [
  {
    address: 'app-calf-list',
    // Its row has another number afterwards.
    open: async (page) => {
      await press('Action')(page);
      await press('Edit')(page);
      await page.locator('app-list-search').getByRole('textbox').fill('121300026');
      // The search needs a moment. Until the third row is gone there are several "Edit" buttons,
      // and the click below needs exactly one.
      await expect(page.getByRole('row', { name: '3', exact: true })).toHaveCount(0);
      await page.locator('.actions').getByRole('button', { name: 'Edit' }).click();
    },
    mine: { 'Age in days': '40' },
    theirs: { 'Calf number': '4711' },
    cmd: 'SET_CALF_values',
  },
  {
    address: 'user-settings-page',
    open: press('Access rights: helper'),
    mine: { 'Calendar: Manage': true },
    theirs: { 'Work instructions: Access': false },
    cmd: 'UPDATE_USER_ACCESS',
  },
  {
    address: 'general-settings-page',
    mine: { 'Month/Day/Year': true },
    theirs: { gal: true },
    cmd: 'SET_SETTINGS',
  },
  {
    address: 'user-settings-page',
    open: press(/^Edit: (helper|anna)$/),
    mine: { Username: 'anna' },
    theirs: { Email: 'anna@farm.example', 'Repeat email address': 'anna@farm.example' },
    cmd: 'UPDATE_USER',
  },
  {
    address: 'scalora-list',
    open: async (page) => {
      await page.getByRole('button', { name: '4711' }).click();
      await page.getByRole('rowgroup').getByRole('row').nth(1).click();
    },
    mine: { 'Weight (kg)': '123.4' },
    theirs: { 'Ear tag': 'DE 0999999999' },
    cmd: 'pj_api:weighing_edit',
  },
  {
    address: 'app-calf-list',
    // Something has to be searched for first; the name is then asked for when the filter is saved.
    open: async (page) => {
      await page.locator('app-list-search').getByRole('textbox').fill('1');
      await press('Save the filter')(page);
    },
    mine: { Name: 'Young' },
    theirs: { Name: 'Old' },
    cmd: 'SET_FILTER_SETTINGS',
    shows: ['Young', 'Old'],
  },
  {
    address: 'app-calf-feedingcurves',
    mine: { '1, Quantity': '3.5' },
    theirs: { '2, Quantity': '5' },
    cmd: 'SET_GROUP_graph',
    save: 'Saving feeding curve',
    isAsked: true,
    replaces: 'Daily quantity',
  },
  {
    address: 'app-pvn-settings-timer',
    open: press('Edit'),
    mine: { 'Temperature unit': '42' },
    theirs: { 'Estimated level': '120' },
    cmd: 'SET_pvn4_timer',
  },
  {
    address: 'app-pvn-settings-alerts',
    open: press('Edit'),
    mine: { Name: 'Cold milk' },
    theirs: { Limit: '31' },
    cmd: 'SET_pvn4_alarm_setting',
  },
  {
    address: 'app-pvn-settings-events-page',
    open: press('Edit'),
    mine: { Designation: 'Vet' },
    theirs: { Attention: true },
    cmd: 'SET_pvn4_event',
  },
  {
    address: 'app-boxes-list',
    // Rows are named by box and taxi, so the name picks box 3 of taxi 1 and no other box with that
    // number.
    open: async (page) => {
      await press('Action')(page);
      await press('Edit')(page);
      const row = page.getByRole('row', { name: '3, Taxi 1', exact: true });
      await row.getByRole('button', { name: 'Edit' }).click();
    },
    mine: { Age: '21' },
    theirs: { Curve: '4' },
    cmd: 'SET_pvn4_box',
  },
  {
    address: 'app-pvn-settings-dosings',
    open: press('Edit'),
    mine: { Quantity: '1.7' },
    theirs: { Quantity: '1.2' },
    cmd: 'SET_pvn4_dosing_level',
    replaces: 'Quantity',
  },
  {
    address: 'app-pvn-settings-curves',
    open: press('Edit'),
    mine: { '1, Quantity': '3.5' },
    theirs: { '2, Quantity': '5' },
    cmd: 'SET_pvn4_curves',
    replaces: 'Curve',
  },
];

/**
 * Finds a field by its name, whether it is a text, a box or a radio button. The last match wins,
 * since a dialog comes after the page that it covers.
 */
const fieldOf = (page: Page, name: string) => {
  // A table that lies under a dialog may have boxes of the same name, which nobody can tick.
  const isNamed = { name, exact: true, disabled: false } as const;
  return page
    .getByRole('textbox', isNamed)
    .or(page.getByRole('checkbox', isNamed))
    .or(page.getByRole('radio', isNamed))
    .last();
};

async function enter(page: Page, entries: Entries): Promise<void> {
  for (const [name, value] of Object.entries(entries)) {
    const field = fieldOf(page, name);
    // A click turns a box over instead of setting it. The value in a pair is therefore the state
    // after the click, and has to be the opposite of what is saved at the farm.
    if (typeof value === 'string') await field.fill(value);
    else await field.click();
  }
}

/**
 * The counterpart of "enter": reads the same names and values back, with boxes compared by their
 * state.
 */
async function expectEntries(page: Page, entries: Entries): Promise<void> {
  for (const [name, value] of Object.entries(entries)) {
    const field = expect(fieldOf(page, name));
    if (typeof value === 'string') await field.toHaveValue(value);
    else await field.toBeChecked({ checked: value });
  }
}

/**
 * Takes the last button of that name, for the same reason as with the fields.
 */
async function saveIn(page: Page, { save: name = 'Save', isAsked }: Pair): Promise<void> {
  await page.getByRole('button', { name, exact: true }).last().click();
  // The button below the question has the same name.
  if (isAsked) await page.getByRole('dialog').getByRole('button', { name, exact: true }).click();
}

// Makes a test of its own for each pair, so that one failing does not keep the others from
// running.
for (const pair of pairs) {
  const { address, open, mine, theirs, cmd, shows, replaces } = pair;
  test(`saved by both at the same moment: ${cmd}`, async ({ page, browser, farm, disturb }) => {
    // Used twice: to get both users to the fields, and at the end to load the page afresh for the
    // other one.
    const begin = async (one: Page) => {
      await one.goto(`/${address}`);
      await open?.(one);
    };
    // Counts how often the command has been sent by both users together.
    const sent = async () => {
      const { heard = [] } = await disturb({ heard: true });
      return heard.filter((command) => command['cmd'] === cmd).length;
    };
    const other = await openOther(browser, farm);
    await Promise.all([page, other].map(begin));
    await enter(page, mine);
    await enter(other, theirs);
    // The first one's change is done right after the second one's.
    await disturb({ mishaps: [{ cmd, nth: 1, after: cmd }] });
    await saveIn(page, pair);
    // The first command must be on its way before the second user saves, as the order decides
    // which of them is held back.
    await expect.poll(sent).toBe(1);
    await saveIn(other, pair);
    // Appears for the other user, whose change was done first and was then replaced by the one
    // held back.
    const news = page.getByRole('dialog', { name: 'Changed by somebody else' });
    if (replaces) await expect(news).toContainText(replaces);
    // Something saved whole is sent once by each, which makes 2. Otherwise one of the changes got
    // lost under the other and is sent once more, which makes 3.
    await expect.poll(sent).toBe(replaces ? 2 : 3);

    await begin(other);
    // With "replaces" the change that was done last stays: of 1.7 and 1.2 for a dosing level it is
    // 1.7, the first user's. Without it the fields of both are expected, and no name occurs on
    // both sides.
    if (!shows) await expectEntries(other, replaces ? mine : { ...mine, ...theirs });
    for (const text of shows ?? []) {
      await expect(other.getByText(text, { exact: true })).toBeVisible();
    }
    // The browser outlives a single test, so a context opened by hand has to be closed by hand.
    await other.context().close();
  });
}
