// Measures what a phone on a weak network must fetch before the first page can show, and sees to it
// that the code of that page is fetched beside the app's own, not after it.
import { globSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

export const firstLoadLimit = 200_000;

/** The compressed bytes of index.html and of every script and style it needs to start. */
export function firstLoadSize(folder: string): number {
  return Array.from(reached(folder, 'index.html'))
    .map((file) => gzipSync(readFileSync(join(folder, file))).length)
    .reduce((sum, size) => sum + size, 0);
}

/** Lets index.html announce the code of a page that the app would ask for only when it runs. */
export function announcePage(folder: string, component: string): void {
  const [page] = globSync(`${component}-*.js`, { cwd: folder });
  if (!page) throw new Error(`The build has no ${component}.`);
  const known = reached(folder, 'index.html');
  const links = Array.from(reached(folder, page))
    .filter((file) => !known.has(file))
    .map((file) => `<link rel="modulepreload" href="${file}">`);
  const index = join(folder, 'index.html');
  writeFileSync(index, readFileSync(index, 'utf8').replace('</body>', `${links.join('')}</body>`));
}

/** A file with all that it asks for by itself. */
function reached(folder: string, start: string): Set<string> {
  const files = new Set([start]);
  // A set hands out what is added while it is walked through.
  for (const file of files) {
    for (const name of needed(file, readFileSync(join(folder, file), 'utf8'))) files.add(name);
  }
  return files;
}

function needed(file: string, content: string): string[] {
  const reference = file.endsWith('.html')
    ? /<(?:script|link)\b[^>]*?\b(?:src|href)="([^":]+\.(?:js|css))"/g
    : /\b(?:import|from)\s*"\.\/([^"]+\.js)"/g;
  return Array.from(content.matchAll(reference), ([, name]) => name ?? '');
}
