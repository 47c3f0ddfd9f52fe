// Prints how long the app takes: `npm run bench messages` runs only that part.
import { availableParallelism, loadavg } from 'node:os';
import { ended, start } from './tools.ts';

const parts = ['first-page', 'messages'];
const wanted = process.argv.slice(2);
const unknown = wanted.find((name) => !parts.includes(name));
if (unknown) {
  console.error(`There is no part "${unknown}", only ${parts.join(' and ')}.`);
  process.exit(1);
}
const [load = 0] = loadavg();
if (load > availableParallelism() / 2) {
  console.log('Other programs keep this machine busy: all times will be too long.');
}
for (const part of parts.filter((name) => wanted.length === 0 || wanted.includes(name))) {
  process.exitCode ||= await ended(start(`scripts/bench/${part}.ts`, []));
}
