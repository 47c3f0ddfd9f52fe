import { defineConfig } from '@playwright/test';
import { findChromium } from './scripts/chromium.ts';

/**
 * With each window Chromium opens two pages for the suggestions below its address bar, which nobody
 * sees here. They cost half as much as opening the app. It heeds only the last list of features, so
 * this one also has those that Playwright turns off.
 */
const unseen = [
  ...['WebUIOmniboxPopup', 'WebUIOmniboxAimPopup'],
  ...['AimEnabled', 'AvoidCorsURLLoaderRestartOnRedirect', 'AvoidUnnecessaryBeforeUnloadCheckSync'],
  ...['DestroyProfileOnBrowserClose', 'HttpsFirstBalancedModeAutoEnable', 'HttpsUpgrades'],
  ...['LensOverlay', 'MediaRouter', 'NetworkTimeServiceQuerying', 'OptimizationHints'],
  ...['PaintHolding', 'PreconnectToSearch', 'SuppressFullscreenFromUnfocusedView'],
  ...['TcpPortRandomizationWin', 'ThirdPartyStoragePartitioning'],
];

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
    launchOptions: {
      executablePath: findChromium(),
      args: [`--disable-features=${unseen.join()}`],
    },
    // The farm has made the certificate of its data server itself.
    ignoreHTTPSErrors: true,
    screenshot: 'only-on-failure',
    // Pictures of each moment are a fifth of what a journey costs.
    trace: { mode: 'retain-on-failure', screenshots: false },
  },
});
