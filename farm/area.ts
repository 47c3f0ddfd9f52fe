/**
 * What an area of the farm is: the commands that it answers, what it remembers, and what happens in
 * it by itself. An area stands in one file of its own in `areas/` and has a row in `commands.ts`.
 */
import type { User } from './areas/login/accounts.ts';
import type { Barn } from './barn.ts';
import type { Clock } from './clock.ts';
import type { Connection } from './connection.ts';
import type { Farm } from './farm.ts';
import type { Message } from './wire.ts';

/** A command of a user who is logged in, and the farm that he looks at. */
export interface Request {
  barn: Barn;
  command: Message;
  user: User;
  connection: Connection;
}

/** Given in place of a reply that comes later: the area sends it itself, with `replyTo`. */
export const later: Message = {};

/** Gives the fields of the reply; nothing when no machine answers. */
export type Answer = (request: Request) => Message | undefined;
export type Commands = Record<string, Answer>;

/** A command of somebody who need not be logged in yet. */
export interface Visit {
  farm: Farm;
  connection: Connection;
  command: Message;
}
export type Visits = Record<string, (visit: Visit) => Message | undefined>;

/** What can be said again at any time: a call for each message. */
export type Repetition = (barn: Barn, farm: Farm) => (() => void)[];

/** `each(feedersOf, tellOfList)` tells the list of every feeder again. */
export const each =
  <Item>(
    items: (barn: Barn, farm: Farm) => Iterable<Item>,
    tell: (barn: Barn, item: Item) => void,
  ): Repetition =>
  (barn, farm) =>
    Array.from(items(barn, farm), (item) => () => tell(barn, item));

/** What a farm says about itself as a whole. */
export const once = (tell: (barn: Barn) => void): Repetition => each((barn) => [barn], tell);

export interface Area {
  /** In several tables where they are for different users: see `managed` and `noted` in `rights.ts`. */
  commands: readonly Commands[];
  /** Tells what has happened since that moment, and changes what it has changed. */
  live?(barn: Barn, before: Clock): void;
  visits?: Visits;
  /** The same as `live`, for what happens outside a farm. */
  tick?(farm: Farm): void;
  /** What a restless farm says of this area, over and over. */
  repeats?: readonly Repetition[];
}

const states: ((barn: Barn) => unknown)[] = [];

/**
 * What an area remembers of each farm: `const notesOf = stateOf((barn) => …)`. It is made together
 * with the farm, and may look at what other areas remember.
 */
export function stateOf<State>(begin: (barn: Barn) => State): (barn: Barn) => State {
  const known = new WeakMap<Barn, { state: State }>();
  const of = (barn: Barn): State => {
    const entry = known.get(barn) ?? { state: begin(barn) };
    known.set(barn, entry);
    return entry.state;
  };
  states.push(of);
  return of;
}

/**
 * What an area remembers of each machine, by MAC, also of those that join the farm later; `place`
 * counts them from 0.
 */
export function stateOfEach<State>(
  macsOf: (barn: Barn) => readonly string[],
  begin: (barn: Barn, mac: string, place: number) => State,
): (barn: Barn) => Map<string, State> {
  const fill = (barn: Barn, known: Map<string, State>) => {
    for (const mac of macsOf(barn))
      if (!known.has(mac)) known.set(mac, begin(barn, mac, known.size));
    return known;
  };
  const of = stateOf((barn) => fill(barn, new Map()));
  return (barn) => fill(barn, of(barn));
}

export const beginStates = (barn: Barn): void => states.forEach((of) => of(barn));
