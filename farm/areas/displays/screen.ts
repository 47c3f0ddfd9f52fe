/** How a terminal's screen looks: a field beside each of ten keys, and between them what the page shows. */
import type { Picture } from '../../picture.ts';

/** A text with its height in pixels, or a bar that is filled to a share. */
export type Line = readonly [text: string, size: number] | number;

export interface Screen {
  time: string;
  title: string;
  /** Beside the keys, from the top: five at the left, then five at the right. */
  fields: readonly (string | undefined)[];
  /** In the middle: lines of a size of their own, or rows of which one is chosen. */
  lines: readonly Line[];
  rows: readonly string[];
  chosen: number;
  /** At the foot. */
  notice: string;
}

export const [screenWidth, screenHeight] = [800, 480];
const side = screenHeight / 5;
const fieldWidth = 232;
const rowTop = 104;
const rowHeight = 52;
const shownRows = 6;

const [ground, field, accent, ink, soft, filled] = [
  0xf3f8fc, 0xd3e3f1, 0x1b5c99, 0x13263a, 0x384c5f, 0x2e8b57,
];

/** The chosen row stays in view. */
const firstRow = ({ rows, chosen }: Screen) =>
  Math.max(0, Math.min(chosen - 2, rows.length - shownRows));

/** What a finger meets: the field of a key, counted as in `fields`, or a row. */
export function touched(screen: Screen, x: number, y: number): { field: number } | { row: number } {
  const field = Math.floor(y / side);
  if (x < fieldWidth) return { field };
  if (x >= screenWidth - fieldWidth) return { field: field + 5 };
  return { row: firstRow(screen) + Math.floor((y - rowTop) / rowHeight) };
}

export function draw(picture: Picture, screen: Screen): void {
  const middle = screenWidth / 2;
  picture.fill({ x: 0, y: 0, width: screenWidth, height: screenHeight }, ground);
  screen.fields.forEach((text, at) => {
    if (text === undefined) return;
    const x = at < 5 ? 8 : screenWidth - fieldWidth + 8;
    const [y, width] = [(at % 5) * side + 10, fieldWidth - 16];
    picture.fill({ x, y, width, height: side - 20 }, field);
    picture.write(text, x + width / 2, y + 26, 24, ink, true);
  });
  picture.write(screen.time, middle, 14, 22, soft, true);
  picture.write(screen.title, middle, 58, 24, ink, true);
  drawRows(picture, screen);
  drawLines(picture, screen.lines);
  picture.write(screen.notice, middle, screenHeight - 30, 18, accent, true);
}

function drawRows(picture: Picture, screen: Screen): void {
  const first = firstRow(screen);
  screen.rows.slice(first, first + shownRows).forEach((row, at) => {
    const isChosen = first + at === screen.chosen;
    const [x, y] = [fieldWidth + 8, rowTop + at * rowHeight];
    const width = screenWidth - 2 * x;
    picture.fill({ x, y, width, height: rowHeight - 6 }, isChosen ? accent : field);
    picture.write(row, x + 14, y + 13, 20, isChosen ? ground : ink);
  });
}

/** One under the other, with their middle in that of the screen. */
function drawLines(picture: Picture, lines: readonly Line[]): void {
  const [barWidth, barHeight, gap] = [220, 22, 20];
  const heights = lines.map((line) => (typeof line === 'number' ? barHeight : line[1]) + gap);
  let y = Math.round((screenHeight + gap - heights.reduce((sum, height) => sum + height, 0)) / 2);
  lines.forEach((line, at) => {
    if (typeof line === 'number') {
      const bar = { x: (screenWidth - barWidth) / 2, y, height: barHeight };
      picture.fill({ ...bar, width: barWidth }, field);
      picture.fill({ ...bar, width: Math.round(barWidth * line) }, filled);
    } else picture.write(line[0], screenWidth / 2, y, line[1], ink, true);
    y += heights[at] ?? 0;
  });
}
