// Starts a simulated farm of one's own, which serves a built app on any free port.
import { createInterface } from 'node:readline';
import type { Told, Wish } from '../farm/control.ts';
import { start } from './tools.ts';

export interface OwnFarm {
  /** Of the page, with a slash at its end. */
  address: string;
  stop(): void;
}

export async function startFarm(folder: string, more: readonly string[] = []): Promise<OwnFarm> {
  const options = ['--port', '0', '--page', folder, ...more];
  const child = start('farm/main.ts', options, {
    stdio: ['ignore', 'pipe', 'inherit'],
    // Halves what its start costs.
    env: { ...process.env, NODE_COMPILE_CACHE: 'node_modules/.cache/farm' },
  });
  if (!child.stdout) throw new Error('The farm says nothing.');
  let address: string | undefined;
  for await (const line of createInterface(child.stdout)) {
    address = /http:\S+/.exec(line)?.[0];
    if (address) break;
  }
  if (!address) throw new Error('The farm did not start.');
  // A pipe that nobody reads would hold it up.
  child.stdout.resume();
  return { address, stop: () => child.kill() };
}

/** Has something happen on a farm, or lets it tell what it has heard. */
export async function wish(address: string, wanted: Wish): Promise<Told> {
  const body = JSON.stringify(wanted);
  const response = await fetch(`${address}farm/control`, { method: 'POST', body });
  if (!response.ok) throw new Error(await response.text());
  return (await response.json()) as Told;
}
