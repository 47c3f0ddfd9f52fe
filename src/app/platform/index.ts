/** Finds out what the app runs on. */
import { browserPlatform } from './browser';
import { desktopPlatform } from './desktop';
import type { DesktopShell, Platform } from './platform';

/** What the phone's web view and the desktop shell put there before the page loads. */
interface Surroundings {
  Capacitor?: { isNativePlatform(): boolean };
  velmoraShell?: DesktopShell;
}

/** False in production builds, which leave out whatever stands behind it. */
declare const ngDevMode: boolean;

export async function currentPlatform(): Promise<Platform> {
  const { Capacitor, velmoraShell } = globalThis as Surroundings;
  const browser = browserPlatform();
  if (Capacitor?.isNativePlatform()) return (await import('./phone')).phonePlatform(browser);
  if (velmoraShell) return desktopPlatform(browser, velmoraShell);
  if (typeof ngDevMode === 'undefined' || ngDevMode) {
    return (await import('../testing/fake-bluetooth')).withFakeBluetooth(browser);
  }
  return browser;
}
