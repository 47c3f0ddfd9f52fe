/**
 * Which feeder a message or a calf belongs to. A feeder is named by its controller and itself, in
 * the fields of its family.
 */
import type { FeederAddress } from '../transport/protocol';

const fields = ['api', 'feeder', 'vorda_api', 'vorda_feeder', 'velmora'] as const;

export function namesFeeder(address: FeederAddress): boolean {
  return Boolean((address.api && address.feeder) || (address.vorda_api && address.vorda_feeder));
}

export function sameController(a: FeederAddress, b: FeederAddress): boolean {
  return Boolean((a.api && a.api === b.api) || (a.vorda_api && a.vorda_api === b.vorda_api));
}

export function sameFeeder(a: FeederAddress, b: FeederAddress): boolean {
  return Boolean(
    (a.api && a.feeder && a.api === b.api && a.feeder === b.feeder) ||
    (a.vorda_api &&
      a.vorda_feeder &&
      a.vorda_api === b.vorda_api &&
      a.vorda_feeder === b.vorda_feeder),
  );
}

/** Takes over the whole address: what the source leaves out, the target loses. */
export function copyAddress(source: FeederAddress, target: FeederAddress): void {
  for (const field of fields) {
    if (source[field]) target[field] = source[field];
    else if (field in target) delete target[field];
  }
}

/** What each feeder said about each calf, by `CALF_iso`. */
export class ByFeeder<T> {
  private readonly controllers = new Map<string, Map<string, Map<string, T>>>();

  of(address: FeederAddress): Map<string, T> {
    const feeders = entryOf(this.controllers, address.api || address.vorda_api);
    return entryOf(feeders, address.feeder || address.vorda_feeder);
  }

  /** What any feeder of the same controller said: its feeders share their calves. */
  ofSibling(address: FeederAddress, iso: string): T | undefined {
    const feeders = this.controllers.get(address.api || address.vorda_api || '');
    return feeders && [...feeders.values()].find((calves) => calves.has(iso))?.get(iso);
  }

  /** Forgets one controller, or all. */
  clear(controller?: string): void {
    if (controller) this.controllers.delete(controller);
    else this.controllers.clear();
  }
}

function entryOf<T>(map: Map<string, Map<string, T>>, key = ''): Map<string, T> {
  const entry = map.get(key) ?? new Map<string, T>();
  map.set(key, entry);
  return entry;
}
