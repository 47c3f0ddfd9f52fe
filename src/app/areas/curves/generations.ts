/** The two forms in which feeders store their curves, each with what else its feeders do differently. */
import type { Curve } from '../../controls/curve/curve';
import type { Feeder } from '../../core/store/device-records';
import { isVersion, noLimit } from '../../core/store/device-versions';
import { numbered, numberOf, recordOf } from '../../core/values';
import { curves150, curves160 } from './curve-kinds';

/** A curve as it travels. */
export type FeedingCurve = Record<string, number>;

/** How much a standard group gets. */
export type FeedingMode = 'metabolic' | 'restrictiv' | 'adlib';

/** Feeders keep no later one. */
const lastDay = 255;
const places = Array.from({ length: 16 }, (_, place) => place);

/** Every curve begins on day 0, and has one value a day. */
function tidy(points: Curve): Curve {
  const start = points.findIndex(({ day, value }) => day !== 0 || value !== 0);
  const used = start < 0 ? [] : points.slice(start).filter(({ day }) => day <= lastDay);
  if (used[0]?.day !== 0) used.unshift({ day: 0, value: 0 });
  if (used.length > 1 && used.at(-1)?.day === 0) used.pop();
  const rising = used
    .toSorted((a, b) => a.day - b.day)
    .map(({ day, value }, at) => ({ day: at > 0 && day === 0 ? 1 : day, value }));
  return rising.filter(({ day }, at) => day !== rising[at + 1]?.day);
}

/** What a feeder has room for: the start that `tidy` has put before a full curve stays here. */
function fitting(curve: Curve): Curve {
  const isAdded = curve.length > places.length && curve[0]?.value === 0;
  return isAdded ? curve.slice(1) : curve;
}

const isTooLong = (curve: Curve): boolean => fitting(curve).length > places.length;

function pointOf(day: unknown, value: unknown): Curve {
  const [x, y] = [numberOf(day), numberOf(value)];
  return x === undefined || y === undefined ? [] : [{ day: x, value: y }];
}

/** Sixteen places, filled from the last one down. Those left over hold zeros. */
const slots = {
  read: (curve: unknown): Curve =>
    tidy(
      places.flatMap((place) =>
        pointOf(recordOf(curve)[`X${place}`], recordOf(curve)[`Y${place}`]),
      ),
    ),
  write: (curve: Curve): FeedingCurve =>
    Object.fromEntries(
      places.flatMap((place) => {
        const { day, value } = curve[place - places.length + curve.length] ?? { day: 0, value: 0 };
        return [
          [`X${place}`, day],
          [`Y${place}`, value],
        ];
      }),
    ),
};

/** Each value by its day. */
const days = {
  read: (curve: unknown): Curve =>
    tidy(Object.entries(numbered(curve) ?? {}).flatMap(([day, value]) => pointOf(day, value))),
  write: (curve: Curve): FeedingCurve =>
    Object.fromEntries(fitting(curve).map(({ day, value }) => [day, value])),
};

/** Without the digits that computers add to 100 - 99.9. */
const restOf = (value: number) => Number(Math.max(0, 100 - value).toFixed(6));
const rest = (curve: Curve): Curve =>
  curve.map(({ day, value }) => ({ day, value: restOf(value) }));
const nothing = (curve: Curve): Curve => curve.map(({ day }) => ({ day, value: 0 }));

export interface CurveGeneration {
  kinds: typeof curves150;
  read: (curve: unknown) => Curve;
  write: (curve: Curve) => FeedingCurve;
  /** The question for all curves of a group. */
  question: string;
  modes: readonly FeedingMode[];
  /** What becomes of a share of whole milk between 0 and 20 % that somebody types. */
  milkShare: 'rounded' | 'refused';
  /** Only the chosen curve can be switched, and one that is off can be chosen for that. */
  switchesChosen: boolean;
  /** A mix of powders can be compared with other curves. */
  comparesMixes: boolean;
  /** A curve that is changed once more goes to the end of the list of changes. */
  listsLatestLast: boolean;
  /** Curves that follow from a changed one, by their number: the shares of a mix make 100 %. */
  companions: (graph: number, curve: Curve) => readonly (readonly [graph: number, curve: Curve])[];
}

const generation150: CurveGeneration = {
  ...slots,
  kinds: curves150,
  question: 'GET_GROUP_graph',
  modes: ['metabolic', 'restrictiv'],
  milkShare: 'rounded',
  switchesChosen: false,
  comparesMixes: true,
  listsLatestLast: false,
  companions: () => [],
};

const generation160: CurveGeneration = {
  ...days,
  kinds: curves160,
  question: 'GET_GROUP_graphs',
  modes: ['metabolic', 'restrictiv', 'adlib'],
  milkShare: 'refused',
  switchesChosen: true,
  comparesMixes: false,
  listsLatestLast: true,
  companions: (graph, curve) =>
    graph === 3 || graph === 6
      ? [
          [graph + 1, nothing(curve)],
          [graph + 2, rest(curve)],
        ]
      : [],
};

/** Whether a feeder has room for a changed curve and for those that follow from it. */
export const hasRoom = (graph: number, curve: Curve, { companions }: CurveGeneration): boolean =>
  ![curve, ...companions(graph, curve).map(([, other]) => other)].some(isTooLong);

/** Nothing for feeders whose curves cannot be changed from outside. */
export function generationOf({ packet_version }: Pick<Feeder, 'packet_version'>) {
  if (isVersion(packet_version, 1_005_000, 1_005_999)) return generation150;
  return isVersion(packet_version, 1_006_000, noLimit) ? generation160 : undefined;
}
