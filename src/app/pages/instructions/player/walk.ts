/**
 * The walk with hints through the reader: the title above the cards (-1), then what the card in view
 * has (0 to 4), last the line with all steps (5). Each hint that is closed leads to the next.
 */
export const sections = ['img', 'text', 'warning', 'viewed', 'scrollable'] as const;
export type Section = (typeof sections)[number];

export const sliderHint = 5;

export interface Shown {
  readonly isQuestion: boolean;
  /** What a card has of them. */
  readonly has: Readonly<Partial<Record<Section, boolean>>>;
}

/** What the card does not have is passed over. A question has only the way on. */
export function sectionAt(state: number, { isQuestion, has }: Shown): Section | undefined {
  if (state < 0 || (isQuestion && state < sections.indexOf('scrollable'))) return undefined;
  return sections.slice(state).find((section) => has[section]);
}

export const stateAfter = (section: Section): number => sections.indexOf(section) + 1;

interface Size {
  readonly width: number;
  readonly height: number;
}
interface Box extends Size {
  readonly left: number;
  readonly top: number;
}
export type Side = 'RIGHT' | 'BOTTOM' | 'TOP' | 'LEFT';

export interface HintPlace {
  readonly side: Side;
  readonly left: number;
  readonly top: number;
  /** From the left or upper end of the hint to the middle of what it points at. */
  readonly arrow: number;
}

/** Beside what the hint is about, on the first side with room for it, and never beyond the window. */
export function placeHint(spot: Box, hint: Size, room: Size): HintPlace {
  const right = spot.left + spot.width;
  const bottom = spot.top + spot.height;
  const across = spot.left + (spot.width - hint.width) / 2;
  const along = spot.top + (spot.height - hint.height) / 2;
  const places = [
    { side: 'RIGHT', left: right, top: along, isFree: room.width - right >= hint.width },
    { side: 'BOTTOM', left: across, top: bottom, isFree: room.height - bottom >= hint.height },
    { side: 'TOP', left: across, top: spot.top - hint.height, isFree: spot.top >= hint.height },
    { side: 'LEFT', left: spot.left - hint.width, top: along, isFree: spot.left >= hint.width },
  ] as const;
  const { side, left, top } = places.find(({ isFree }) => isFree) ?? places[1];
  const inside = (place: number, size: number, all: number) =>
    Math.max(0, Math.min(place, all - size));
  const place = {
    left: inside(left, hint.width, room.width),
    top: inside(top, hint.height, room.height),
  };
  const isBeside = side === 'RIGHT' || side === 'LEFT';
  const arrow = isBeside
    ? spot.top + spot.height / 2 - place.top
    : spot.left + spot.width / 2 - place.left;
  return Object.assign(place, { side, arrow });
}
