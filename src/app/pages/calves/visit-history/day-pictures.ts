/** What the diagrams of a calf's last four days show: its visits on a time line from midnight on. */
import type { CalfDay, DecoratedVisit } from '../../../core/format/visits';
import type { Calf, CalfHistoryDay, HistoryVisit } from '../../../core/store/records';
import { intOf, recordOf } from '../../../core/values';

export interface VisitBar {
  /** Fractions of the day. */
  from: number;
  to: number;
  color: string;
  height: number;
  /** Px; without it as wide as the visit was long. */
  width?: number;
}

export interface DayPicture {
  bars: VisitBar[];
  /** The part of the day that lies within the last 24 hours, where it is marked. */
  lastDay?: readonly [from: number, to: number];
  /** The day's speed in ml/min and consumption in ml. */
  speed: number;
  consumed: number;
  /** Visits that count, and all. */
  counts: readonly [number, number];
}

type Mark = Pick<VisitBar, 'color' | 'height'>;

/** How feeders of one interface sort their visits. */
export interface VisitKinds {
  marks: ReadonlyMap<number, Mark>;
  /** For all types that the table does not name; without it they are not drawn. */
  other?: Mark;
  counts: (day: CalfHistoryDay) => readonly [unknown, unknown];
}

const green = '#00ff00';
const red = '#ff0000';
const grey = '#808080';
const blue = '#0000ff';
const yellow = '#ffff00';

/** Green drank all it could, red only a part; grey had no right to drink. */
export const kinds100: VisitKinds = {
  marks: new Map([
    [1, { color: green, height: 30 }],
    [2, { color: '#ff4444', height: 20 }],
    [3, { color: grey, height: 10 }],
  ]),
  counts: ({ cnt_drink, cnt_total }) => [cnt_drink, cnt_total],
};

/** Blue could not drink because of the machine. */
export const kinds110: VisitKinds = {
  marks: new Map([
    [1, { color: green, height: 30 }],
    [2, { color: red, height: 20 }],
    [9, { color: blue, height: 20 }],
  ]),
  other: { color: grey, height: 10 },
  counts: ({ cnt_brk, cnt_total }) => [cnt_brk, cnt_total],
};

/** Yellow had a right and did not want to. From 11 on visits were to a station of another kind. */
export const kinds160: VisitKinds = {
  marks: new Map([
    [1, { color: green, height: 30 }],
    [2, { color: red, height: 20 }],
    [3, { color: grey, height: 20 }],
    [4, { color: yellow, height: 20 }],
    [9, { color: blue, height: 20 }],
    [11, { color: green, height: 15 }],
    [12, { color: red, height: 10 }],
    [14, { color: yellow, height: 10 }],
  ]),
  other: { color: grey, height: 10 },
  counts: ({ visits, visits_by_type }) => [
    recordOf(recordOf(visits_by_type)['2'])['cnt'],
    Object.keys(visits ?? {}).length,
  ],
};

const daySeconds = 86400;
const number = (value: unknown) => Number(value) || 0;

/**
 * The part of today and yesterday that counts for today's figures. A calf whose day amount is three
 * visits or less is fed by the calendar day, not by the last 24 hours.
 */
export function lastDayOf(
  calf: Pick<Calf, 'time' | 'CALF_day_amount' | 'CALF_visit_amount'>,
  day: number,
  midnight: number,
): readonly [number, number] | undefined {
  const rolls = number(calf.CALF_day_amount) > 3 * Math.max(0, number(calf.CALF_visit_amount));
  const now = (number(calf.time) - midnight) / daySeconds;
  if (day === 0) return rolls ? [0, now] : undefined;
  if (day === 1) return [rolls ? now : 0, 1];
  return undefined;
}

/** A day as feeders send it that sort their visits themselves. */
export function pictureOf(day: CalfHistoryDay, kinds: VisitKinds): DayPicture {
  const [some, all] = kinds.counts(day);
  return {
    bars: Object.values(day.visits ?? {})
      .map((visit) => barOf(visit, kinds))
      .filter((bar) => bar !== undefined)
      // What matters more is higher, and lies in front where types are drawn by rank.
      .sort((a, b) => (kinds.other ? 0 : a.height - b.height)),
    speed: number(day.speed),
    consumed: number(day.consumed),
    counts: [number(some), number(all)],
  };
}

function barOf({ ps, pe, type }: HistoryVisit, kinds: VisitKinds): VisitBar | undefined {
  const kind = intOf(type);
  const mark = kind === undefined ? undefined : (kinds.marks.get(kind) ?? kinds.other);
  return mark && { from: number(ps), to: number(pe), ...mark };
}

/** A day of the first feeders, which send only the times of each visit. It is decorated before. */
export function oldPictureOf({ history, ...sums }: CalfDay): DayPicture {
  const visits: DecoratedVisit[] = Object.values(history?.visits ?? {});
  return {
    bars: visits.flatMap(({ percent_boff_start, color, is_grey, is_red }) => {
      const start = percent_boff_start && Math.trunc(Number(percent_boff_start)) / 100;
      if (typeof start !== 'number') return [];
      const height = is_grey ? 10 : is_red ? 20 : 30;
      return [{ from: start, to: start, color: color ?? green, height, width: 3 }];
    }),
    speed: number(sums.average_speed),
    consumed: number(sums.sum_consumptions),
    counts: [number(sums.successful_visits), visits.length],
  };
}
