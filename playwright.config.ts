import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '*.e2e.ts',
  fullyParallel: true,
  workers: 4,
  // Waiting costs nothing where the page is quick, and a busy machine fails no journey.
  timeout: 90_000,
  expect: { timeout: 20_000 },
  forbidOnly: !!process.env['CI'],
  use: {
    launchOptions: { executablePath: findChromium() },
    screenshot: 'only-on-failure',
    // Pictures of each moment are a fifth of what a journey costs.
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
});
