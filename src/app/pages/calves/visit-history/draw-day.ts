/** Draws one day of a calf's visits on a canvas, sharp on every display. */
import type { DayPicture } from './day-pictures';

const ink = '#676a6c';

export interface CanvasSize {
  width: number;
  height: number;
}

/** What is written in the corners: values at the left, their units at the right. */
export type DayTexts = readonly (readonly [value: string, unit?: string])[];

export function drawDay(
  canvas: HTMLCanvasElement,
  { width, height }: CanvasSize,
  picture: DayPicture | undefined,
  texts: DayTexts,
  isLast: boolean,
): void {
  const density = devicePixelRatio || 1;
  const points = { width: Math.round(width * density), height: Math.round(height * density) };
  // Even the same size would be a change of the page.
  if (canvas.width !== points.width || canvas.height !== points.height) {
    Object.assign(canvas, points);
  }
  const context = canvas.getContext('2d');
  if (!context || canvas.width === 0) return;
  context.setTransform(density, 0, 0, density, 0, 0);
  context.clearRect(0, 0, width, height);

  line(context, [1, 0], [1, height - 1], true);
  const noon = Math.round(width / 2 - 1);
  line(context, [noon, (height - 1) / 2], [noon, height - 1], true);
  if (isLast) line(context, [width - 1, 0], [width - 1, height - 1], true);
  line(context, [0, height - 1], [width, height - 1]);
  if (!picture) return;

  if (picture.lastDay) {
    const [from, to] = picture.lastDay;
    line(context, [width * from, height - 2], [Math.round(width * to), height - 2], false, 3);
  }
  for (const bar of picture.bars) {
    const start = Math.round(width * bar.from);
    const length = bar.width ?? Math.max(1, Math.round(width * bar.to) - start);
    context.fillStyle = bar.color;
    context.fillRect(start + 1, height - bar.height - 2, length, bar.height);
  }
  write(context, width, texts);
}

function line(
  context: CanvasRenderingContext2D,
  [x1, y1]: readonly [number, number],
  [x2, y2]: readonly [number, number],
  isDashed = false,
  lineWidth = 1,
): void {
  context.beginPath();
  context.setLineDash(isDashed ? [5, 3] : []);
  context.lineWidth = lineWidth;
  context.strokeStyle = ink;
  context.moveTo(x1, y1);
  context.lineTo(x2, y2);
  context.stroke();
}

function write(context: CanvasRenderingContext2D, width: number, texts: DayTexts): void {
  context.font = '12px "Roboto Regular", system-ui, sans-serif';
  context.fillStyle = ink;
  texts.forEach(([value, unit], at) => {
    const y = 10 + 12 * at;
    context.textAlign = 'left';
    context.fillText(value, 3, y);
    context.textAlign = 'right';
    if (unit) context.fillText(unit, width - 3, y);
  });
}
