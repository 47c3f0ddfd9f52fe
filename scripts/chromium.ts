// Finds the system's Chromium, which journeys and drawings drive, or installs one.
import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Browser } from '@playwright/test';
import { ended, start } from './tools.ts';

/** Finds a program on PATH by the first of its names that is there. */
function onPath(...names: string[]): string | undefined {
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

/** The browser named by CHROMIUM, else the first one on PATH. */
export function findChromium(): string | undefined {
  return process.env['CHROMIUM'] ?? onPath('chromium', 'chromium-browser', 'google-chrome');
}

/** Installs one without asking anybody: the system's, or else a copy that only Playwright uses. */
export function installChromium(options: SpawnOptions): ChildProcess {
  if (process.getuid?.() !== 0 || !onPath('apt-get')) {
    return start('playwright', ['install', '--only-shell', 'chromium'], options);
  }
  const command =
    'apt-get -q update && DEBIAN_FRONTEND=noninteractive apt-get -qy install chromium';
  return spawn(command, { ...options, shell: true });
}

let installed: Promise<number> | undefined;

/** Starts the browser, which is installed first where there is none. */
export async function launchChromium(): Promise<Browser> {
  if (!findChromium()) installed ??= ended(installChromium({ stdio: 'inherit' }));
  if (await installed) {
    console.error('There is no Chromium, and none can be installed. CHROMIUM can name one.');
    process.exit(1);
  }
  // Whoever only looks for a browser need not wait for all that can drive one.
  const { chromium } = await import('@playwright/test');
  return chromium.launch({ executablePath: findChromium() });
}
