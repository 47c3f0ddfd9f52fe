/** The calves that can be checked, in the order of their numbers. */
import type { AnyCalfAddress } from '../../../areas/calves/calf-commands';
import type { Calf, Calves } from '../../../core/store/records';
import { sameJson } from '../../../core/store/tables';
import { isSet } from '../../../core/values';

export interface CalfEntry extends AnyCalfAddress {
  CALF_iso: string;
  CALF_number: number;
  KRV_number?: Calf['KRV_number'];
}

/** Only calves on a feeder that have a number. */
export function entryOf(calf: Calf): CalfEntry[] {
  const { CALF_iso, CALF_number, KRV_number, list, ...address } = calf;
  if (!CALF_iso || CALF_number === undefined || !list?.active) return [];
  const { velmora, api, vorda_api, feeder, vorda_feeder } = address;
  return [{ CALF_iso, CALF_number, KRV_number, velmora, api, vorda_api, feeder, vorda_feeder }];
}

const inOrder = (entries: CalfEntry[]): readonly CalfEntry[] =>
  entries.sort((a, b) => a.CALF_number - b.CALF_number);

export const entriesOf = (calves: Calves): readonly CalfEntry[] =>
  inOrder(Object.values(calves).flatMap(entryOf));

/** A calf that is listed keeps its place until the next whole list, so that nothing moves under a thumb. */
export function withCalf(entries: readonly CalfEntry[], calf: Calf): readonly CalfEntry[] {
  const [entry] = entryOf(calf);
  if (!entry) return entries;
  const place = entries.findIndex(({ CALF_iso }) => CALF_iso === entry.CALF_iso);
  if (place < 0) return inOrder([...entries, entry]);
  return sameJson(entries[place], entry) ? entries : entries.with(place, entry);
}

/** Without those that were taken off, so that nobody judges them in place of the next ones with their numbers. */
export function stillOf(entries: readonly CalfEntry[], calves: Calves): readonly CalfEntry[] {
  const isThere = ({ CALF_iso }: CalfEntry) => isSet(calves[CALF_iso]?.list?.active);
  return entries.every(isThere) ? entries : entries.filter(isThere);
}

/** The text is an expression such as "^12"; one that is none is looked for as it stands. */
export function fitting(entries: readonly CalfEntry[], text: string): readonly CalfEntry[] {
  if (!text) return entries;
  const fits = matcherOf(text);
  return entries.filter(({ CALF_number }) => fits(String(CALF_number)));
}

function matcherOf(text: string): (number: string) => boolean {
  try {
    const expression = new RegExp(text, 'i');
    return (number) => expression.test(number);
  } catch {
    return (number) => number.includes(text);
  }
}
