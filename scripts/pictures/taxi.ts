// The milk taxi in layers of one size, which lie on each other: the taxi, and what is switched on.
// The milk fills the tank's inside from 366 up to 91; the values stand around 376, 226.
import { signs } from './signs.ts';

/**
 * Layers only meet in the right places while they share this coordinate system, so a part keeps
 * the same x and y in each of them. The milk alone passes a size of its own. With no fill by
 * default, open paths stay lines, and a shape that should be solid has to name its fill.
 */
const layer = (content: string, width = 1000, height = 600) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" stroke-linecap="round" stroke-linejoin="round" fill="none">${content}</svg>`;

const line = '#5a6e82';
const dark = '#13263a';
const steel = '#3d5063';
const wall = '#f1f4f7';
const navy = '#003977';

/**
 * Puts the middle of a sign on x, y. That middle is at 24, which scaled by 1.8 is 43.2, hence the
 * 43 taken off: for 444, 440 the group moves to 401, 397 and the middle lands on 444.2, 440.2.
 */
const badge = (sign: string, x: number, y: number) =>
  `<g transform="translate(${x - 43} ${y - 43}) scale(1.8)">${sign}</g>`;

/**
 * The middle is at 580 less the radius, so wheels of any size stand on the same ground: radius 82
 * gives 498, radius 52 gives 528, and both end at 580, just above the ground line.
 */
const wheel = (x: number, r: number) => `
  <circle cx="${x}" cy="${580 - r}" r="${r}" fill="${dark}"/>
  <circle cx="${x}" cy="${580 - r}" r="${r * 0.55}" fill="${wall}"/>
  <circle cx="${x}" cy="${580 - r}" r="${r * 0.16}" fill="${dark}"/>`;

/**
 * Later shapes cover earlier ones, so the order matters: the wheels lie over the frame, and the
 * tank over its feet. The inner rect with half its stroke taken off leaves 168 to 544 across and
 * 82 to 366 down. The milk is drawn 376 wide for exactly this opening, so change them together.
 */
const taxi = layer(`
  <path d="M40 583H960" stroke="#b4c1cd" stroke-width="5"/>
  <path d="M776 312c60 0 120 20 128 90 6 60 -30 90 -60 76 -40 -20 -10 -90 30 -130 26 -26 40 -50 44 -84" stroke="${line}" stroke-width="13"/>
  <path d="M900 218l30 -8 14 50 -34 9z" fill="${steel}"/><path d="M912 212l-5 -22" stroke="${steel}" stroke-width="12"/>
  <path d="M770 190h66q24 0 32 -22l26 -72" stroke="${steel}" stroke-width="20"/>
  <path d="M868 168l26 -72" stroke="${dark}" stroke-width="28"/>
  <path d="M200 384v20M512 384v20" stroke="${line}" stroke-width="30"/>
  <rect x="128" y="400" width="660" height="22" rx="6" fill="${steel}"/>
  <path d="M664 420v70" stroke="${steel}" stroke-width="24"/>
  ${wheel(248, 82)}${wheel(664, 52)}
  <path d="M196 58h92" stroke="${line}" stroke-width="18"/><path d="M230 50h24" stroke="${line}" stroke-width="16"/>
  <rect x="144" y="64" width="424" height="326" rx="34" fill="#dde5ec" stroke="${line}" stroke-width="9"/>
  <rect x="165" y="79" width="382" height="290" rx="10" fill="#b9c5d0" stroke="#8597a8" stroke-width="6"/>
  <path d="M548 297h12M548 228h12M548 160h12" stroke="${line}" stroke-width="6"/>
  <path d="M376 82v250" stroke="${line}" stroke-width="13"/>
  <rect x="618" y="140" width="166" height="262" rx="16" fill="${navy}"/>
  <rect x="638" y="162" width="126" height="78" rx="8" fill="#e3eef7"/>
  <path d="M656 218l28 -24 22 14 38 -32" stroke="#1b5c99" stroke-width="9"/>
  <path d="M662 276h.1M701 276h.1M740 276h.1" stroke="${wall}" stroke-width="26"/>`);

// It lies above the values, so its shaft leaves out the place where they stand.
const mixer = layer(`
  <rect x="334" y="14" width="84" height="52" rx="9" fill="${navy}"/>
  <path d="M376 82v34M376 326v12" stroke="${line}" stroke-width="13"/>
  <path d="M318 334h116l-24 22h-68z" fill="${line}"/>`);

/**
 * Eleven waves of 32 each, from x 180 to 532, which keeps the coil below the tank.
 */
const coil = 'M180 398' + 'l16 -14 16 14'.repeat(11);
/**
 * The same path is drawn twice: the white one, 20 wide, shows as a rim of 4.5 on both sides of the
 * red one, 11 wide, and sets it off from the taxi beneath.
 */
const heatBottom = layer(`
  <path d="${coil}" stroke="#fff" stroke-width="20"/><path d="${coil}" stroke="#b01717" stroke-width="11"/>
  ${badge(signs.heating, 444, 440)}`);

/**
 * The last parameter is a whole attribute put into the tag as it is, or nothing for an unbroken
 * edge.
 */
const jacket = (x: number, y: number, colour: string, edge: string, dashes: string) =>
  `<rect x="${x}" y="${y}" width="32" height="124" rx="10" fill="${colour}" stroke="${edge}" stroke-width="6" ${dashes}/>`;
/**
 * The left one ends at 140 and the right one starts at 572, each 4 away from the tank's outer
 * rect, which runs from 144 to 568.
 */
const jackets = (y: number, colour: string, edge: string, dashes = '') =>
  jacket(108, y, colour, edge, dashes) + jacket(572, y, colour, edge, dashes);

/**
 * Reaches from 96 to 220, and the warm jackets start at 236, so both layers can be shown at once
 * without touching. The badge is at 158, the middle of that height.
 */
const coolSide = layer(
  `${jackets(96, '#a8d1f3', '#1b5c99', 'stroke-dasharray="12 11"')}${badge(signs.cooling, 92, 158)}`,
);
/**
 * 236 plus half of 124 gives 298 for the badge.
 */
const heatSide = layer(`${jackets(236, '#fab459', '#7a4300')}${badge(signs.warmWater, 92, 298)}`);

/**
 * Starts at 402, the lower edge of the control panel, and ends at 872, 560, inside the plug. The
 * plug comes after it and hides that end.
 */
const cable = layer(`
  <path d="M722 402c0 110 40 158 150 158" stroke="#0f5132" stroke-width="14"/>
  <rect x="866" y="536" width="56" height="44" rx="8" fill="#0f5132"/><path d="M922 548h20M922 568h20" stroke="#0f5132" stroke-width="8"/>
  ${badge(signs.power, 818, 486)}`);

/** Lies on the milk, as wide as the tank. */
const milk = layer(
  `
  <path d="M0 16V8q47 -10 94 0t94 0 94 0 94 0v8z" fill="#fff" opacity=".95"/>
  <path d="M0 8q47 -10 94 0t94 0 94 0 94 0" stroke="#d9b45f" stroke-width="4"/>`,
  376,
  16,
);

/** By their paths under assets/. */
export const taxiPictures: Record<string, string> = {
  'pvn/pvn_view_taxi.png': taxi,
  'pvn/pvn_mixer.png': mixer,
  'pvn/pvn_view_heat_bottom.png': heatBottom,
  'pvn/pvn_view_cool_side.png': coolSide,
  'pvn/pvn_view_heat_side.png': heatSide,
  'pvn/pvn_view_cable.png': cable,
  'pvn/pvn_view_milk.png': milk,
};
