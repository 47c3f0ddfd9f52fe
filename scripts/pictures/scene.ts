// What the drawings of calves stand in: the colours of all of them, straw, and the barn.

export const size = 600;

export const colours = {
  coat: '#3b2d26',
  coatDark: '#2a1f1a',
  coatLight: '#58453a',
  white: '#faf6ee',
  whiteDark: '#ded5c6',
  skin: '#e9b3a4',
  skinDark: '#cb8676',
  nostril: '#5c332d',
  tag: '#fbc91d',
  tagDark: '#c99400',
  straw: '#ecd69c',
  strawDark: '#cba65a',
  strawLight: '#f8eabf',
};

/** Spreads things evenly without a pattern, and the same way each time. */
const spread = (index: number, step: number) => (index * step) % 1;

/** Loose stalks between two heights, the nearer ones longer. */
export function stalks(top: number, bottom: number, count: number, first = 1): string {
  const { strawDark, strawLight } = colours;
  const lines = { [strawDark]: '', [strawLight]: '' };
  for (let index = first; index < first + count; index++) {
    const y = top + spread(index, 0.7548777) * (bottom - top);
    const x = spread(index, 0.5698403) * (size + 60) - 30;
    const length = 30 + 34 * spread(index, 0.3819661);
    const angle = (spread(index, 0.6180339) - 0.5) * 1.5;
    const end = `${(length * Math.cos(angle)).toFixed(1)} ${(length * Math.sin(angle)).toFixed(1)}`;
    lines[index % 3 ? strawDark : strawLight] += `M${x.toFixed(1)} ${y.toFixed(1)}l${end}`;
  }
  return Object.entries(lines)
    .map(([colour, path]) => `<path d="${path}" stroke="${colour}" stroke-width="5" fill="none"/>`)
    .join('');
}

/** Bedding seen from above. */
export const bedding = `<rect width="${size}" height="${size}" fill="${colours.straw}"/>${stalks(0, size, 110)}`;

/** The wall of the barn with its beam, and straw up to the given height. */
export const barn = (floor: number, wall = '#d3e4ee') => `
  <rect width="${size}" height="${size}" fill="${wall}"/>
  <rect width="${size}" height="62" fill="#93a6b4"/>
  <rect y="62" width="${size}" height="9" fill="#7c909f"/>
  <path d="M0 ${floor}q150 -16 300 -4t300 -4V${size}H0z" fill="${colours.straw}"/>
  ${stalks(floor + 14, size, Math.round((size - floor) / 4))}`;

export const drawing = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${size} ${size}" stroke-linecap="round" stroke-linejoin="round">${content}</svg>`;
