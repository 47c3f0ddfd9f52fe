// Prints how long a phone on a slow network shows no login page, beside what its bytes and round
// trips alone take, and how long the farm takes to be on show once somebody has logged in there.
import type { Browser, Page } from '@playwright/test';
import { launchChromium } from '../chromium.ts';
import { ended, start } from '../tools.ts';
import { round } from './figures.ts';
import { startFarm } from '../farm.ts';

const rounds = 9;
/** Milliseconds before each answer, and bytes in each second after it. */
const network = { latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const slowerProcessor = 4;
/** Name and password alike, and the milliseconds that they take to type. */
const user = 'farmer';
const typing = 2000;

/** Tells by the console when each of these elements is there, once the frame that holds it is drawn. */
function watchFor(elements: Record<string, string>): void {
  // The app silences the console.
  const tell = console.log;
  const awaited = new Map(Object.entries(elements));
  const observer = new MutationObserver(() => {
    for (const [name, selector] of awaited) {
      if (!document.querySelector(selector)) continue;
      awaited.delete(name);
      requestAnimationFrame(() =>
        setTimeout(() => {
          performance.mark(name);
          tell(name);
        }),
      );
    }
    if (awaited.size === 0) observer.disconnect();
  });
  observer.observe(document, { childList: true, subtree: true });
  addEventListener('submit', () => performance.mark('submitted'), true);
}

/** The times of all marks, and the bytes that had come when the first field was there. */
const readTimes = (page: Page) =>
  page.evaluate(() => {
    const timeOf = (name: string) => performance.getEntriesByName(name)[0]?.startTime ?? 0;
    const shown = timeOf('field');
    const files = [
      ...performance.getEntriesByType('navigation'),
      ...performance.getEntriesByType('resource'),
    ] as PerformanceResourceTiming[];
    const sizes = files.map((file) => (file.responseEnd < shown ? file.transferSize : 0));
    const login = timeOf('farm') - timeOf('submitted');
    return { shown, login, bytes: sizes.reduce((sum, size) => sum + size, 0) };
  });

/** Milliseconds from the address to the first field, and from the login to the first feeder of the farm. */
async function open(browser: Browser, address: string) {
  const context = await browser.newContext({ viewport: { width: 360, height: 740 } });
  const page = await context.newPage();
  const phone = await context.newCDPSession(page);
  await phone.send('Network.emulateNetworkConditions', { offline: false, ...network });
  await phone.send('Emulation.setCPUThrottlingRate', { rate: slowerProcessor });
  await page.addInitScript(watchFor, { field: 'input', farm: 'app-system-status li' });
  // Whoever asks the page meanwhile takes time from it.
  const told = (name: string) => page.waitForEvent('console', (message) => message.text() === name);
  const [hasField, hasFarm] = [told('field'), told('farm')];
  await page.goto(address, { waitUntil: 'commit' });
  await hasField;
  for (const field of ['username', 'password']) {
    await page.locator(`input[name=${field}]`).focus();
    await page.keyboard.type(user, { delay: typing / (2 * user.length) });
  }
  await page.keyboard.press('Enter');
  await hasFarm;
  const times = await readTimes(page);
  await context.close();
  return times;
}

if ((await ended(start('scripts/build.ts', [], { stdio: 'ignore' }))) !== 0) {
  throw new Error('The app does not build.');
}
const farm = await startFarm('dist');
const browser = await launchChromium();
const runs = [await open(browser, farm.address)];
while (runs.length < rounds) runs.push(await open(browser, farm.address));
await browser.close();
farm.stop();

/** Other programs only ever add to it. */
const shown = Math.min(...runs.map((run) => run.shown)) / 1000;
/** The page itself, then all that it names at once. */
const roundTrips = 2;
const bytes = Math.min(...runs.map((run) => run.bytes));
const floor = (roundTrips * network.latency) / 1000 + bytes / network.downloadThroughput;
const login = Math.min(...runs.map((run) => run.login)) / 1000;
console.log(`
Login page on a slow phone: ${round(shown)} s
  ${round(bytes / 1000)} kB and ${roundTrips} round trips alone: ${round(floor)} s, so ${round(shown / floor)} times that
From a login there to the farm: ${round(login)} s, limit 2 s`);
