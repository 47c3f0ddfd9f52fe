// Serves the app with live reload, beside the simulated farm. Options such as `--size large` go to the farm.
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
// The page looks for its farm on port 2105. Where that is taken, a farm of `npm start` runs there.
const ports = ['--port', '0', '--farm-port', '2105'];
const farm = start('farm/main.ts', ['--no-page', ...ports, ...process.argv.slice(2)]);
process.exitCode = await ended(start('ng', ['serve']));
farm.kill();
process.exit();
