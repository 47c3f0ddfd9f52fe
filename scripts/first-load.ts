// Measures what a phone on a weak network must fetch before the first page can show.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';

export const firstLoadLimit = 200_000;

/** The compressed bytes of index.html and of every script and style it needs to start. */
export function firstLoadSize(folder: string): number {
  const files = new Set(['index.html']);
  let size = 0;
  // A set hands out what is added while it is walked through.
  for (const file of files) {
    const content = readFileSync(join(folder, file));
    size += gzipSync(content).length;
    for (const name of needed(file, content.toString())) files.add(name);
  }
  return size;
}

function needed(file: string, content: string): string[] {
  const reference = file.endsWith('.html')
    ? /<(?:script|link)\b[^>]*?\b(?:src|href)="([^":]+\.(?:js|css))"/g
    : /\b(?:import|from)\s*"\.\/([^"]+\.js)"/g;
  return Array.from(content.matchAll(reference), ([, name]) => name ?? '');
}
