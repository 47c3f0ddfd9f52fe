// Prints how long a phone on a slow network shows no login page, beside what its bytes and round
// trips alone take.
import { chromium, type Browser } from '@playwright/test';
import { findChromium } from '../chromium.ts';
import { ended, start } from '../tools.ts';
import { round } from './figures.ts';
import { startFarm } from '../farm.ts';

const rounds = 9;
/** Milliseconds before each answer, and bytes in each second after it. */
const network = { latency: 150, downloadThroughput: 200_000, uploadThroughput: 100_000 };
const slowerProcessor = 4;

/** Seconds from the address to the first field, and the bytes that had come until then. */
async function open(browser: Browser, address: string) {
  const context = await browser.newContext({ viewport: { width: 360, height: 740 } });
  const page = await context.newPage();
  const phone = await context.newCDPSession(page);
  await phone.send('Network.emulateNetworkConditions', { offline: false, ...network });
  await phone.send('Emulation.setCPUThrottlingRate', { rate: slowerProcessor });
  await page.addInitScript(() => {
    // The app silences the console.
    const tell = console.log;
    const observer = new MutationObserver(() => {
      if (!document.querySelector('input')) return;
      observer.disconnect();
      // Once the frame that holds it has been drawn.
      requestAnimationFrame(() =>
        setTimeout(() => {
          performance.mark('shown');
          tell('shown');
        }),
      );
    });
    observer.observe(document, { childList: true, subtree: true });
  });
  // Whoever asks the page meanwhile takes time from it.
  const isShown = page.waitForEvent('console', (message) => message.text() === 'shown');
  await page.goto(address, { waitUntil: 'commit' });
  await isShown;
  const seen = await page.evaluate(() => {
    const shown = performance.getEntriesByName('shown')[0]?.startTime ?? 0;
    const files = [
      ...performance.getEntriesByType('navigation'),
      ...performance.getEntriesByType('resource'),
    ] as PerformanceResourceTiming[];
    const sizes = files.map((file) => (file.responseEnd < shown ? file.transferSize : 0));
    return { shown, bytes: sizes.reduce((sum, size) => sum + size, 0) };
  });
  await context.close();
  return seen;
}

if ((await ended(start('scripts/build.ts', [], { stdio: 'ignore' }))) !== 0) {
  throw new Error('The app does not build.');
}
const farm = await startFarm('dist');
const browser = await chromium.launch({ executablePath: findChromium() });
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
console.log(`
Login page on a slow phone: ${round(shown)} s
  ${round(bytes / 1000)} kB and ${roundTrips} round trips alone: ${round(floor)} s, so ${round(shown / floor)} times that`);
