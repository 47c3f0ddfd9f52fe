// What the displays of a feeder and of a scale show in the demo farm. They speak in signs and figures,
// as nobody knows the language of whoever looks.
import {
  faBottleDroplet,
  faBroom,
  faCow,
  faFlask,
  faFloppyDisk,
  faGraduationCap,
  faList,
  faStop,
  faTag,
  faTemperatureHalf,
  faWarehouse,
  faWrench,
  type IconDefinition,
} from '@fortawesome/free-solid-svg-icons';

const ink = '#13263a';
const soft = '#d7e6f3';

const sign = ({ icon }: IconDefinition, x: number, y: number, size: number, colour = ink) => {
  const [width, height, , , path] = icon;
  const scale = size / Math.max(width, height);
  const at = `${x - (width * scale) / 2} ${y - (height * scale) / 2}`;
  return `<path transform="translate(${at}) scale(${scale})" fill="${colour}" d="${String(path)}"/>`;
};

const text = (words: string, x: number, y: number, size: number, weight = 700, anchor = 'middle') =>
  `<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}" text-anchor="${anchor}">${words}</text>`;

/** Each key beside the display has its line. */
const heights = [52, 147, 239, 331, 424];

type Line = IconDefinition | string | undefined;

const lines = (x: number, marks: readonly Line[]) =>
  marks
    .map((mark, index) => {
      const y = heights[index] ?? 0;
      if (!mark) return '';
      const content = typeof mark === 'string' ? text(mark, x, y + 13, 36) : sign(mark, x, y, 40);
      return `<rect x="${x - 72}" y="${y - 34}" width="144" height="68" rx="8" fill="${soft}"/>${content}`;
    })
    .join('');

const display = (left: readonly Line[], right: readonly Line[], content: string) => `
  <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 480" fill="${ink}"
    font-family="system-ui, 'Noto Sans', 'DejaVu Sans', sans-serif">
    <rect width="800" height="480" fill="#f4f8fb"/>
    ${lines(84, left)}${lines(716, right)}${content}
  </svg>`;

const feeder = display(
  [faCow, faBottleDroplet, faFlask, faBroom, faWrench],
  [faWarehouse, faTag, undefined, faGraduationCap, faStop],
  `${text('07:14', 400, 56, 32, 500)}
  ${sign(faTemperatureHalf, 268, 136, 52, '#b01717')}${text('64.8°', 420, 160, 68)}
  ${sign(faBottleDroplet, 268, 236, 52, '#1b5c99')}${text('41.5°', 420, 260, 68)}
  ${sign(faCow, 352, 322, 42)}${text('14', 420, 336, 38)}
  <rect x="250" y="366" width="300" height="26" rx="5" fill="#fff" stroke="${ink}" stroke-width="3"/>
  <rect x="253" y="369" width="178" height="20" rx="3" fill="#0f7a4a"/>
  ${text('1.2 / 2.0 l', 400, 434, 32, 500)}`,
);

const scale = display(
  ['0', undefined, undefined, faList, faWrench],
  [faTag, undefined, undefined, undefined, faFloppyDisk],
  `${text('07:14', 400, 56, 32, 500)}
  ${text('78.4', 370, 268, 132)}${text('kg', 590, 268, 52, 500)}
  <path d="M372 316h56M372 332h56" stroke="#0f7a4a" stroke-width="8"/>
  ${sign(faTag, 256, 392, 32)}${text('DE 0121300039', 424, 404, 34, 500)}`,
);

/** By their paths under assets/media/. */
export const displayPictures: Record<string, string> = {
  'dvx_vnc_demo.png': feeder,
  'pj_vnc_demo.png': scale,
};
