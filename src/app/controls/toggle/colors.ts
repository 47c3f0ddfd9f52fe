/** The colours that a check box can take, by the words that name the lines of feeding curves too. */
export const colors = {
  black: 'black',
  brown: '#c63333',
  darkyellow: '#fcd67b',
  green: '#449f6f',
  grey: '#898989',
  lightbrown: '#742a2a',
  lightgreen: '#77cf9f',
  lightyellow: '#f4f959',
  orange: '#fab459',
  pink: '#ff007f',
  red: '#ff4444',
  turquoise: '#40e0d0',
  violet: '#8a2be2',
  yellow: '#f4f959',
};

export type ColorName = keyof typeof colors;

/** A white mark would not be seen on these. */
export const lightColors: ReadonlySet<string> = new Set<ColorName>([
  'darkyellow',
  'lightgreen',
  'lightyellow',
  'orange',
  'turquoise',
  'yellow',
]);
