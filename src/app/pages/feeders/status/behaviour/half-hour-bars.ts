/** Where the bars of a day's half hours stand: milk grows up, visits without milk grow down. */
import type { HalfHours, VisitKind } from '../../../../areas/feeders/half-hours';

export interface BarLook {
  /** From the line in the middle outwards. */
  up: Partial<Record<VisitKind, string>>;
  down: Partial<Record<VisitKind, string>>;
  /** The first feeders draw whole pixels from the slot's left edge, later ones stand a little aside. */
  isWhole?: boolean;
}

const [green, red, grey, blue, yellow] = ['#00ff00', '#ff0000', '#808080', '#0000ff', '#ffff00'];

export const barLooks = {
  first: {
    up: { consumed: green },
    down: { without_credit: grey, without_consum: red },
    isWhole: true,
  },
  generation110: {
    up: { consumed: green },
    down: { no_feeding_possible: blue, without_credit: grey, without_consum: red },
  },
  generation116: {
    up: { consumed: green, aborted: red },
    down: { no_feeding_possible: blue, without_credit: grey, without_consum: yellow },
  },
} satisfies Record<string, BarLook>;

export interface Bar {
  x: number;
  y: number;
  width: number;
  height: number;
  color: string;
}

const { round } = Math;

/** `heights` are shares of half the height; what is taller is cut off by the edge. */
export function barsOf(day: HalfHours, look: BarLook, width: number, height: number): Bar[] {
  const { up, down, isWhole = false } = look;
  const barWidth = round(round(width / 48) / 1.5);
  const middle = isWhole ? round(height / 2) : height / 2;
  return Object.entries(day).flatMap(([slot, values]) => {
    const place = round((width * round((Number(slot) / 48) * 100)) / 100);
    const x = isWhole ? place : place + barWidth / 4;
    const tall = (kind: string) => {
      const share = values[kind as VisitKind] ?? 0;
      return isWhole
        ? round(((height / 2) * round(100 * share)) / 100)
        : round((height / 2) * share);
    };
    const stack = (colors: BarLook['up'], begin: number, direction: 1 | -1): Bar[] => {
      let from = begin;
      return Object.entries(colors).flatMap(([kind, color]) => {
        const length = tall(kind);
        const y = direction > 0 ? from : from - length;
        from += direction * length;
        return length > 0 ? [{ x, y, width: barWidth, height: length, color }] : [];
      });
    };
    return [...stack(up, middle - 1, -1), ...stack(down, isWhole ? middle : middle + 1, 1)];
  });
}

/** One path for all bars of a colour. */
export function pathsOf(bars: readonly Bar[]): { color: string; path: string }[] {
  const paths = new Map<string, string>();
  for (const { x, y, width, height, color } of bars) {
    const path = `M${x} ${y}h${width}v${height}h${-width}z`;
    paths.set(color, (paths.get(color) ?? '') + path);
  }
  return Array.from(paths, ([color, path]) => ({ color, path }));
}
