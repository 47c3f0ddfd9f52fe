// Builds the app into dist/, which any static server can serve. Options go to `ng build`.
import { readFileSync } from 'node:fs';
import { announcePage, firstLoadLimit, firstLoadSize } from './first-load.ts';
import { writeLabels } from './labels.ts';
import { completeLicenses } from './licenses.ts';
import { ended, start } from './tools.ts';

writeLabels();
// Rolldown, which puts the chunks together by default, leaves those of the first page in pieces as
// soon as any page waits at its top level, as the client of the displays does. Rollup does not.
const env = { ...process.env, NG_BUILD_CHUNKS_ROLLDOWN: 'false' };
process.exitCode = await ended(start('ng', ['build', ...process.argv.slice(2)], { env }));
if (process.exitCode === 0) {
  announcePage('dist', 'login-dialog.component');
  completeLicenses('dist');
  const size = firstLoadSize('dist');
  const kilobytes = (bytes: number) => `${(bytes / 1000).toFixed(1)} kB`;
  console.log(`First load: ${kilobytes(size)} compressed, limit ${kilobytes(firstLoadLimit)}`);
  if (size > firstLoadLimit) {
    console.error('The first load is too large.');
    process.exitCode = 1;
  }
  // A server with a strict content policy would leave such a page half dressed.
  if (/<script(?![^>]*\ssrc=)|<style|\son\w+=/i.test(readFileSync('dist/index.html', 'utf8'))) {
    console.error('The page holds inline scripts or styles.');
    process.exitCode = 1;
  }
}
