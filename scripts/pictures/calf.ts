// Calves as a whole: from the front, from the side, standing, lying and getting up.
import { colours } from './scene.ts';

const { coat, coatDark, coatLight, white, whiteDark, skin, skinDark, nostril } = colours;

const earTag = (x: number, y: number, turn: number) => `
  <g transform="translate(${x} ${y}) rotate(${turn})">
    <rect x="-19" y="-6" width="38" height="44" rx="7" fill="${colours.tag}" stroke="${colours.tagDark}" stroke-width="3"/>
    <circle cy="5" r="4.5" fill="${colours.tagDark}"/>
    <path d="M-9 18h18M-9 27h18" stroke="${colours.tagDark}" stroke-width="4"/>
  </g>`;

interface Mood {
  /** How far the ears hang, in degrees. */
  ears: number;
  /** How far the upper lid hangs over the eye, from 0 to 1. */
  lids: number;
}

/** The upper lid over an eye around 0, 0. */
function lid(closed: number, rx: number, ry: number): string {
  const edge = -0.35 * ry + closed * ry;
  const sag = closed ? 0.35 * ry : -1.3 * ry;
  const line = `M${-rx} ${edge}q${rx} ${sag} ${2 * rx} 0`;
  return `
    <path d="${line}C${rx} ${-1.4 * ry} ${-rx} ${-1.4 * ry} ${-rx} ${edge}z" fill="${coatLight}"/>
    <path d="${line}" stroke="${coatDark}" stroke-width="5" fill="none"/>`;
}

const frontEar = (hang: number, tag: string) => `
  <g transform="rotate(${hang} 372 196)">
    <path d="M362 176c34 -34 92 -44 128 -22 12 8 12 18 2 28 -32 34 -90 46 -130 34z" fill="${coat}"/>
    <path d="M384 190c26 -22 64 -30 92 -20 -24 24 -62 34 -92 30z" fill="${skin}"/>
    <path d="M384 197c24 -4 50 -12 70 -22" stroke="${skinDark}" stroke-width="4" fill="none"/>
    ${tag}
  </g>`;

const frontEye = (lids: number) => `
  <g transform="translate(376 268)">
    <ellipse rx="28" ry="26" fill="${coatDark}"/>
    <ellipse rx="21" ry="20" fill="#140d0a"/>
    <path d="M-15 9a18 17 0 0 0 30 0" stroke="#6b4a38" stroke-width="5" fill="none"/>
    <circle cx="-6" cy="${-7 + 14 * lids}" r="${7 - 3 * lids}" fill="#fff"/>
    ${lid(lids, 27, 25)}
  </g>`;

const mirrored = (content: string) => `<g transform="matrix(-1 0 0 1 600 0)">${content}</g>`;

/** The head from the front, its poll at 300, 150. */
export const frontHead = ({ ears, lids }: Mood) => `
  ${mirrored(frontEar(ears, ''))}${frontEar(ears, earTag(446, 182, 8 - ears))}
  <path d="M300 138c-52 0 -88 22 -92 68 -4 42 10 84 24 124 8 24 10 50 12 74h112c2 -24 4 -50 12 -74 14 -40 28 -82 24 -124 -4 -46 -40 -68 -92 -68z" fill="${coat}"/>
  <path d="M300 150c-20 4 -26 26 -24 52 3 40 -8 74 -22 108 -10 26 -12 58 -10 88h112c2 -30 0 -62 -10 -88 -14 -34 -25 -68 -22 -108 2 -26 -4 -48 -24 -52z" fill="${white}"/>
  <path d="M274 140q10 -22 26 -22 16 0 26 22 -12 16 -26 26 -14 -10 -26 -26z" fill="${coatLight}"/>
  ${mirrored(frontEye(lids))}${frontEye(lids)}
  <path d="M248 440q52 44 104 0v18q-12 26 -52 26t-52 -26z" fill="${whiteDark}"/>
  <path d="M300 368c-44 0 -68 16 -70 46 -2 34 26 50 70 50s72 -16 70 -50c-2 -30 -26 -46 -70 -46z" fill="${skin}"/>
  <path d="M256 396c14 -10 28 -2 26 12 -2 10 -14 10 -16 4 -2 -8 -12 -6 -10 -16zM344 396c-14 -10 -28 -2 -26 12 2 10 14 10 16 4 2 -8 12 -6 10 -16z" fill="${nostril}"/>
  <path d="M300 418v22M300 440q-22 16 -46 4M300 440q22 16 46 4" stroke="${skinDark}" stroke-width="5" fill="none"/>
  <path d="M284 380q16 -5 32 0" stroke="#fff" stroke-width="5" opacity=".7" fill="none"/>`;

/** Chest and forelegs from the front. */
export const frontBody = `
  <path d="M300 300c-70 0 -112 50 -122 130 -6 60 -4 120 0 170h244c4 -50 6 -110 0 -170 -10 -80 -52 -130 -122 -130z" fill="${coatDark}"/>
  <path d="M392 352c20 22 28 50 31 82 5 60 3 116 -1 166h-52c-14 -90 -12 -170 22 -248z" fill="${white}"/>
  <path d="M264 600c2 -40 16 -66 36 -66s34 26 36 66z" fill="#1a120f"/>`;

const sideOutline =
  'M52 78c24 -30 74 -34 106 -8 26 22 40 48 66 64 22 12 44 20 58 36 16 18 18 46 12 70 -6 26 -26 36 -54 34 -30 -2 -48 -10 -78 -8 -50 4 -96 -10 -116 -52 -20 -44 -24 -100 6 -136z';

