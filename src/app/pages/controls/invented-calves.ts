/** A herd that no farm has, for trying out tables. The same number gives the same calf. */

export interface InventedCalf {
  id: number;
  number: number;
  ear_tag: string;
  age: number;
  birth: number;
  feeder: number;
  pen: number;
  group: number;
  /** Litres drunk today, and allowed. */
  drunk: number;
  allowed: number;
  speed: number;
  weight: number;
  growth: number;
  aborted: number;
  last_visit: number;
}

const secondsPerDay = 86400;

/** A whole number below `limit` that looks like chance. */
function pick(seed: number, field: number, limit: number): number {
  const mixed = Math.imul(seed * 31 + field + 1, 0x9e3779b1);
  return ((mixed ^ (mixed >>> 15)) >>> 0) % limit;
}

export function inventCalf(id: number, now: number): InventedCalf {
  const age = pick(id, 1, 120);
  const allowed = 4 + pick(id, 2, 9) / 2;
  return {
    id,
    number: id + 1,
    ear_tag: `DE 0${String(9_350_000_000 + id * 7)}`.slice(0, 14),
    age,
    birth: now - age * secondsPerDay,
    feeder: 1 + pick(id, 3, 12),
    pen: 1 + pick(id, 4, 40),
    group: 1 + pick(id, 5, 6),
    drunk: Math.round(allowed * pick(id, 6, 11)) / 10,
    allowed,
    speed: 300 + pick(id, 7, 900),
    weight: 38 + age * 0.7 + pick(id, 8, 60) / 10,
    growth: 500 + pick(id, 9, 600),
    aborted: pick(id, 10, 4),
    last_visit: pick(id, 11, 1440) * 60,
  };
}

export function inventHerd(size: number): InventedCalf[] {
  const now = Math.floor(Date.now() / 1000);
  return Array.from({ length: size }, (_, id) => inventCalf(id, now));
}
