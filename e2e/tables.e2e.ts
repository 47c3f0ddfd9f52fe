// A table of 10,000 calves, moved in every way that people have, and its filters.
import type { Page } from '@playwright/test';
import { newSettings } from '../farm/areas/settings/settings.ts';
import { expect, test } from './farm.ts';

/**
 * A locator is looked up anew at each use, so it stays good while rows come and go during
 * scrolling.
 */
const table = (page: Page) => page.getByRole('grid', { name: 'Calves' });
/**
 * Without `exact`, names match by part: "Calf 1" would also find "Calf 10" and "Calf 31", and an
 * expectation on a single row would fail for having several.
 */
const row = (page: Page, calf: number) =>
  table(page).getByRole('row', { name: `Calf ${calf}`, exact: true });
/** The numbers of the rows in view, as the table tells them. */
const shown = (page: Page) => page.locator('app-table-counters').getByText(/^\d+ - \d+ of/);

/**
 * Waits for row 1, so that a test starts counting from a table that is filled and stands at its
 * top.
 */
async function open(page: Page): Promise<void> {
  await page.goto('/app-controls');
  await table(page).locator('.area').scrollIntoViewIfNeeded();
  await expect(row(page, 1)).toBeVisible();
}

/** One finger goes from a place in small steps. */
async function drag(page: Page, { x, y }: Record<'x' | 'y', number>, right: number, down: number) {
  // Touches go through the DevTools protocol, as Playwright's own touchscreen offers just taps.
  // This ties the helper to Chromium. `x` and `y` are pixels of the viewport, so the place must be
  // in view beforehand.
  const screen = await page.context().newCDPSession(page);
  // `part` is the share of the way already gone, from 0 to 1: with `down` at -210, half the way
  // (0.5) puts the finger 105 pixels above its start. An end must carry an empty list of points,
  // since the finger has left the glass.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', part = 0) =>
    screen.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + right * part, y: y + down * part }],
    });
  // Each event is awaited before the next, so they arrive in order. 210 pixels in 20 steps are
  // 10.5 pixels a step, which the page sees as a movement and not as a jump.
  await touch('touchStart');
  for (let step = 1; step <= 20; step++) await touch('touchMove', step / 20);
  await touch('touchEnd');
}

// Holds for the tests of this file unless a group names another user, as the list of calves does
// further down.
test.use({ user: 'developer' });

test('by wheel, scroll bar and keyboard', async ({ page }) => {
  await open(page);
  const { mouse, keyboard } = page;
  await row(page, 3).hover();
  // Thirty turns lead from row 1 to row 31, so a turn counts as one row, however large its 700
  // pixels are.
  for (let turn = 0; turn < 30; turn++) await mouse.wheel(0, 700);
  await expect(shown(page)).toHaveText(/^31 - /);
  await expect(row(page, 31)).toBeInViewport();
  // Of 10,000 rows just those around the view may be in the document. `count` does not wait, so it
  // has to come after the expectations that saw the table arrive at row 31.
  expect(await table(page).locator('.area').getByRole('row').count()).toBeLessThan(18);

  // A touchpad tells a swipe in small parts, and seldom one straight to the side.
  for (let part = 0; part < 30; part++) await mouse.wheel(0, -4);
  // Both loops together go 240 pixels up, and the table goes back two rows, from 31 to 29. Small
  // parts must therefore be summed: if each counted as a turn, sixty of them would lead back to
  // row 1. The sideways 40 must not keep the table from the place expected below.
  for (let part = 0; part < 30; part++) await mouse.wheel(40, -4);
  await expect(shown(page)).toHaveText(/^29 - /);

  const cursor = await page.locator('.scroll-cursor').boundingBox();
  if (!cursor) throw new Error('There is no scroll bar.');
  // The cursor is taken a little inside its corner. Then 2000 pixels down is far below the window,
  // so the pull has to stop at the last row instead of running past it.
  await mouse.move(cursor.x + 10, cursor.y + 20);
  await mouse.down();
  await mouse.move(cursor.x + 10, cursor.y + 2000, { steps: 5 });
  await mouse.up();
  await expect(row(page, 10_000)).toBeInViewport({ ratio: 0.9 });

  // The click puts the focus near the end of the list. Home must then bring it to the first row,
  // 9,998 rows away, which has to be drawn before it can take the focus.
  await row(page, 9_999).getByRole('rowheader').click();
  await keyboard.press('Home');
  await expect(row(page, 1).getByRole('rowheader')).toBeFocused();
  await keyboard.press('PageDown');
  await keyboard.press('PageDown');
  await keyboard.press('ArrowRight');
  // `:scope` stands for the cell itself; a plain `:focus` would look for something focused inside
  // the cell. The focus must have travelled with the pages, while row 1 is left behind.
  await expect(table(page).getByRole('gridcell').locator(':scope:focus')).toBeInViewport();
  await expect(row(page, 1)).not.toBeInViewport();

  // The browser moves the list by itself, and the rows follow.
  await keyboard.press('Home');
  await keyboard.press('Space');
  await expect(row(page, 1)).not.toBeInViewport();
  await expect(row(page, 12)).toBeInViewport();

  // A list that fits leaves the wheel to the page.
  await page.locator('app-list-search').getByRole('textbox').fill('77');
  // Waits until the filter has worked. Otherwise the wheel could still turn the long list, and row
  // 77 would leave the view for the wrong reason.
  await expect(row(page, 1)).toHaveCount(0);
  await row(page, 77).hover();
  await mouse.wheel(0, 2000);
  await expect(row(page, 77)).not.toBeInViewport();
});

