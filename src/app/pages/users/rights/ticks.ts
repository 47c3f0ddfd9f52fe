/**
 * The rights of a user as ticks: those that can be given or taken, each by its place in the tree, such
 * as "feeder/feeder_calf_list/access". Fixed ones are the server's alone and have none.
 */
import type { Right } from '../../../core/session/rights';
import type { AccessValue, UserAccess } from '../../../core/store/records';
import { isRecord } from '../../../core/values';
import type { UserAccessPage } from './user-access-pages';

export type Ticks = Readonly<Record<string, boolean>>;

type Change = (value: AccessValue, place: string) => AccessValue;

function changeRights(node: object, change: Change, path = ''): object {
  return Object.fromEntries(
    Object.entries(node).map(([name, value]: [string, unknown]) => {
      const place = path + name;
      const changed = isRecord(value)
        ? changeRights(value, change, `${place}/`)
        : change(value as AccessValue, place);
      return [name, changed];
    }),
  );
}

const isFree = (value: AccessValue) => value === 'granted' || value === 'none';

export function ticksOf(access: UserAccess): Ticks {
  const ticks: [string, boolean][] = [];
  changeRights(access, (value, place) => {
    if (isFree(value)) ticks.push([place, value === 'granted']);
    return value;
  });
  return Object.fromEntries(ticks);
}

/** The whole tree, also what no row shows. */
export const withTicks = (access: UserAccess, ticks: Ticks): UserAccess =>
  changeRights(access, (value, place) => {
    const tick = ticks[place];
    if (tick === undefined || !isFree(value)) return value;
    return tick ? 'granted' : 'none';
  }) as UserAccess;

export const placeOf = ({ key1, key2 }: UserAccessPage, right: Right): string =>
  [key1, key2, right].filter(Boolean).join('/');

/** Managing brings access along, and goes with it, as far as the other one is free. */
export function tickOne(ticks: Ticks, page: UserAccessPage, right: Right, state: boolean): Ticks {
  const tick = { [placeOf(page, right)]: state };
  const other = placeOf(page, right === 'manage' ? 'access' : 'manage');
  const follows = state === (right === 'manage') && other in ticks;
  return follows ? { ...tick, [other]: state } : tick;
}

/** In closed groups, too, and in areas without a row. */
export function tickAll(ticks: Ticks, right: Right, state: boolean): Ticks {
  const isMeant = (place: string) =>
    place.endsWith(`/${right}`) || (right === 'access' && !state && place.endsWith('/manage'));
  return Object.fromEntries(
    Object.keys(ticks)
      .filter(isMeant)
      .map((place) => [place, state]),
  );
}
