// Completes the licenses that the build lists: its tool knows only packages whose code it takes, and of
// each only the license that stands at its root.
import { appendFileSync, readFileSync } from 'node:fs';
import { extname, join } from 'node:path';

const missing = {
  'flag-icons': ['LICENSE'],
  echarts: ['NOTICE', 'licenses/LICENSE-d3'],
  '@novnc/novnc': ['docs/LICENSE.MPL-2.0', 'vendor/pako/LICENSE', 'core/crypto/des.js'],
};

/** Of a script, the comment at its beginning. */
function licenseIn(file: string): string {
  const text = readFileSync(file, 'utf8');
  if (extname(file) !== '.js') return text;
  return text.slice(0, text.indexOf('*/')).replace(/^(\/\*| \*) ?/gm, '');
}

export function completeLicenses(folder: string): void {
  const rule = '-'.repeat(80);
  for (const [name, files] of Object.entries(missing)) {
    for (const file of files) {
      const license = licenseIn(join('node_modules', name, file)).trim();
      appendFileSync(
        join(folder, '3rdpartylicenses.txt'),
        `Package: ${name}, ${file}\n\n${license}\n\n${rule}\n`,
      );
    }
  }
}
