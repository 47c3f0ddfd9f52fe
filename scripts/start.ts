// Serves the app from the simulated farm, built anew if a source is newer than the last build.
import { globSync, readFileSync, statSync } from 'node:fs';
import { ended, start } from './tools.ts';

const newest = (...patterns: string[]) =>
  Math.max(0, ...globSync(patterns).map((file) => statSync(file).mtimeMs));

/** The last build holds every change, and is not one for a subfolder, which works only there. */
const isBuilt = () =>
  newest('dist/index.html') >=
    newest('{src,labels,public}/**', '{angular,package-lock,tsconfig*}.json') &&
  readFileSync('dist/index.html', 'utf8').includes('<base href="/"');

const options = process.argv.slice(2);
const needsBuild = !options.includes('--help') && !isBuilt();
const status = needsBuild ? await ended(start('scripts/build.ts', [])) : 0;
process.exitCode = status || (await ended(start('farm/main.ts', options)));
