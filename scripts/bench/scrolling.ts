// Prints how many frames a second the table of 10,000 calves draws while somebody moves it, on a
// processor that is four times slower than this one.
import { setTimeout as pause } from 'node:timers/promises';
import type { CDPSession, Page } from '@playwright/test';
import { launchChromium } from '../chromium.ts';
import { startFarm } from '../farm.ts';
import { ended, start } from '../tools.ts';
import { openPage } from './open-page.ts';

const frame = 1000 / 60;
/** A key that is held comes 30 times a second. */
const keyInterval = 2 * frame;
/** Frames that came later than this were missed. */
const late = 1.2 * frame;

/** Keeps the pace also when the page is late. */
async function repeat(count: number, interval: number, act: (at: number) => Promise<unknown>) {
  const begin = performance.now();
  const acts: Promise<unknown>[] = [];
  for (let at = 0; at < count; at++) {
    acts.push(act(at));
    await pause(Math.max(0, begin + (at + 1) * interval - performance.now()));
  }
  await Promise.all(acts);
}

/** Everything that moves a list; `x` and `y` are the middle of it. */
function movements(page: Page, devtools: CDPSession, x: number, y: number) {
  const finger = (type: 'touchStart' | 'touchMove' | 'touchEnd', at = 0) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x, y: at }],
    });
  const pull = async (moves: number, way: number) => {
    await finger('touchStart', y + 180);
    await repeat(moves, frame, (at) => finger('touchMove', y + 180 - (at + 1) * way));
    await finger('touchEnd');
  };
  const hold = async (key: string) => {
    await page.keyboard.down(key);
    await repeat(60, keyInterval, () => page.keyboard.down(key));
    await page.keyboard.up(key);
  };
  return {
    wheel: () => repeat(120, frame, () => page.mouse.wheel(0, 100)),
    touch: () => pull(60, 6),
    fling: async () => {
      await pull(8, 45);
      await pause(1000);
    },
    'scroll bar': async () => {
      const cursor = await page.locator('.scroll-cursor').boundingBox();
      if (!cursor) throw new Error('The table has no scroll bar.');
      const [left, top] = [cursor.x + 10, cursor.y + 20];
      await page.mouse.move(left, top);
      await page.mouse.down();
      await repeat(120, frame, (at) => page.mouse.move(left, top + 2 * Math.min(at, 120 - at)));
      await page.mouse.up();
      await page.mouse.move(x, y);
    },
    'arrow key': () => hold('ArrowDown'),
    'page key': () => hold('PageDown'),
  };
}

/** Frames while something goes on. */
async function watch(page: Page, act: () => Promise<unknown>) {
  const watcher = await page.evaluateHandle(() => {
    const times: number[] = [];
    let next = requestAnimationFrame(function look(time) {
      times.push(time);
      next = requestAnimationFrame(look);
    });
    return {
      end: () => {
        cancelAnimationFrame(next);
        return times;
      },
    };
  });
  await act();
  const times = await watcher.evaluate(({ end }) => end());
  const gaps = times.slice(1).map((time, at) => time - (times[at] ?? 0));
  const whole = (times.at(-1) ?? 0) - (times[0] ?? 0);
  return {
    'frames a second': Math.round((1000 * gaps.length) / whole),
    'late %': Math.round((100 * gaps.filter((gap) => gap > late).length) / gaps.length),
  };
}

if ((await ended(start('scripts/build.ts', [], { stdio: 'ignore' }))) !== 0) {
  throw new Error('The app does not build.');
}
const farm = await startFarm('dist');
const browser = await launchChromium();
const page = await browser.newPage({ viewport: { width: 1366, height: 768 }, hasTouch: true });
await openPage(page, farm.address, 'developer', '/app-controls');
const row = page
  .getByRole('grid', { name: 'Calves' })
  .getByRole('row', { name: 'Calf 5', exact: true });
await row.evaluate((element) => element.closest('app-list-table')?.scrollIntoView());
await row.click();
const box = await row.boundingBox();
if (!box) throw new Error('The table is not in view.');
// The farm has more to tell than its first answers.
await pause(3000);
const devtools = await page.context().newCDPSession(page);
await devtools.send('Emulation.setCPUThrottlingRate', { rate: 4 });
/** What this machine can reach at all: the browser lays out and paints one number in each frame. */
const changeNumber = () =>
  page.getByRole('heading', { name: 'Table of 10,000 calves' }).evaluate(async (heading) => {
    for (let at = 0; at < 120; at++) {
      heading.textContent = String(at);
      await new Promise(requestAnimationFrame);
    }
  });
const figures = { 'one number changes': await watch(page, changeNumber) };
/** The rows in view, as the table counts them. */
const shown = () =>
  page
    .locator('app-table-counters')
    .getByText(/^\d+ - \d+ of/)
    .textContent();
for (const [name, move] of Object.entries(movements(page, devtools, box.x + 300, box.y))) {
  const before = await shown();
  await move();
  await pause(500);
  if ((await shown()) === before) throw new Error(`The table does not move by ${name}.`);
  Object.assign(figures, { [name]: await watch(page, move) });
}
await browser.close();
farm.stop();
console.log('A table of 10,000 calves, moved on a processor that is slowed down four times:');
console.table(figures);
