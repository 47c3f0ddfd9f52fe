// Draws a table in all windows that people have on one sheet: `npm run sheet archive`, or
// `npm run sheet -- --language de` for all tables in German. Each window says how much it shows.
import { mkdirSync } from 'node:fs';
import { parseArgs } from 'node:util';
import type { Browser, Page } from '@playwright/test';
import { newSettings } from '../farm/areas/settings/settings.ts';
import { launchChromium } from './chromium.ts';
import { startFarm, wish } from './farm.ts';
import { goTo, openPage } from './bench/open-page.ts';
import { allLanguages, writeLabels } from './labels.ts';
import { ended, start } from './tools.ts';

/**
 * Positionals are names of tables; with none, all are drawn. An option that is not listed here
 * makes parseArgs throw.
 */
const { values, positionals } = parseArgs({
  allowPositionals: true,
  options: { language: { type: 'string', default: 'en' } },
});
/**
 * For a language that is not there this is empty, so each lookup below has to cope with undefined.
 */
const labels = allLanguages()[values.language] ?? {};

/** The tabs of a page, of which some open a list. */
const tab = async (page: Page, place: number, entry?: string) => {
  // Places count from 0, so 1 is the second tab. Hidden tabs are left out before counting.
  await page.locator('app-tab-menu button.tab:visible').nth(place).click();
  const name = labels[entry ?? ''];
  // Without a label for the entry, the click on the tab is all that happens.
  if (name) await page.getByRole('button', { name, exact: true }).last().click();
};

/**
 * What draw() needs to reach a table: it goes to the path, runs begin, and only then waits for
 * rows.
 */
interface Table {
  path: string;
  /** What somebody does before he reads it. */
  begin?: (page: Page) => Promise<unknown>;
}

/**
 * The keys are the names for the command line and also go into the file names of the sheets.
 */
const tables: Record<string, Table> = {
  calves: { path: '/app-calf-list' },
  edit: {
    path: '/app-calf-list',
    async begin(page) {
      await tab(page, 1, 'edit');
      // A narrow row has no fields: they open in a dialog over the table.
      const isNarrow = (page.viewportSize()?.width ?? 0) < 800;
      // Of the windows below, only laptop and screen are wide enough for this click; the tablet
      // with its 768 counts as narrow.
      if (!isNarrow) await page.locator('.actions button').nth(1).click();
    },
  },
  'edit-several': {
    path: '/app-calf-list',
    async begin(page) {
      await tab(page, 1, 'multi_edit');
      // Counted from 0, so the second and third fields are ticked.
      for (const row of [1, 2]) await page.locator('.start input').nth(row).click();
    },
  },
  boxes: { path: '/app-boxes-list' },
  'box-milk': {
    path: '/app-boxes-list',
    begin: (page) =>
      page.getByRole('button', { name: labels['next_column_page'], exact: true }).first().click(),
  },
  'edit-box': {
    path: '/app-boxes-list',
    async begin(page) {
      await tab(page, 2, 'edit');
      const isNarrow = (page.viewportSize()?.width ?? 0) < 800;
      if (!isNarrow) await page.locator('.actions button').nth(1).click();
    },
  },
  'box-note': {
    path: '/app-boxes-list',
    async begin(page) {
      await tab(page, 1, 'new_note');
      // The dialog is answered with its last button first, and the rows are picked after that.
      await page.getByRole('dialog').getByRole('button').last().click();
      for (const row of [1, 2]) await page.locator('.td-edit_mode input').nth(row).click();
    },
  },
  archive: { path: '/app-calf-list', begin: (page) => tab(page, 3) },
  'ear-tags': { path: '/app-manage-life-ids-page' },
  weighings: { path: '/scalora-list' },
  'weighed-calves': { path: '/scalora-calf-list' },
  months: {
    path: '/scalora-analysis',
    async begin(page) {
      // The limit is 768 here and not 800 as above: a tablet of exactly 768 is no phone, while a
      // phone on its side with 740 is one.
      const isPhone = (page.viewportSize()?.width ?? 0) < 768;
      if (isPhone) await page.locator('app-ov-select-pp').getByRole('button').click();
      await page
        .getByText(labels['table'] ?? '', { exact: true })
        .last()
        .click();
    },
  },
};

/**
 * Within this module the name hides the browser's own Window type. The act runs after the table's
 * begin, once rows are there.
 */
interface Window {
  name: string;
  size: [width: number, height: number];
  act?: (page: Page) => Promise<unknown>;
}

/** Some lists keep them folded away on phones. */
async function openFilters(page: Page) {
  const button = page.getByRole('button', { name: labels['filter'], exact: true });
  // Clicks only when the button says it is not pressed. A second click would fold open filters
  // away again.
  if ((await button.getAttribute('aria-pressed')) === 'false') await button.click();
}

/**
 * The type keeps this a pair; without it TypeScript would infer number[], which does not fit size.
 */
const upright: Window['size'] = [360, 740];
/**
 * Figures stand on the sheet in this order. All windows of a table share one farm, so what an
 * earlier one changes there can show in a later one.
 */
