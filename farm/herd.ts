/** The animals of a farm, as their seed made them. */
import type { Feeder } from './areas/feeders/feeders.ts';
import type { Barn } from './barn.ts';
import { between, chance, pick } from './chance.ts';
import type { Chance } from './chance.ts';
import { daySeconds } from './drinking.ts';
import type { Drinker } from './drinking.ts';

export interface Calf extends Drinker {
  CALF_iso: string;
  CALF_number: number;
  /** Ear tag as 15 digits. */
  CALF_lom?: string | undefined;
  feeder: Feeder;
  /** Feeding group, counted from 0. */
  group: number;
  pen: number;
  /** A user has granted it a portion beyond its right. */
  forced?: boolean;
  notes: { time_start: number; user?: unknown; text: string }[];
}

const remarks = ['Coughs a little', 'Had to be led to the teat twice', 'Navel treated', 'Twin'];

/** The last remark stands without its author, as those do that a machine has taken over. */
const note = (draw: Chance, born: number): Calf['notes'][number] => {
  const text = pick(draw, remarks);
  const time_start = (born + between(draw, 3, 6)) * daySeconds + between(draw, 6, 18) * 3600;
  return {
    time_start,
    ...(text !== 'Twin' && { user: { user_name: 'farmer', user_id: 1 } }),
    text,
  };
};

/** The animal with that number in the farm's books, `age` days old today. */
export function newCalf(barn: Barn, feeder: Feeder, number: number, age: number): Calf {
  const seed = `${barn.seed}/calf/${number}`;
  const draw = chance(seed);
  const born = barn.clock.day - age;
  const book = barn.farm_id * 100000 + number;
  const tagged = draw() > 0.05;
  const mayFallIll = draw() < 0.6;
  return {
    seed,
    CALF_iso: `999000${100000000 + book * 37}`,
    CALF_number: number,
    ...(tagged && { CALF_lom: `276000${120000000 + book * 13}` }),
    feeder,
    group: Math.min(2, Math.floor(age / 25)),
    pen: (number % 2) + 1,
    born,
    attached: born + between(draw, 2, 5),
    appetite: 0.9 + draw() * 0.14,
    pace: between(draw, 550, 950),
    birthWeight: between(draw, 36, 46),
    gain: between(draw, 620, 980),
    ...(mayFallIll && { ill: { from: between(draw, 8, 55), days: between(draw, 3, 6) } }),
    stations: feeder.packet >= 1006000 ? 2 : 1,
    notes: between(draw, 1, 4) === 1 ? [note(draw, born)] : [],
  };
}

/** The same number of calves for each feeder, of every age at which they drink. */
export function newHerd(barn: Barn, size: number): Calf[] {
  return barn.feeders.flatMap((feeder, at, { length }) => {
    const first = Math.round((size * at) / length) + 1;
    const next = Math.round((size * (at + 1)) / length) + 1;
    return Array.from({ length: next - first }, (_, place) => {
      const age = between(chance(barn.seed, 'age', first + place), 6, 72);
      return newCalf(barn, feeder, first + place, age);
    });
  });
}
