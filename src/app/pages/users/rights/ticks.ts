/**
 * The rights of a user as ticks: what each page gives him, by its place in the tree, such as
 * "feeder/feeder_calf_list". Fixed rights are the server's alone and have none. Both rights of a page
 * are edited as one: nobody manages what somebody else has closed to him meanwhile.
 */
import type { Right } from '../../../core/session/rights';
import type { UserAccess } from '../../../core/store/records';
import { isRecord, type UnknownRecord } from '../../../core/values';
import type { UserAccessPage } from './user-access-pages';

export type Ticks = Readonly<Record<string, readonly Right[]>>;

export const rights: readonly Right[] = ['access', 'manage'];

export const isFree = (value: unknown) => value === 'granted' || value === 'none';

export const placeOf = ({ key1, key2 }: UserAccessPage): string =>
  key2 ? `${key1}/${key2}` : key1;

/** Areas and their pages, also those that no row shows. */
const nodesOf = (tree: UnknownRecord, path = ''): [place: string, node: UnknownRecord][] =>
  Object.entries(tree).flatMap(([name, node]) =>
    isRecord(node) ? [[path + name, node], ...nodesOf(node, `${path}${name}/`)] : [],
  );

export const ticksOf = (access: UserAccess): Ticks =>
  Object.fromEntries(
    nodesOf(access).map(([place, node]) => [
      place,
      rights.filter((right) => node[right] === 'granted'),
    ]),
  );

/** The whole tree. */
export function withTicks(access: UserAccess, ticks: Ticks): UserAccess {
  const changed = structuredClone(access);
  for (const [place, node] of nodesOf(changed)) {
    const given = ticks[place];
    for (const right of given ? rights : []) {
      if (isFree(node[right])) node[right] = given?.includes(right) ? 'granted' : 'none';
    }
  }
  return changed;
}

const tick = (
  node: UnknownRecord,
  given: readonly Right[] | undefined,
  meant: readonly Right[],
  state: boolean,
) =>
  rights.filter(
    (right) => isFree(node[right]) && (meant.includes(right) ? state : given?.includes(right)),
  );

/** Managing brings access along, and goes with it, as far as the other one is free. */
export function tickOne(
  access: UserAccess,
  ticks: Ticks,
  page: UserAccessPage,
  right: Right,
  state: boolean,
): Ticks {
  const place = placeOf(page);
  const node = Object.fromEntries(nodesOf(access))[place] ?? {};
  const meant = state === (right === 'manage') ? rights : [right];
  return { [place]: tick(node, ticks[place], meant, state) };
}

/** In closed groups, too, and in areas without a row. */
export function tickAll(access: UserAccess, ticks: Ticks, right: Right, state: boolean): Ticks {
  const meant = right === 'access' && !state ? rights : [right];
  return Object.fromEntries(
    nodesOf(access).map(([place, node]) => [place, tick(node, ticks[place], meant, state)]),
  );
}
