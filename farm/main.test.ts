import { spawn } from 'node:child_process';
import { connect } from 'node:net';
import { expect, onTestFinished, test } from 'vitest';

/** What it says once it runs. */
async function start(...options: string[]): Promise<string> {
  const farm = spawn(process.execPath, ['farm/main.ts', '--no-page', '--port', '0', ...options]);
  onTestFinished(() => void farm.kill());
  let said = '';
  for await (const text of farm.stdout) {
    said += String(text);
    if (said.includes('Ctrl+C')) break;
  }
  return said;
}

test('the farm runs without a page beside the development server, and refuses what it does not know', async () => {
  const said = await start();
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

test.each([
  ['listens to this machine only', [], 'error'],
  ['listens to the network when it is told to', ['--host', '0.0.0.0'], 'connect'],
])('the farm %s', async (_, options, outcome) => {
  const said = await start(...options);
  const ports = Array.from(said.matchAll(/(?:localhost:|port )(\d+)/g), ([, port]) => Number(port));
  expect(ports).toHaveLength(3);
  // This machine too, but by an address that others could have.
  const attempt = (port: number) =>
    new Promise<string>((resolve) => {
      const socket = connect(port, '127.0.0.2');
      socket.on('connect', () => resolve('connect')).on('error', () => resolve('error'));
      onTestFinished(() => void socket.destroy());
    });
  expect(await Promise.all(ports.map(attempt))).toEqual([outcome, outcome, outcome]);
});
