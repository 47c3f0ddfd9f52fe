/**
 * The letters of the terminals' screens, as strokes of a pen. Each pair of digits is a point: columns
 * 0 to 4, rows 0 (top) to 6 (the line that letters stand on) and 8 (below it). `~` makes a stroke
 * round.
 */
const loop = '~343606023234';
const ring = '~204046060020';

const strokes: Record<string, string> = {
  A: '062046 1434',
  B: '0006 ~002040432303 ~032343462606',
  C: '~414000064645',
  D: '0006 ~002040462606',
  E: '40000646 0333',
  F: '400006 0333',
  G: '~414000064643 4323',
  H: '0006 4046 0343',
  I: '0006',
  J: '~3033360604',
  K: '0006 400346',
  L: '000646',
  M: '0600244046',
  N: '06004640',
  O: ring,
  P: '0006 ~002040432303',
  Q: `${ring} 3446`,
  R: '0006 ~002040432303 2346',
  S: '~4140000343460605',
  T: '0040 2026',
  U: '~000306464340',
  V: '002640',
  W: '0016223640',
  X: '0046 4006',
  Y: '002340 2326',
  Z: '00400646',
  a: `${loop} 3236`,
  b: `${loop} 0006`,
  c: '~333202063635',
  d: `${loop} 3036`,
  e: '0434 ~343202063635',
  f: '~30101316 0222',
  g: `${loop} ~3235380807`,
  h: '0006 ~0402323436',
  i: '0206 0000',
  j: '~12151808 1010',
  k: '0006 320436',
  l: '~00040616',
  m: '0206 ~0402222426 ~2422424446',
  n: '0206 ~0402323436',
  o: loop,
  p: `${loop} 0208`,
  q: `${loop} 3238`,
  r: '0206 ~040222',
  s: '~3332020434360605',
  t: '~10131626 0222',
  u: '~0204063634 3236',
  v: '022642',
  w: '0216233642',
  x: '0236 3206',
  y: '0226 4218',
  z: '02320636',
  ä: `${loop} 3236 0000 3030`,
  ö: `${loop} 0000 3030`,
  ü: '~0204063634 3236 0000 3030',
  ß: '~060300303313 ~13333616',
  0: ring,
  1: '022026',
  2: '~0100404306 0646',
  3: '~0100404323 ~2343460605',
  4: '300444 3036',
  5: '400002 ~0242460605',
  6: '~4140000646420204',
  7: '004026',
  8: '~204043030020 ~234346060323',
  9: '~0506464000044442',
  '.': '0606',
  ',': '0607',
  ':': '0202 0606',
  '-': '0323',
  '+': '0444 2226',
  '=': '0343 0545',
  '/': '0630',
  '%': '0640 0101 4545',
  '°': '~102022020010',
  '#': '1016 3036 0242 0444',
  '?': '~0100404324 2626',
  '!': '0004 0606',
  '>': '022406',
};

type Point = readonly [number, number];

/** Cuts the corners of a stroke; its ends stay. */
function rounded(points: readonly Point[]): Point[] {
  const cut = points.slice(1).flatMap(([x, y], at): Point[] => {
    const [fromX, fromY] = points[at] ?? [x, y];
    const part = (share: number): Point => [
      fromX + (x - fromX) * share,
      fromY + (y - fromY) * share,
    ];
    return [part(0.25), part(0.75)];
  });
  return [...points.slice(0, 1), ...cut, ...points.slice(-1)];
}

function strokeOf(text: string): Point[] {
  const points = Array.from(text.matchAll(/(\d)(\d)/g), ([, x, y]): Point => [
    Number(x),
    Number(y),
  ]);
  return text.startsWith('~') ? rounded(rounded(rounded(points))) : points;
}

export interface Letter {
  width: number;
  strokes: Point[][];
}

const letters = new Map(
  Object.entries(strokes).map(([letter, text]) => {
    const points = text.split(' ').map(strokeOf);
    return [letter, { width: Math.max(...points.flat().map(([x]) => x)), strokes: points }];
  }),
);

/** What the screen has no letter for is a gap. */
export const letterOf = (letter: string): Letter =>
  letters.get(letter) ?? { width: 1, strokes: [] };
