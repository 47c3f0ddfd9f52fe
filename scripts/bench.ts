// Prints how long the app takes: `npm run bench messages` runs only that part, and
// `npm run bench lists -- --compare` sets the tables beside two well-known lists.
import { availableParallelism, loadavg } from 'node:os';
import { ended, start } from './tools.ts';

const parts = ['first-page', 'messages', 'lists', 'calf-list', 'scrolling'];
const options = process.argv.slice(2).filter((name) => name.startsWith('--'));
const wanted = process.argv.slice(2).filter((name) => !options.includes(name));
const unknown = wanted.find((name) => !parts.includes(name));
if (unknown) {
  console.error(`There is no part "${unknown}", only ${parts.join(', ')}.`);
  process.exit(1);
}
const [load = 0] = loadavg();
if (load > availableParallelism() / 2) {
  console.log('Other programs keep this machine busy: all times will be too long.');
}
for (const part of parts.filter((name) => wanted.length === 0 || wanted.includes(name))) {
  process.exitCode ||= await ended(start(`scripts/bench/${part}.ts`, options));
}
