// Serves the app from the simulated farm, built anew if a source is newer than the last build.
import { globSync, statSync } from 'node:fs';
import { ended, start } from './tools.ts';

const newest = (...patterns: string[]) =>
  Math.max(0, ...globSync(patterns).map((file) => statSync(file).mtimeMs));

const sources = newest('{src,labels,public}/**', '{angular,package-lock,tsconfig*}.json');
const built = newest('dist/index.html');
const status = built < sources ? await ended(start('scripts/build.ts', [])) : 0;
process.exitCode = status || (await ended(start('farm/main.ts', process.argv.slice(2))));
