// Finds the system's Chromium, which the journeys drive.
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

/** Finds a program on PATH by the first of its names that is there. */
function onPath(...names: string[]): string | undefined {
  const folders = (process.env['PATH'] ?? '').split(delimiter);
  return names.flatMap((name) => folders.map((folder) => join(folder, name))).find(existsSync);
}

/** The browser named by CHROMIUM, else the first one on PATH. */
export function findChromium(): string | undefined {
  return process.env['CHROMIUM'] ?? onPath('chromium', 'chromium-browser', 'google-chrome');
}

/** The command that installs it, where that can be done without asking anybody. */
export function chromiumInstaller(): string | undefined {
  return process.getuid?.() === 0 && onPath('apt-get')
    ? 'apt-get -q update && DEBIAN_FRONTEND=noninteractive apt-get -qy install chromium'
    : undefined;
}
