// What every journey starts from: a farm of its own, and a page that must stay free of errors.
import { test as base, expect, type Page } from '@playwright/test';
import { clockAt, whenShown } from '../farm/clock.ts';
import type { Told, Wish } from '../farm/control.ts';
import { startFarm, wish } from '../scripts/farm.ts';

export { expect };

export type Disturb = (wanted: Wish) => Promise<Told>;

interface Journey {
  /** Address of the simulated farm. What one journey does to it meets no other. */
  farm: string;
  /** Messages that the journey provokes on purpose. */
  expected: RegExp | undefined;
  errors: string[];
  /** Who serves the page; the same build stands in all three places. */
  environment: 'VELMORA.LOCAL' | 'VELMORA.NET' | 'VELMORA.APP';
  /** Pages that nobody has opened yet are fetched as well: for journeys that lose the connection. */
  fetchesAhead: boolean;
  /** Who is logged in when the journey starts, on the start page; nobody when not given. */
  user: string | undefined;
  /** Tells the farm to fall silent, refuse, delay, hang up …; it is well again afterwards. */
  disturb: Disturb;
}

export const test = base.extend<Journey>({
  farm: async ({ environment, fetchesAhead }, use) => {
    const settings = JSON.stringify({ environment, fetch_ahead: fetchesAhead });
    const own = await startFarm('dist-journey', ['--override', settings]);
    await use(own.address);
    own.stop();
  },
  baseURL: ({ farm }, use) => use(farm),
  environment: ['VELMORA.LOCAL', { option: true }],
  fetchesAhead: [false, { option: true }],
  expected: [undefined, { option: true }],
  user: [undefined, { option: true }],
  page: async ({ page, environment, user }, use) => {
    if (user) {
      await page.goto('/');
      await logIn(page, environment === 'VELMORA.LOCAL' ? undefined : 'Sonnenhof', user);
      await page.waitForURL('**/app-home');
    }
    await use(page);
  },
  disturb: async ({ farm }, use) => {
    const disturb: Disturb = (wanted) => wish(farm, wanted);
    await use(disturb);
    await disturb({ calm: true });
  },
  /**
   * Errors of all windows, from the login on, among them fields that changed without a signal. None
   * may be left.
   */
  errors: [
    async ({ context, expected }, use) => {
      const errors: string[] = [];
      context.on('weberror', (error) => errors.push(String(error.error())));
      context.on('console', (message) => {
        // A farm may lack any help document.
        const isHelp = message.location().url.includes('/assets/help/');
        if (message.type() === 'error' && !isHelp) errors.push(message.text());
      });
      await use(errors);
      // A text that the language lacks.
      for (const page of context.pages()) {
        expect(await page.locator('body').innerText()).not.toContain('(n.t.)');
      }
      expect(errors.filter((error) => !expected?.test(error))).toEqual([]);
    },
    { auto: true },
  ],
});

/** Each user's password is his name. */
export async function logIn(page: Page, farm?: string, user = 'farmer', password = user) {
  // In the app the other way to log in waits folded up.
  const field = (label: string) => page.getByLabel(label).filter({ visible: true });
  if (farm) await field('Farm').fill(farm);
  await field('Username').fill(user);
  await field('Password').fill(password);
  await page.getByRole('button', { name: 'Login', exact: true }).click();
}

/** 5:05 of the next day: the first milk taxi pasteurises, and the second one begins in five minutes. */
export async function untilMorning(disturb: Disturb): Promise<void> {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions();
  const { now, midnight } = clockAt(Math.floor(Date.now() / 1000), timeZone);
  const morning = midnight + 86400 + (5 * 60 + 5) * 60;
  await disturb({ advance: whenShown(morning, timeZone) - now });
}

/** Waits until the browser keeps a text for the next start: the app writes it a moment later. */
export async function kept(page: Page, text: string) {
  const stored = () => page.context().storageState({ indexedDB: true });
  await expect.poll(async () => JSON.stringify(await stored()).includes(text)).toBe(true);
}

/**
 * Waits until a page that has come up takes taps. Playwright, which tries again, scrolls before each
 * try, and taps where a list's row stood a moment ago.
 */
export const takesTaps = (page: Page) =>
  page.evaluate(() => Promise.allSettled(document.getAnimations().map(({ finished }) => finished)));
