// Serves the app with live reload, beside the simulated farm. Options go to the farm.
import { watch } from 'node:fs';
import { writeLabels } from './labels.ts';
import { ended, start } from './tools.ts';

writeLabels();
watch('labels', { recursive: true }, () => {
  try {
    writeLabels();
  } catch (error) {
    console.error(String(error)); // half-typed JSON; the next save mends it
  }
});
const running = [
  start('ng', ['serve']),
  start('farm/main.ts', ['--no-page', ...process.argv.slice(2)]),
];
process.exitCode = await Promise.race(running.map(ended));
for (const child of running) child.kill();
process.exit();