test('by the Tab key, however quickly it is pressed', async ({ page }) => {
  await open(page);
  await row(page, 1).getByRole('button').focus();
  // Nothing is awaited between the presses but the key itself. Twenty of them lead from the button
  // of row 1 to that of row 21, so rows further down must be there in time for the focus to find
  // the next button.
  for (let press = 0; press < 20; press++) await page.keyboard.press('Tab');
  await expect(row(page, 21).getByRole('button')).toBeFocused();
});

test.describe('on a phone', () => {
  // `hasTouch` is needed for taps and touch events; `isMobile` makes the browser lay the page out
  // as a phone does.
  test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

  test('by thumb', async ({ page }) => {
    await open(page);
    const box = await row(page, 4).boundingBox();
    if (!box) throw new Error('The row cannot be seen.');
    const start = { x: box.x + 250, y: box.y + 20 };
    // The finger goes up, so the rows below come into view. A negative `down` means upwards.
    await drag(page, start, 0, -210);
    await expect(row(page, 1)).not.toBeInViewport();
    await expect(shown(page)).toHaveText(/^\d+ - /);

    // At the edge, where the scroll bar is, it scrolls the rows as well.
    const first = await shown(page).innerText();
    // 352 is 8 pixels from the right edge of a screen 360 wide. The finger goes down, so the rows
    // must go back a little, to a number of one or two digits. Had it pulled the scroll bar, 210
    // pixels would have been a large part of 10,000 rows.
    await drag(page, { ...start, x: 352 }, 0, 210);
    await expect(shown(page)).not.toHaveText(first);
    await expect(shown(page)).toHaveText(/^\d\d? - /);

    await expect(page.getByRole('columnheader', { name: 'Birth' })).toBeVisible();
    // Straight to the left turns the columns: "Birth" leaves the document, while "Calf number"
    // stays in view.
    await drag(page, start, -240, 0);
    await expect(page.getByRole('columnheader', { name: 'Birth' })).toHaveCount(0);
    await expect(page.getByRole('columnheader', { name: 'Calf number' })).toBeVisible();

    // Turned to its side and back, it shows the page as large as before.
    const width = () =>
      page.evaluate(() => [innerWidth, document.querySelector('h1')?.offsetWidth]);
    const upright = await width();
    await page.setViewportSize({ width: 740, height: 360 });
    // The new size reaches the page some time after it is set. Without seeing the change first,
    // the last comparison could pass on widths measured before the turn.
    await expect.poll(width).not.toEqual(upright);
    await page.waitForTimeout(500);
    await page.setViewportSize({ width: 360, height: 740 });
    await expect.poll(width).toEqual(upright);
  });
});

