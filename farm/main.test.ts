import { spawn } from 'node:child_process';
import { expect, onTestFinished, test } from 'vitest';

test('the farm runs without a page beside the development server', async () => {
  const farm = spawn(process.execPath, ['farm/main.ts', '--no-page', '--port', '0']);
  onTestFinished(() => void farm.kill());
  let said = '';
  for await (const text of farm.stdout) {
    said += String(text);
    if (said.includes('Ctrl+C')) break;
  }
  expect(said).toContain('The cloud relay answers on http');
});