const windows: readonly Window[] = [
  { name: 'phone', size: upright },
  {
    name: 'phone, three filters',
    size: upright,
    async act(page) {
      await openFilters(page);
      const add = page.locator('app-list-search .filter').first().getByRole('button').first();
      for (let row = 0; row < 2; row++) await add.click();
    },
  },
  {
    name: 'phone, keyboard open',
    size: [360, 440],
    async act(page) {
      await openFilters(page);
      // Dates are picked.
      const field = page.locator('app-list-search input:not([readonly])').first();
      // isVisible() answers at once instead of waiting, so a table without such a field is drawn
      // as it is.
      if (await field.isVisible()) await field.fill('1');
    },
  },
  { name: 'small phone', size: [320, 568] },
  { name: 'phone on its side', size: [740, 360] },
  { name: 'tablet', size: [768, 1024] },
  {
    name: 'tablet, menu closed',
    size: [768, 1024],
    act: (page) => page.locator('app-header button').first().click(),
  },
  { name: 'laptop', size: [1366, 768] },
  { name: 'screen', size: [1920, 1080] },
];

/** How many rows and columns can be read without moving anything. */
const countInView = (page: Page) =>
  page.evaluate(() => {
    // This function runs in the page, so it can't use variables of this script such as labels.
    const area = document.querySelector('.area')?.getBoundingClientRect();
    const rows = [...document.querySelectorAll('.area [role=row]')].filter((row) => {
      const { top, bottom } = row.getBoundingClientRect();
      // The area may reach below the window, so the nearer of the two ends counts. With an area
      // down to 700 in a window 568 high, a row ending at 569 still counts, thanks to the pixel
      // allowed for rounding, and one ending at 571 does not. Without an area no row counts.
      const end = Math.min(area?.bottom ?? 0, innerHeight);
      return area && top >= area.top - 1 && bottom <= end + 1;
    });
    return `${rows.length} rows, ${document.querySelectorAll('.head').length} columns`;
  });

async function draw(browser: Browser, address: string, table: Table, window: Window) {
  const [width, height] = window.size;
  // The shorter side decides, so a phone on its side, 740 by 360, remains a phone, and a tablet of
  // 768 by 1024 is none.
  const isPhone = Math.min(width, height) < 600;
  // A context of its own for each window keeps cookies and storage of the one before out of it.
  const context = await browser.newContext({
    viewport: { width, height },
    hasTouch: isPhone,
    isMobile: isPhone,
  });
  const page = await context.newPage();
  await openPage(page, address, 'farmer', '/app-home');
  const settings = newSettings({ is_admin: true, language: values.language });
  // Sends the settings with the chosen language to the page that is already open. Waiting for a
  // label in that language afterwards makes sure they have arrived before the page changes, since
  // the steps of the tables look for buttons by their labels.
  await wish(address, { say: JSON.stringify({ cmd: 'GET_SETTINGS', data: settings }) });
  await page
    .getByText(labels['ur_start_page'] ?? '')
    .first()
    .waitFor();
  await goTo(page, table.path);
  await table.begin?.(page);
  // Some views are fetched first, and the rows of the last one are still there.
  await page.waitForTimeout(500);
  // Fails when no row appears in time, so an empty table ends the run instead of giving an empty
  // picture.
  await page.locator('.area [role=row]').first().waitFor();
  await window.act?.(page);
  // Filters wait until typing rests, and widths until the menu stands still.
  await page.waitForTimeout(1500);
  // Takes only what the window shows, not the whole page. As base64 the picture goes straight into
  // the HTML of the sheet, with no file in between.
  const picture = (await page.screenshot()).toString('base64');
  // Has to come before the context is closed, which closes the page too.
  const shown = await countInView(page);
  await context.close();
  return `<figure>
    <figcaption>${width} × ${height}, ${window.name}: ${shown}</figcaption>
    <img width="${width}" src="data:image/png;base64,${picture}" />
  </figure>`;
}

/**
 * Checked before the build, so that a mistyped name is reported at once.
 */
const unknown = positionals.find((name) => !(name in tables));
if (unknown) {
  console.error(`There is no table "${unknown}", only ${Object.keys(tables).join(', ')}.`);
  process.exit(1);
}
writeLabels();
/**
 * Its output is dropped, so the exit status is the only sign of a failure.
 */
const build = start('ng', ['build', '--configuration=journey'], { stdio: 'ignore' });
if ((await ended(build)) !== 0) throw new Error('The app does not build.');

const folder = 'test-results/sheets';
mkdirSync(folder, { recursive: true });
const browser = await launchChromium();
for (const [name, table] of Object.entries(tables)) {
  // Sheets come in the order of the tables above, whatever the order of the names given.
  if (positionals.length > 0 && !positionals.includes(name)) continue;
  // What one table's windows do to the calves meets no other.
  const farm = await startFarm('dist-journey', ['--size', 'large']);
  const figures: string[] = [];
  try {
    // One after the other, as they share the farm. If one fails, the farm is still stopped and the
    // error then ends the run.
    for (const window of windows) figures.push(await draw(browser, farm.address, table, window));
  } finally {
    farm.stop();
  }
  // The width decides how many figures fit side by side; the height hardly matters, because
  // fullPage takes in everything below.
  const sheet = await browser.newPage({ viewport: { width: 2400, height: 1000 } });
  await sheet.setContent(`<style>
    body { display: flex; flex-wrap: wrap; align-items: start; gap: 24px; background: #ddd; }
    figure { margin: 0; font: 16px sans-serif; }
    img { display: block; border: 1px solid; }
  </style>${figures.join('')}`);
  // With the language in the name, a run in German leaves the English sheets in place.
  const path = `${folder}/${name}-${values.language}.png`;
  await sheet.screenshot({ path, fullPage: true });
  await sheet.close();
  console.log(path);
}
await browser.close();