// These options also hold for the groups inside, which add the size of a screen to them.
test.describe('in the list of calves', () => {
  // The tables above move; these are for people whose system keeps still.
  test.use({ user: 'farmer', contextOptions: { reducedMotion: 'reduce' } });

  test('a row in edit waits out of view until somebody types on', async ({ page }) => {
    const calf = (number: number) => page.getByRole('row', { name: `${number}`, exact: true });
    await page.goto('/app-calf-list');
    await page.getByRole('button', { name: 'Action' }).click();
    await page.getByRole('button', { name: 'Edit', exact: true }).first().click();
    await calf(4).getByRole('button', { name: 'Edit' }).click();
    // Another calf has this number: the message makes the row higher.
    const field = page.locator('.edited input').first();
    await expect(field).toBeFocused();
    await page.keyboard.type('5');
    await expect(field).toHaveValue('5');
    // The number serves twice, as the count of turns and as the pixels of each: 30 gives thirty
    // turns of 30 pixels, 900 down in all. A negative number would go up.
    const wheel = async (turns: number) => {
      for (let turn = 0; turn < Math.abs(turns); turn++) await page.mouse.wheel(0, turns);
    };
    await calf(2).hover();
    await wheel(30);
    // The field is out of view but must keep its focus and its text: the keys that follow are sent
    // to whatever is focused, and "5" has to become "5000", not "000".
    await expect(field).not.toBeInViewport();
    await page.keyboard.type('000');
    await expect(field).toBeInViewport();
    await expect(field).toHaveValue('5000');
    const row = await page.locator('.edited').boundingBox();
    const next = await calf(5).boundingBox();
    // The next row must begin where the edited one ends, or the higher row would cover it or leave
    // a gap. With 0 digits, less than half a pixel of difference is allowed: after a row at 200
    // with a height of 60, the next may start at 260.3 but not at 261.
    expect(next?.y).toBeCloseTo((row?.y ?? 0) + (row?.height ?? 0), 0);
  });

  test.describe('on a phone', () => {
    test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

    test('what was drunk is two taps away, and what is not needed gives way to the rows', async ({
      page,
    }) => {
      await page.goto('/app-calf-list');
      const drunk = page.getByRole('columnheader', { name: 'Drunk today' });
      // With `visible`, a count of 0 below means that no such field is shown, even if one is still
      // in the document.
      const search = page.getByLabel('Search for a calf').filter({ visible: true });
      const archive = page.getByRole('button', { name: 'Archive' });
      const next = page.getByRole('button', { name: 'Next column', exact: true });
      await next.tap();
      await next.tap();
      await expect(drunk).toBeVisible();
      await archive.tap();
      await expect(drunk).toHaveCount(0);
      await page.getByRole('button', { name: 'Calf list' }).tap();
      // No further tap on the arrow: the calf list must come back with its columns turned as they
      // were left.
      await expect(drunk).toBeVisible();

      // Turned on its side and back, …
      await page.setViewportSize({ width: 740, height: 360 });
      await expect(search).toHaveCount(0);
      await page.setViewportSize({ width: 360, height: 740 });
      // … made as large as a tablet on its side, …
      await page.setViewportSize({ width: 960, height: 600 });
      await expect(page.locator('.frame')).toHaveCSS('width', '960px');
      await expect(search).toBeVisible();
      // … that is pulled low, and high again, …
      await page.setViewportSize({ width: 970, height: 400 });
      await expect(search).toHaveCount(0);
      await page.setViewportSize({ width: 970, height: 600 });
      await expect(search).toBeVisible();
      await page.setViewportSize({ width: 360, height: 740 });
      // … then with its keyboard open.
      await search.fill('1');
      // An open keyboard is imitated by taking height away while the width stays. The search must
      // keep its focus meanwhile, or a real keyboard would close again.
      await page.setViewportSize({ width: 360, height: 300 });
      await expect(archive).toBeHidden();
      await expect(search).toBeFocused();
      await expect(search).toBeInViewport({ ratio: 1 });
      await search.fill('no such calf');
      await expect(page.getByText('Nothing in this list fits')).toBeInViewport({ ratio: 1 });
      await page.setViewportSize({ width: 360, height: 740 });
      await expect(archive).toBeVisible();

      await page.goto('/scalora-list');
      const addFilter = page.getByRole('button', { name: 'Add a filter' });
      await addFilter.tap();
      await addFilter.tap();
      // Two taps make three filters, since one is there from the start.
      await expect(page.locator('app-list-search .filter')).toHaveCount(3);
      await expect(page.locator('app-table-counters')).toBeInViewport({ ratio: 1 });
    });

    test('the filters are there again upright, also when it was turned beside the boxes', async ({
      page,
    }) => {
      await page.setViewportSize({ width: 740, height: 360 });
      await page.goto('/app-calf-list');
      for (const name of ['Menu', 'Pelvano', 'Box list']) {
        await page.getByRole('button', { name, exact: true }).tap();
      }
      await expect(page.getByRole('heading', { name: 'Box list' })).toBeVisible();
      await page.setViewportSize({ width: 360, height: 740 });
      // The turn must have reached the page while the boxes are shown. Going back earlier would
      // test a turn in the list itself.
      await expect(page.locator('.frame')).toHaveCSS('width', '360px');
      await page.goBack();
      await expect(page.getByLabel('Search for a calf').filter({ visible: true })).toBeVisible();
    });
  });

  test.describe('on a phone', () => {
    test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

    test('a finger in the filters moves them, and one beside them the rows', async ({ page }) => {
      await page.goto('/app-calf-list');
      const filters = page.getByRole('group', { name: 'Filter', exact: true });
      for (let count = 0; count < 4; count++) {
        await page.getByRole('button', { name: 'Add a filter' }).tap();
      }
      await expect(filters).toHaveCount(5);
      await expect(shown(page)).toHaveText(/^1 - /);
      // Both starting places depend on five filters on a screen 740 high: 330 lies within the
      // filters, 675 beside them. Whoever changes the count or the layout has to choose them anew.
      await drag(page, { x: 20, y: 330 }, 0, -220);
      await expect(filters.first()).not.toBeInViewport();
      await expect(shown(page)).toHaveText(/^1 - /);
      await drag(page, { x: 180, y: 675 }, 0, -220);
      await expect(shown(page)).not.toHaveText(/^1 - /);
    });
  });

  /** How many rows can be read without moving anything. */
  const rowsInView = (page: Page) =>
    page.evaluate(() => {
      // Without a table no row passes the filter and the result is 0, so callers can poll while
      // the page still loads.
      const area = document.querySelector('.area')?.getBoundingClientRect();
      return [...document.querySelectorAll('.area [role=row]')].filter((row) => {
        const { top, bottom } = row.getBoundingClientRect();
        // A row counts if it is whole, with one pixel left for rounding: in an area from 100 to
        // 400, a row ending at 401 counts and one ending at 402 does not.
        return area && top >= area.top - 1 && bottom <= area.bottom + 1;
      }).length;
    });

  test.describe('on a phone', () => {
    test.use({ viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true });

    test('each table shows seven rows and five columns, three rows when it is turned', async ({
      page,
    }) => {
      const tab = (name: string) => page.getByRole('button', { name, exact: true });
      const expectRows = (count: number) => expect.poll(() => rowsInView(page)).toBe(count);
      const expectRoom = async (name: string) => {
        const heads = page.getByRole('grid', { name, exact: true }).locator('.head');
        // Counted from 0, so this is the fifth head. The rows must be exactly the number given;
        // one more fails as well. After the turn and back, the first number has to return.
        await expect(heads.nth(4)).toBeVisible();
        await expectRows(7);
        await page.setViewportSize({ width: 740, height: 360 });
        await expectRows(3);
        await page.setViewportSize({ width: 360, height: 740 });
        await expectRows(7);
      };
      await page.goto('/app-calf-list');
      await expectRoom('Calf list');
      await tab('Action').tap();
      await tab('Edit').first().tap();
      await expectRoom('Edit');
      await tab('Action').tap();
      await tab('Edit several').first().tap();
      await expectRoom('Edit several');

      // A tap while the rows still settle would scroll them.
      await page.getByRole('checkbox', { name: 'Calf number 2', exact: true }).press('Space');
      await expect(tab('Change …')).toBeInViewport({ ratio: 1 });
      await expectRows(7);
      // Between the buttons for both directions the numbers are whole, too.
      await tab('Next column').tap();
      await expect(tab('Previous column')).toBeVisible();
      const numbers = page.locator('app-table-counters > small');
      // The difference is what sticks out: a text of 130 pixels in a width of 120 gives 10. It is
      // polled because the layout may still be settling after the tap.
      await expect
        .poll(() => numbers.evaluate((small) => small.scrollWidth - small.clientWidth))
        .toBe(0);
      await tab('Archive').tap();
      await expectRoom('Archive');
    });

    test('the arrow of a narrow column keeps clear of the next head', async ({ page }) => {
      await page.goto('/app-boxes-list');
      const [sorted, next] = ['Buckets', 'Curve'].map((name) =>
        page.getByRole('columnheader', { name }),
      );
      await sorted?.getByRole('button').tap();
      const arrow = await sorted?.locator('.mark').boundingBox();
      const icon = await next?.locator('app-icon').boundingBox();
      // The icon of the next head must start right of where the arrow ends. If the arrow has no
      // box, `NaN` makes the comparison fail instead of passing unnoticed.
      expect(icon?.x).toBeGreaterThan((arrow?.x ?? NaN) + (arrow?.width ?? NaN));
    });
  });

  /** Texts that reach into the next cell, or out of the numbers below the rows. */
  const faults = (page: Page) =>
    page.evaluate(() => {
      // Measures the contents, not the element: a cell keeps its width even when its text sticks
      // out of it.
      const boxOf = (element: Element) => {
        const range = document.createRange();
        range.selectNodeContents(element);
        return range.getBoundingClientRect();
      };
      const rows = [...document.querySelectorAll('.area [role=row]')];
      // Cells without contents are dropped, so a text is compared with the nearest one before it,
      // even across an empty cell.
      const cells = rows.flatMap((row) => [...row.children]).filter((cell) => boxOf(cell).width);
      const numbers = document.querySelector('app-table-counters > small');
      // A word may give way to the numbers behind it, which stay in one line.
      const columns = numbers?.querySelector('span')?.firstChild;
      const figures = document.createRange();
      // In a text node the offset counts characters: for "Columns 3 - 5" the range starts at 8,
      // the first digit. If there is no such text, the range stays empty with a height of 0, and
      // the width alone decides.
      if (columns) figures.setStart(columns, columns.textContent?.search(/\d/) ?? 0);
      if (columns) figures.setEndAfter(columns);
      // Two signs of a cut: the text is wider than its place, or the figures are higher than 20
      // pixels and so have broken into a second line.
      const isCut =
        numbers &&
        (numbers.scrollWidth > numbers.clientWidth || figures.getBoundingClientRect().height > 20);
      return cells
        .filter((cell, at) => {
          // The list runs on from row to row, so the last cell of one row precedes the first of
          // the next; the parent tells them apart. A text ending at 121 before one starting at 120
          // is reported by the text of the right-hand cell.
          const before = cells[at - 1];
          const isBeside = before?.parentElement === cell.parentElement;
          return before && isBeside && boxOf(before).right > boxOf(cell).left;
        })
        .concat(isCut ? numbers : [])
        .map((cell) => cell.textContent);
    });

  test.describe('on the smallest phone', () => {
    test.use({ viewport: { width: 320, height: 568 }, hasTouch: true, isMobile: true });

    test('nothing is cut or runs into its neighbour, however the columns are turned', async ({
      page,
    }) => {
      const button = (name: string) => page.getByRole('button', { name, exact: true });
      // Goes through the columns until there is no further one, and looks for faults at each stop.
      const turnAll = async () => {
        const next = button('Next column');
        const range = page.locator('app-table-counters span').first();
        // A page without rows has no faults either, so the first look must wait for a row.
        await expect(page.locator('.area').getByRole('row').first()).toBeVisible();
        await expect.poll(() => faults(page)).toEqual([]);
        while (await next.isVisible()) {
          const before = await range.innerText();
          await next.tap();
          // The numbers must have changed before faults are sought; otherwise the columns from
          // before the tap would be measured once more.
          await expect(range).not.toHaveText(before);
          await expect.poll(() => faults(page)).toEqual([]);
        }
      };
      await page.goto('/app-calf-list');
      await turnAll();
      await button('Archive').tap();
      await turnAll();
      await button('Next page of columns').tap();
      await turnAll();

      const name = 'Hinterobertupfingermooskälberaufzuchtgemeinschaft';
      // Must be set before the page is opened, as it takes hold of sockets opened later. Once
      // messages from the server have a handler, they are no longer passed on by themselves, hence
      // the `send`; what the page sends still goes through unaided.
      await page.routeWebSocket(/./, (app) => {
        app.connectToServer().onMessage((text) => {
          app.send(String(text).replace(/"device_name":"[^"]+"/g, `"device_name":"${name}"`));
        });
      });
      await page.goto('/app-boxes-list');
      await expect(page.getByText(name).first()).toBeVisible();
      await turnAll();
    });

    test('a list has room for its texts also when the language changes behind a calf', async ({
      disturb,
      page,
    }) => {
      await page.goto('/app-calf-list');
      const first = page.locator('.area').getByRole('row').first();
      await first.tap();
      await expect(first).toBeHidden();
      const data = newSettings({ is_admin: true, language: 'ru' });
      await disturb({ say: JSON.stringify({ cmd: 'GET_SETTINGS', data }) });
      // The language has to change while the calf covers the list. Going back before this is seen
      // would test a change in an open list.
      await expect(page.locator('html')).toHaveAttribute('lang', 'ru');
      await page.goBack();
      await expect(first).toBeVisible();
      await expect.poll(() => faults(page)).toEqual([]);
    });
  });

  test('each table shows nine rows on a laptop, also with buttons for those that are ticked', async ({
    page,
  }) => {
    await page.setViewportSize({ width: 1366, height: 768 });
    const press = (name: string) => page.getByRole('button', { name, exact: true }).first().click();
    const expectRows = async (name: string) => {
      await expect(page.getByRole('grid', { name, exact: true })).toBeVisible();
      await expect.poll(() => rowsInView(page)).toBe(9);
    };
    await page.goto('/app-calf-list');
    await expectRows('Calf list');
    await press('Action');
    await press('Edit');
    await expectRows('Edit');
    await press('Action');
    await press('Edit several');
    // Ticked before the rows are counted, so the nine must fit along with the buttons that the
    // tick brings.
    await page.getByRole('checkbox', { name: 'Calf number 2', exact: true }).click();
    await expectRows('Edit several');
    await press('Archive');
    await expectRows('Archive');
  });

  test('a filter is saved and found again', async ({ page }) => {
    // The button is found by part of its name, the entry by its whole name, as "<" alone could be
    // part of several entries.
    const choose = async (button: string, entry: string) => {
      await page.locator('app-list-search').getByRole('button', { name: button }).click();
      await page.getByRole('dialog').getByRole('button', { name: entry, exact: true }).click();
    };
    const age = page.getByRole('columnheader', { name: 'Age in days' });
    await page.goto('/app-calf-list');
    await expect(age).toBeVisible();
    await choose('Search for a calf', 'Age in days');
    await choose('Comparison =', '<');
    await age.getByRole('button').click();
    // Saved before the table has heard of it.
    await page.locator('app-list-search').getByRole('textbox').fill('30');
    await page.getByRole('button', { name: 'Save the filter' }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByLabel('Name').fill('Newborn');
    await dialog.locator('app-dialog-buttons').getByText('Save').click();
    await expect(dialog).toHaveCount(0);

    await page.reload();
    // After loading anew the table is unsorted. That makes the last line tell something: the
    // ascending order can then come only from choosing the saved filter, which must hold the order
    // as well as the number 30.
    await expect(age).toHaveAttribute('aria-sort', 'none');
    await choose('Search for a calf', '#Newborn');
    await expect(page.locator('app-list-search').getByRole('textbox')).toHaveValue('30');
    await expect(age).toHaveAttribute('aria-sort', 'ascending');
  });
});
