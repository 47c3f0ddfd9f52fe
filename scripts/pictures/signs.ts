// The signs of what a milk taxi does. The same ones stand in lists, in the calendar and on the taxi.

const sign = (colour: string, glyph: string) => `
  <circle cx="24" cy="24" r="23" fill="${colour}" stroke="#fff" stroke-width="2"/>
  <g fill="none" stroke="#fff" stroke-width="3">${glyph}</g>`;

/**
 * The flame inside the heating sign is filled with this too, so it looks like a hole in the white
 * flame through which the disc shows.
 */
const heat = '#b01717';
/**
 * Serves as the disc of feeding and info. The two short marks on the white vessel are drawn in it
 * as well, so they look cut out.
 */
const feed = '#003977';
const clean = '#0f5132';

/**
 * One arm of the flake, from the middle of the sign up to y 9, with a barb from 19 to 29 across
 * it. It has to start at 24 24, because cooling turns six copies around that point in steps of 60
 * degrees. It names no stroke of its own and takes the white one, 3 wide, from the group in
 * sign().
 */
const flakeArm = '<path d="M24 24V9M19 11.5l5 5 5 -5"/>';

/** Each fills 48 by 48. */
export const signs = {
  heating: sign(
    heat,
    `<path d="M25 7c1 8 11 11 11 21a12 12 0 0 1 -24 0c0 -6 3 -9 5 -12 1 3 2 5 4 6 2 -5 0 -10 4 -15z" fill="#fff" stroke="none"/>
    <path d="M24 37a5.5 5.5 0 0 1 -5.5 -5.500c0 -4 4 -5 5.5 -9 2 4 5.5 5 5.5 9a5.5 5.5 0 0 1 -5.5 5.500z" fill="${heat}" stroke="none"/>`,
  ),
  cooling: sign(
    '#1b5c99',
    [0, 60, 120, 180, 240, 300]
      .map((turn) => `<g transform="rotate(${turn} 24 24)">${flakeArm}</g>`)
      .join(''),
  ),
  pasteurising: sign(
    '#5f3500',
    `<path d="M16 13a4.5 4.5 0 0 1 9 0v13a8 8 0 1 1 -9 0z"/><path d="M20.5 20v13" stroke-width="4"/>
    <path d="M34 26V12M29.5 16.500L34 12l4.5 4.5"/>`,
  ),
  cleaning: sign(
    clean,
    `<g transform="rotate(40 24 24)"><path d="M24 7v11" stroke-width="5"/>
    <path d="M13 19h22v7H13z" fill="#fff"/><path d="M14 30v7M19 30v9M24 30v9M29 30v9M34 30v7"/></g>`,
  ),
  feeding: sign(
    feed,
    `<path d="M22 13V9.500q2 -3 4 0V13z" fill="#fff"/><path d="M17.5 15.500h13" stroke-width="4"/>
    <path d="M17 21h14v14a4 4 0 0 1 -4 4h-6a4 4 0 0 1 -4 -4z" fill="#fff"/>
    <path d="M25 26h6M25 31h6" stroke="${feed}" stroke-width="2.5"/>`,
  ),
  warmWater: sign(
    '#7a4300',
    `<path d="M17 11h14" stroke-width="4"/><path d="M24 12v7" stroke-width="4"/>
    <path d="M10 19h18a8 8 0 0 1 8 8v3h-8v-2q0 -1 -1 -1H10z" fill="#fff" stroke-width="1"/>
    <path d="M32 33c-2 3 -3 4 -3 5.500a3 3 0 0 0 6 0c0 -1.5 -1 -2.5 -3 -5.500z" fill="#fff" stroke="none"/>`,
  ),
  power: sign(
    clean,
    `<path d="M19 10v8M29 10v8" stroke-width="4"/><path d="M14 19h20v4a10 10 0 0 1 -20 0z" fill="#fff"/><path d="M24 33v8" stroke-width="4"/>`,
  ),
  note: sign(
    '#13263a',
    `<path d="M13 13h22a2 2 0 0 1 2 2v14a2 2 0 0 1 -2 2H24l-7 7v-7h-4a2 2 0 0 1 -2 -2V15a2 2 0 0 1 2 -2z" fill="#fff" stroke-width="1"/>
    <path d="M16 19h16M16 25h10" stroke="#13263a" stroke-width="2.5"/>`,
  ),
  info: sign(feed, `<path d="M24 22v13" stroke-width="5"/><path d="M24 13v.1" stroke-width="6"/>`),
};

/**
 * The sides run from x 4 to 44, and half of the 5 wide stroke lies outside them, so the drawing
 * reaches from 1.5 to 46.5 and still fits into 48. The second part of the mark is a line only 0.1
 * long: its round ends make it a dot, and these come from the svg around it. When ground and line
 * are the same colour, as in ALERT, the triangle is one solid shape.
 */
const triangle = (ground: string, line: string, mark: string) => `
  <path d="M24 6L44 41H4z" fill="${ground}" stroke="${line}" stroke-width="5"/>
  <path d="M24 18v11M24 35.500v.1" stroke="${mark}" stroke-width="4.5"/>`;

/**
 * Signs are bare pieces without an svg of their own, so that taxi.ts can also set them into its
 * layers. Whatever wraps them must set round line ends, as this does, or the dots of info and of
 * the triangles all but vanish.
 */
const icon = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 48 48" stroke-linecap="round" stroke-linejoin="round">${content}</svg>`;

/** By their paths under assets/. */
export const signPictures: Record<string, string> = {
  'pvn/action_heizen.png': icon(signs.heating),
  'pvn/action_kuehlen.png': icon(signs.cooling),
  'pvn/action_pasteurisieren.png': icon(signs.pasteurising),
  'pvn/action_reinigen.png': icon(signs.cleaning),
  'pvn/info_new.png': icon(signs.info),
  'calendar/PVN_CLEANING_PROCESS.png': icon(signs.cleaning),
  'calendar/PVN_COOLING_PROCESS.png': icon(signs.cooling),
  'calendar/PVN_FEEDING_PROCESS.png': icon(signs.feeding),
  'calendar/PVN_HEATING_PROCESS.png': icon(signs.heating),
  'calendar/PVN_PASTEURIZATION_PROCESS.png': icon(signs.pasteurising),
  'calendar/Button_Note.png': icon(signs.note),
  'calendar/ALERT.png': icon(triangle('#b01717', '#b01717', '#fff')),
  'calendar/NO_ALERT.png': icon(triangle('#fff', '#384c5f', '#384c5f')),
};
