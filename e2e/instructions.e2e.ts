// Work instructions: found in their list, opened by a code on the wall, followed in the barn and at a machine.
import type { Page } from '@playwright/test';
import { expect, kept, logIn, test } from './farm.ts';

/**
 * Takes work instructions through their whole life: found in the list, opened by a code, followed
 * step by step, written, corrected and saved. The helpers find cards, buttons and steps by what is
 * written on them, and follow leads through several steps in a row. Tests that use read must
 * install the clock before they open the page, because read moves that clock on. Other people and
 * devices are pages of their own, opened from the browser and closed by the test.
 */
const cards = (page: Page) => page.locator('app-sop-card');
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

const phone = { viewport: { width: 360, height: 740 }, hasTouch: true, isMobile: true };

/**
 * Finds the step by the heading inside it. Exact matters, as one title may be part of another.
 */
const step = (page: Page, title: string) =>
  page
    .locator('app-sop-view-step')
    .filter({ has: page.getByRole('heading', { name: title, exact: true }) });

/** A tap counts only once somebody can have read what is under it. The page needs a clock of its own. */
const read = (page: Page) => page.clock.fastForward(1000);

/** Waits for each of these steps, and goes on from it. */
async function follow(page: Page, ...titles: string[]): Promise<void> {
  for (const title of titles) {
    // The next step glides in; nine tenths of it in view mean that it has arrived and that the
    // button belongs to it.
    await expect(step(page, title)).toBeInViewport({ ratio: 0.9 });
    await read(page);
    await step(page, title).getByRole('button', { name: 'Next' }).click();
  }
}