interface SideMood extends Mood {
  /** Sunk into its socket, as the eye of a calf that has lost water. */
  isSunken?: boolean;
  mouth?: string;
}

/** The head from the side, looking right: eye at 138, 140, nostril at 268, 204, mouth at 290, 244. */
export const sideHead = ({ ears, lids, isSunken, mouth }: SideMood) => `
  <clipPath id="head"><path d="${sideOutline}"/></clipPath>
  <path d="${sideOutline}" fill="${coat}"/>
  <g clip-path="url(#head)">
    <path d="M110 30c30 20 44 50 66 76 26 28 44 44 62 66l-14 110h100v-270z" fill="${white}"/>
    <path d="M232 120c-18 40 -34 80 -22 170h110v-170z" fill="${skin}"/>
    <path d="M212 268q40 6 90 -20v50h-90z" fill="${skinDark}" opacity=".35"/>
  </g>
  <path d="M258 198c12 -9 27 -2 25 12 -2 9 -14 9 -16 2 -2 -6 -11 -5 -9 -14z" fill="${nostril}"/>
  <path d="${mouth ?? 'M294 238q-30 16 -72 2'}" stroke="#a8604f" stroke-width="5" fill="none"/>
  <g transform="translate(138 140)">
${isSunken ? `<ellipse rx="41" ry="37" fill="#1c1310"/><path d="M-27 14q27 34 54 0" stroke="#c07b6c" stroke-width="9" fill="none"/>` : ''}
    <ellipse rx="27" ry="24" fill="${coatDark}"/>
    <ellipse rx="20" ry="18" fill="#140d0a"/>
    <path d="M-14 8a17 15 0 0 0 28 0" stroke="#6b4a38" stroke-width="4.5" fill="none"/>
    <circle cx="6" cy="${-6 + 12 * lids}" r="${6 - 2 * lids}" fill="#fff"/>
    ${lid(lids, 26, 23)}
  </g>
  <g transform="rotate(${-ears} 70 104)">
    <path d="M84 88c-34 -32 -94 -40 -130 -16 -11 8 -11 18 0 26 36 28 92 40 130 26z" fill="${coatLight}"/>
    <path d="M58 102c-26 -18 -62 -24 -92 -14 24 20 60 28 92 26z" fill="${skin}"/>
    ${earTag(-6, 100, 6 + ears)}
  </g>`;

const hoof = (x: number, y: number, turn = 0) =>
  `<path transform="translate(${x} ${y}) rotate(${turn})" d="M-16 -16h32l6 20q1 8 -6 8h-32q-7 0 -6 -8z" fill="#75604f"/>`;

const leg = (path: string, colour: string, width = 34) =>
  `<path d="${path}" stroke="${colour}" stroke-width="${width}" fill="none"/>`;

/** Lies on its breast, legs under it. */
export const lyingCalf = (mood: Mood) => `
  <ellipse cx="300" cy="496" rx="220" ry="20" fill="#b08b45" opacity=".45"/>
  ${leg('M380 440q40 0 52 22', coatDark, 38)}${hoof(350, 482, -90)}${leg('M430 474q-30 10 -58 8', white, 28)}
  <path d="M92 452c-12 -84 34 -150 118 -154 60 -4 100 -8 128 -46l76 66c-14 40 -10 84 -34 126 -18 34 -60 48 -120 50 -90 4 -156 6 -168 -42z" fill="${coat}"/>
  <path d="M214 298c30 -2 56 -4 78 -12 14 50 -8 104 -52 112 -36 4 -50 -50 -26 -100z" fill="${white}"/>
  <path d="M110 420c10 -56 66 -76 104 -44 34 30 30 76 -4 102 -50 24 -108 2 -100 -58z" fill="${coatLight}"/>
  ${leg('M196 470q50 -16 80 10', coatLight, 32)}${hoof(308, 484, 90)}${leg('M262 482h28', white, 29)}
  <path d="M96 430q-30 20 -10 60" stroke="${coatDark}" stroke-width="12" fill="none"/>
  <g transform="translate(310 158) scale(.66)">${sideHead(mood)}</g>`;

/** Hindquarters up, still on its knees, as cattle get up. */
export const kneelingCalf = (mood: Mood) => `
  <ellipse cx="290" cy="524" rx="210" ry="18" fill="#b08b45" opacity=".45"/>
  ${hoof(212, 514)}${leg('M196 340q-4 60 18 86t-2 72', coatDark, 32)}
  ${leg('M330 420l24 82l-58 6', coatDark, 30)}
  <path d="M106 300c-6 -62 34 -96 92 -90 70 6 120 34 170 66 50 30 80 60 60 100 -24 60 -60 84 -110 76 -60 -10 -90 -40 -130 -40 -56 0 -78 -50 -82 -112z" fill="${coat}"/>
  <path d="M236 217c30 8 58 21 84 35 8 50 -20 90 -60 88 -40 -6 -46 -80 -24 -123z" fill="${white}"/>
  ${hoof(142, 514)}
  <path d="M108 290c14 -34 70 -34 84 4 12 40 -14 70 -18 106 14 34 -4 60 -8 100h-38c2 -40 12 -64 -2 -96 -20 -34 -30 -74 -18 -114z" fill="${coatLight}"/>
  <path d="M130 462h40l-6 38h-36z" fill="${white}"/>
  ${leg('M372 416l18 86', coatLight, 34)}${hoof(312, 514, -92)}${leg('M388 504l-60 8', white, 28)}
  <path d="M108 262q-34 50 -22 120" stroke="${coatDark}" stroke-width="12" fill="none"/>
  <g transform="translate(350 262) rotate(24) scale(.62)">${sideHead(mood)}</g>`;
