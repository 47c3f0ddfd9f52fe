// What every journey starts from: a farm of its own worker, and a page that must stay free of errors.
import { test as base, expect } from '@playwright/test';
import { spawn } from 'node:child_process';
import { createInterface } from 'node:readline';

export { expect };

export const test = base.extend<{ errors: string[] }, { farm: string }>({
  /** Address of a simulated farm that only this worker uses. */
  farm: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads the names from the pattern
    async ({}, use) => {
      const options = ['farm/main.ts', '--port', '0', '--page', 'dist-journey'];
      const child = spawn(process.execPath, options, { stdio: ['ignore', 'pipe', 'inherit'] });
      let address: string | undefined;
      for await (const line of createInterface(child.stdout)) {
        address = /http:\S+/.exec(line)?.[0];
        if (address) break;
      }
      if (!address) throw new Error('The farm did not start');
      child.stdout.resume();
      await use(address);
      child.kill();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ farm }, use) => use(farm),
  /** Errors of the page, among them fields that changed without a signal. None may be left. */
  errors: [
    async ({ page }, use) => {
      const errors: string[] = [];
      page.on('pageerror', (error) => errors.push(String(error)));
      page.on('console', (message) => {
        if (message.type() === 'error') errors.push(message.text());
      });
      await use(errors);
      expect(errors).toEqual([]);
    },
    { auto: true },
  ],
});
