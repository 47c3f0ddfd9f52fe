// Serves the app with live reload, beside the simulated farm. Options such as `--size large` go to the farm.
import { watch } from 'node:fs';
import { startFarm } from './farm.ts';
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
const farm = await startFarm('public', ['--no-page', ...process.argv.slice(2)]);
console.log('Log in with user farmer, password farmer.\n');
const serve = ['serve', '--proxy-config', 'scripts/dev-proxy.js'];
const env = { ...process.env, FARM: farm.address };
process.exitCode = await ended(start('ng', serve, { env }));
farm.stop();
process.exit();