test.describe('a farmer', () => {
  test.use({ user: 'farmer' });

  test('finds a manual by machine and by words, and comes back to where he was', async ({
    page,
  }) => {
    await page.goto('sop');
    // Seven manuals in all. How many of them fit on the first page is left open.
    await expect(page.getByText(/1 - \d of 7/)).toBeVisible();
    await page.getByRole('button', { name: /^Products/ }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByText('Pelvano', { exact: true }).click();
    await button(page, 'OK').click();
    await expect(cards(page)).toHaveCount(2);
    await page.getByPlaceholder('Search').fill('hutches');
    // The search works on top of the chosen product: 2 manuals for the machine, 1 of them with the
    // word.
    await expect(cards(page)).toHaveCount(1);
    await expect(page.getByText('1 - 1 of 1')).toBeVisible();

    await button(page, 'Open: Mix the milk').click();
    // Attached is enough, for the step may lie further down than the screen reaches.
    await expect(page.getByRole('heading', { name: 'Wash your hands' })).toBeAttached();
    await page.goBack();
    await expect(page.getByText('1 - 1 of 1')).toBeVisible();
    // What was read is on the device now.
    await expect(cards(page).getByText('Works offline')).toBeVisible();
    await expect(page.getByPlaceholder('Search')).toHaveValue('hutches');
  });

  test('hangs up a code, and whoever scans it finds the manual after his login', async ({
    browser,
    page,
  }) => {
    await page.goto('sop');
    await button(page, 'QR code: Clean the feeder').click();
    const frame = page.getByTitle('QR code', { exact: true });
    // The service has drawn it.
    await expect(frame.contentFrame().locator('svg')).toBeVisible();
    // The address of the frame carries what the code says in its parameter url. A frame without an
    // address makes new URL throw, and the test fails here.
    const drawn = new URL((await frame.getAttribute('src')) ?? '');
    // A phone on its side shows it as large, and the way back beside it.
    await page.setViewportSize({ width: 740, height: 360 });
    await expect(frame).toBeInViewport({ ratio: 1 });
    await button(page, 'Close').click();
    await expect(frame).toHaveCount(0);

    // A page opened from the browser has its own storage, so nobody is logged in on it.
    const phone = await browser.newPage({ viewport: { width: 360, height: 740 } });
    await phone.goto(drawn.searchParams.get('url') ?? '');
    await logIn(phone, undefined, 'helper');
    // The manual from the code is still the goal after the login came in between.
    await expect(phone.getByText('Milk that dries in the mixer')).toBeVisible();
    // The phone has never opened the list, yet one step back leads to all 7 manuals and not out of
    // the app.
    await phone.goBack();
    await expect(cards(phone)).toHaveCount(7);
    await phone.close();
  });

  test('on a laptop each turn of the wheel brings a step, and the last one leads back', async ({
    page,
  }) => {
    await page.goto('/sop');
    await button(page, 'Open: Clean the feeder').click();
    const titles = ['Why is that important?', 'Warning', 'Switch it to maintenance'];
    for (const title of titles) {
      await expect(step(page, title)).toBeInViewport({ ratio: 0.9 });
      // The wheel acts on what is under the pointer, so the pointer goes onto the card first.
      await step(page, title).hover();
      // Fingers that only touch the pad turn nothing, nor does a swipe to the side.
      await page.mouse.wheel(0, 3);
      // Ten small moves add up to 300 to the side and 40 down. If they turned a step, the wheel
      // below would turn one more, and the next title would not be in view.
      for (let part = 0; part < 10; part++) await page.mouse.wheel(30, 4);
      // The pause parts the swipe from the turn that follows.
      await page.waitForTimeout(300);
      // One turn, one step: the next round of the loop expects exactly the next title.
      await page.mouse.wheel(0, 100);
    }
    await expect(step(page, 'Take out the mixer bowl')).toBeInViewport({ ratio: 0.9 });

    // The end of the slider lies behind the last step, where the question about leaving waits.
    await page.getByRole('slider', { name: 'Steps' }).press('End');
    const leaving = page.getByRole('dialog').filter({ hasText: 'Back to the list' });
    await expect(leaving).toBeVisible();
    await page.keyboard.press('Escape');
    await expect(leaving).toBeHidden();
    // Whoever does not want to leave stands at the last step.
    await expect(step(page, 'Switch it on again')).toBeInViewport({ ratio: 0.9 });
  });
});

test.describe('on a phone', () => {
  test.use({
    ...phone,
    user: 'farmer',
    fetchesAhead: true,
    expected: /WebSocket connection|ERR_INTERNET_DISCONNECTED/,
  });

  test('a worker follows a manual in a barn without a connection, as far as his answers need it', async ({
    page,
    context,
    disturb,
  }) => {
    // Must come before the page is opened, so that its timers run on this clock.
    await page.clock.install();
    await page.goto('/sop');
    await button(page, 'Open: A calf has diarrhoea').click();
    // Opened once with a connection, so that the manual is on the device before the barn is cut
    // off.
    await expect(step(page, 'Why is that important?')).toBeInViewport({ ratio: 0.9 });
    await page.getByRole('banner').getByRole('button', { name: 'Back' }).click();
    // The farm server refuses and the browser is offline, so all that follows has to come from the
    // device.
    await disturb({ refuse: true, hangUp: true });
    await context.setOffline(true);

    await button(page, 'Open: A calf has diarrhoea').click();
    await follow(page, 'Why is that important?', 'Warning', 'Put on gloves');
    await follow(page, 'Take its temperature');
    // Nobody gets past this question without an answer.
    const question = step(page, 'Does it stand up and drink?');
    await expect(question).toBeInViewport({ ratio: 0.9 });
    await expect(question.getByRole('button', { name: 'Next' })).toHaveCount(0);
    // What comes after the question depends on the answer and is not on the page yet.
    await expect(step(page, 'Mix the drink')).toHaveCount(0);
    // An answer is a tap like any other and counts only after the same time for reading.
    await read(page);
    await question.getByRole('button', { name: 'Yes' }).click();

    await follow(page, 'Mix the drink', 'Go on with the milk');
    // Yes leads on to the drink, and the step for the other answer is left out.
    await expect(step(page, 'Call the vet')).toHaveCount(0);
    const pen = step(page, 'Does it share its pen?');
    await expect(pen).toBeInViewport({ ratio: 0.9 });
    await read(page);
    // No to the shared pen drops the hutch: the next steps are "Write it down" and "Look again in
    // four hours".
    await pen.getByRole('button', { name: 'No' }).click();
    await follow(page, 'Write it down', 'Look again in four hours');
    await expect(step(page, 'Move it to a hutch')).toHaveCount(0);

    await page.getByRole('dialog').getByRole('button', { name: 'Continue' }).click();
    await expect(page.locator('sop-view')).toHaveCount(0);
    await expect(page.getByRole('heading', { name: 'A calf has diarrhoea' })).toBeVisible();
  });
});

/** Whoever adds something writes at once. */
async function write(page: Page, label: string, text: string): Promise<void> {
  // Both conditions must hold for one field: it has this label, and it has the focus. If the focus
  // did not move to the new field, nothing is found and the test fails.
  const field = page.getByLabel(label, { exact: true }).and(page.locator(':focus'));
  await expect(field).toHaveValue('');
  await field.fill(text);
}

test.describe('an author', () => {
  test.use({ user: 'farmer' });

  test('writes a manual with a picture on a laptop and corrects it on a phone; the farm reads it so', async ({
    page,
    browser,
    baseURL,
  }) => {
    // A picture of the page itself serves as the photo, so no file has to lie ready.
    const photo = { name: 'alley.png', mimeType: 'image/png', buffer: await page.screenshot() };
    await page.goto('/sop');
    await button(page, 'Write an instruction').click();
    await page.getByLabel('Title of the work instruction').fill('Sweep the alley');
    const section = page.locator('app-sop-column section');
    await section.getByLabel('Title of the step').fill('Sweep');
    await section.getByRole('button', { name: 'Add part' }).click();
    await write(page, 'Text', 'From the gate to the hutches');
    await button(page, 'Description, picture, product and tags').click();
    await button(page, 'Choose a picture').click();
    await page.getByRole('dialog').locator('input[type=file]').setInputFiles(photo);
    await button(page, 'OK').click();
    await button(page, 'Accept').click();
    await expect(page.locator('app-sop-front').getByAltText('alley.png')).toBeVisible();
    // The preview has followed every letter.
    await expect(step(page, 'Sweep')).toContainText('From the gate to the hutches');
    // It is upright, and as high as its room.
    const preview = page.locator('app-sop-preview');
    // Compares the height of the preview with that of its room. Closeness to one digit allows a
    // difference below 0.05: 0.96 passes, 0.94 does not. A missing preview counts as height 0 and
    // fails.
    const [room, shown] = [await preview.boundingBox(), await preview.locator('> *').boundingBox()];
    expect((shown?.height ?? 0) / (room?.height ?? 1)).toBeCloseTo(1, 1);
    await button(page, 'Save').click();
    // Opening is possible once the farm has taken the manual; a mere draft keeps this button
    // disabled.
    await expect(button(page, 'Open: Sweep the alley')).toBeEnabled();

    // Opens the list as another user on a page of its own. The home page is awaited before going
    // on, as leaving earlier would break off the login.
    const open = async (options: object, user: string) => {
      const other = await browser.newPage({ baseURL, ignoreHTTPSErrors: true, ...options });
      await other.goto('/');
      await logIn(other, undefined, user);
      await other.waitForURL('**/app-home');
      await other.goto('/sop');
      return other;
    };
    const barn = await open(phone, 'farmer');
    await button(barn, 'Edit: Sweep the alley').click();
    const text = barn.getByLabel('Text', { exact: true });
    await text.fill('From the hutches to the gate');
    await barn.getByRole('slider', { name: 'Steps' }).press('End');
    await button(barn, 'Save').click();
    await expect(button(barn, 'Open: Sweep the alley')).toBeEnabled();

    const helper = await open({}, 'helper');
    await helper.getByPlaceholder('Search').fill('alley');
    await expect(cards(helper).getByAltText('alley.png')).toBeVisible();
    await button(helper, 'Open: Sweep the alley').click();
    // The reader gets the correction from the phone, not the sentence first written on the laptop.
    await expect(step(helper, 'Sweep')).toContainText('From the hutches to the gate');
    // These pages were opened here by hand, so they are closed here too.
    await Promise.all([barn.close(), helper.close()]);
  });

  test('loses nothing when the app is closed, or the farm refuses', async ({ page, disturb }) => {
    await page.goto('/sop');
    await button(page, 'Edit: Clean the feeder').click();
    // The keyboard moves a section, and stays with it.
    const place = page.getByLabel('Place of Hoses and teats');
    await place.press('ArrowUp');
    // One press upwards puts the section in first place.
    await expect(place).toHaveValue('1');
    await expect(place).toBeFocused();
    await page.getByLabel('Title of the work instruction').fill('Clean the mixer');
    await kept(page, 'Clean the mixer');
    // Leaves the app without saving, as if it were closed.
    await page.goto('about:blank');

    await page.goto('/sop');
    // The new title is in the list although it was not saved: it comes from the draft.
    await button(page, 'Edit: Clean the mixer').click();
    await disturb({ mishaps: [{ cmd: 'SOP_SAVE', refuse: { http_status_code: 500 } }] });
    await button(page, 'Save').click();
    await expect(page.getByText('stays on this device as a draft')).toBeVisible();
    await button(page, 'OK').click();
    // While the farm has not taken it, the manual can be edited but not opened.
    await expect(button(page, 'Open: Clean the mixer')).toBeDisabled();
    await button(page, 'Edit: Clean the mixer').click();
    // An empty list takes the refusal back, and the same draft goes through.
    await disturb({ mishaps: [] });
    await button(page, 'Save').click();
    await expect(button(page, 'Open: Clean the mixer')).toBeEnabled();
  });

  test('lets an answer skip a section, and whoever gives it does not see that one', async ({
    page,
  }) => {
    await page.clock.install();
    await page.goto('/sop');
    await button(page, 'Edit: Mix the milk').click();
    const section = page.locator('app-sop-column section').first();
    await section.getByRole('button', { name: 'Add a question' }).click();
    // One very long word, to see below whether it fits on a narrow card.
    const question = 'Is the Milchaustauscherdosiereinheit full?';
    await write(page, 'Title of the step', question);
    await section.getByRole('button', { name: 'Add answer' }).click();
    await write(page, 'Answer', 'Enough for all');
    await section.getByRole('button', { name: 'Action' }).click();
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('button', { name: 'Leave out' }).click();
    // The button names its goal, and says Choose as long as there is none.
    await section.getByRole('button', { name: 'up to Choose' }).click();
    // The answer skips up to section 2, so what is left of section 1 falls away and section 2
    // itself is shown.
    await dialog.getByRole('button', { name: '2 Mix' }).click();
    await expect(section.getByRole('button', { name: 'up to Mix' })).toBeVisible();
    await button(page, 'Save').click();

    await button(page, 'Open: Mix the milk').click();
    // Before the answer the step is still there; otherwise its absence later would prove nothing.
    await expect(step(page, 'Fill in the water')).toHaveCount(1);
    await page.setViewportSize(phone.viewport);
    const hidden = (card: Element) => card.scrollWidth - card.clientWidth;
    // The content is no wider than the card: the difference is 0 when the long word breaks, and
    // above 0 when it sticks out.
    await expect.poll(() => step(page, question).evaluate(hidden)).toBe(0);
    await read(page);
    await button(page, 'Enough for all').click();
    await expect(step(page, 'Fill in the water')).toHaveCount(0);
    // The first step behind the skipped part stays.
    await expect(step(page, 'Weigh the powder')).toHaveCount(1);
  });
});
