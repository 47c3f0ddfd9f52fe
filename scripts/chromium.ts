// Finds the system's Chromium, which the journeys drive.
import { spawn, type ChildProcess, type SpawnOptions } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { start } from './tools.ts';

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
