import { execFile } from 'node:child_process';
import { expect, test } from 'vitest';

test('a script that fails leaves nothing running that it has started', async () => {
  const script = `
    import { start } from './scripts/tools.ts';
    start('farm/main.ts', ['--no-page', '--port', '0']);
    throw new Error('No browser');`;
  // Whatever still runs keeps its output open.
  const said = await new Promise((resolve) => {
    const options = ['--input-type=module', '--eval', script];
    execFile(process.execPath, options, (error) => resolve(error?.message));
  });
  expect(said).toContain('No browser');
});
