import { spawn } from 'node:child_process';
import { expect, onTestFinished, test } from 'vitest';

test('the farm runs without a page beside the development server, and refuses what it does not know', async () => {
  const farm = spawn(process.execPath, ['farm/main.ts', '--no-page', '--port', '0']);
  onTestFinished(() => void farm.kill());
  let said = '';
  for await (const text of farm.stdout) {
    said += String(text);
    if (said.includes('Ctrl+C')) break;
  }
  const [, port] = /The cloud relay answers on http:\/\/localhost:(\d+)/.exec(said) ?? [];
  const attempt = (path: string) =>
    new Promise<string>((resolve) => {
      const socket = new WebSocket(`ws://localhost:${port}${path}`);
      socket.onopen = socket.onerror = ({ type }) => resolve(type);
    });
  expect(await attempt('/velnet_websocket')).toBe('open');
  expect(await attempt('/feeder_demo')).toBe('open');
  expect(await attempt('/nowhere')).toBe('error');
});
