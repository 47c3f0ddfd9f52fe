// Help of a screen, and the manuals of the machines.
import { readFile } from 'node:fs/promises';
import { expect, test } from './farm';

// Opens the manual of a machine in a frame, and the help of the screen in a dialog above it.
// Requests to the address of the manuals are answered by the tests themselves, so that no outside
// server is needed and what was asked for can be looked at. The handlers must be in place before
// Help is pressed, since that press loads the manual.
test.use({ user: 'farmer' });

test('a farmer opens the manual of his feeder, its help, and saves a file from there', async ({
  page,
  disturb,
}) => {
  // Safari has it from version 18 on.
  await page.addInitScript(() => Object.assign(URL, { parse: undefined }));
  // A script added for the start of a page runs only on the next load.
  await page.reload();
  await disturb({ restless: true });
  const asked: { url: URL; referrer: string | undefined }[] = [];
  await page.route('https://manuals.example.com/**', (route) => {
    const request = route.request();
    const referrer = request.headers()['referer'];
    // Pages alone are noted, not what a page loads besides. The length of this list later tells
    // how often the manual was opened.
    if (request.isNavigationRequest()) asked.push({ url: new URL(request.url()), referrer });
    return route.fulfill({ contentType: 'text/html', body: '<h1>Milk powder</h1>' });
  });

  await page.getByRole('button', { name: 'Calf feeders' }).click();
  await page.getByRole('navigation').getByRole('button', { name: 'Help' }).click();
  const manual = page.frameLocator('iframe');
  await expect(manual.getByRole('heading')).toHaveText('Milk powder');
  const room = await page.locator('iframe').boundingBox();
  expect(room?.height).toBeGreaterThan(400);
  // The empty object stands in when nothing was asked, so the checks below fail with a clear
  // message instead of an error here.
  const [{ url, referrer } = {}] = asked;
  expect(url?.pathname).toBe('/dvx_online_help_new/index.php');
  // The hash is checked for its form alone; the other values must be exactly these, in this order.
  expect(url?.search).toMatch(/^\?p=11&language=en&product=vl&hash=\w+&f=dvx$/);
  // The server of the manuals is not told from which page the reader comes.
  expect(referrer).toBeUndefined();

  await page.getByRole('banner').getByRole('button', { name: 'Help' }).click();
  const help = page.getByRole('dialog', { name: 'Help' });
  await expect(help.getByRole('row')).toHaveText([/Lamp/, /Green/, /Red/]);
  const picture = help.getByRole('img', { name: 'Barn' });
  // The natural width is that of the loaded file, and 0 for a broken picture, so it proves more
  // than an element on the page.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(480);
  // Listening starts before the click, or a quick download could be missed.
  const saving = page.waitForEvent('download');
  await help.getByRole('button', { name: 'feeding-plan.csv' }).click();
  const saved = await saving;
  expect(saved.suggestedFilename()).toBe('feeding-plan.csv');
  expect(await readFile(await saved.path(), 'utf8')).toContain('Litres per day');

  await page.keyboard.press('Escape');
  await expect(help).toBeHidden();
  // Whatever the farm tells meanwhile, the manual stays where it was read.
  expect(asked).toHaveLength(1);
  // Closing the dialog gives the focus back to the button that opened it.
  await expect(page.getByRole('banner').getByRole('button', { name: 'Help' })).toBeFocused();
});

test.describe('a manual that does not open', () => {
  test.use({ expected: /ERR_INTERNET_DISCONNECTED/ });

  test('says whether the farm server or the internet is missing, and can be tried again', async ({
    page,
    disturb,
  }) => {
    const manuals = 'https://manuals.example.com/**';
    await page.route(manuals, (route) => route.abort('internetdisconnected'));
    // Two faults in a row: the first press meets the refused hash, the second gets past it and
    // meets the missing internet. Each must be told in its own words.
    await disturb({ mishaps: [{ cmd: 'GET_DOCUMENT_HASH', nth: 1, refuse: true }] });
    await page.getByRole('button', { name: 'Scalora' }).click();
    await page.getByRole('navigation').getByRole('button', { name: 'Help' }).click();
    const told = page.getByRole('main').getByRole('status');
    await expect(told).toContainText('refused');
    await page.getByRole('button', { name: 'Try again' }).click();
    await expect(told).toContainText('This needs the internet');
    // No empty frame is left standing beside the message.
    await expect(page.locator('iframe')).toHaveCount(0);

    // The internet is back: from here on the address answers with a page, and the third try
    // succeeds.
    await page.unroute(manuals);
    await page.route(manuals, (route) =>
      route.fulfill({ contentType: 'text/html', body: '<h1>Scales</h1>' }),
    );
    await page.getByRole('button', { name: 'Try again' }).click();
    await expect(page.frameLocator('iframe').getByRole('heading')).toHaveText('Scales');
  });
});

test('one step back leads out of a manual, however many of its pages were read', async ({
  page,
}) => {
  await page.setViewportSize({ width: 800, height: 700 });
  await page.route('https://manuals.example.com/**', (route) =>
    route.fulfill({ contentType: 'text/html', body: '<a href="#1">One</a><a href="#2">Two</a>' }),
  );
  await page.getByRole('button', { name: 'Scalora' }).click();
  await page.getByRole('navigation').getByRole('button', { name: 'Help' }).click();
  // Each link to a fragment adds an entry to the browser's history, two here. Going back by a
  // single entry would stay inside the manual, but one press on Back must reach the home page.
  for (const name of ['One', 'Two']) await page.frameLocator('iframe').getByText(name).click();
  await page.getByRole('banner').getByRole('button', { name: 'Back' }).click();
  await expect(page).toHaveURL(/app-home/);
});
