/** The pictures of the farm's work instructions, drawn with thick lines. */
import { Picture } from '../../picture.ts';
import type { Point } from '../../picture.ts';

/** The colour of a line, its thickness, and the points on its way, in fields of 19 by 9. */
type Line = [colour: number, thickness: number, ...points: Point[]];

const ground = 0xe8eff5;
const ink = 0x1f3a5f;
const white = 0xffffff;
const red = 0xd1495b;
const grey = 0x9fb3c8;
const brown = 0xa8704a;

const drawings = {
  bucket: [
    [ink, 0.2, [6.5, 3], [7.4, 1.6], [9.5, 1], [11.6, 1.6], [12.5, 3]],
    [white, 1.6, [7.9, 4.6], [11.1, 4.6]],
    [white, 1.6, [8.2, 5.6], [10.8, 5.6]],
    [white, 1.4, [8.4, 6.7], [10.6, 6.7]],
    [ink, 0.3, [6.5, 3], [7.5, 7.6], [11.5, 7.6], [12.5, 3], [6.5, 3]],
  ],
  thermometer: [
    [ink, 1.6, [9.5, 1.6], [9.5, 6]],
    [ink, 2.4, [9.5, 6.8], [9.5, 6.8]],
    [white, 1.2, [9.5, 1.6], [9.5, 6]],
    [red, 1.8, [9.5, 6.8], [9.5, 6.8]],
    [red, 0.5, [9.5, 3.2], [9.5, 6]],
    ...[2, 3, 4, 5].map((y): Line => [ink, 0.15, [11, y], [12, y]]),
  ],
  bottle: [
    [red, 0.9, [9.5, 1.2], [9.5, 2.4]],
    [ink, 3, [9.5, 4.2], [9.5, 6.6]],
    [white, 2.5, [9.5, 4.2], [9.5, 6.6]],
    [ink, 0.4, [8.3, 2.8], [10.7, 2.8]],
    ...[4, 5, 6].map((y): Line => [grey, 0.15, [8.6, y], [9.4, y]]),
  ],
  calf: [
    ...[7, 7.8, 11, 11.8].map((x): Line => [ink, 0.5, [x, 5], [x, 7.9]]),
    [ink, 0.2, [6, 3.6], [5.2, 5.4]],
    [brown, 2.6, [7.2, 4.2], [11.4, 4.2]],
    [white, 1, [8.6, 4], [9.2, 4.3]],
    [brown, 1.2, [12, 3.4], [13.2, 2.4]],
    [brown, 1.5, [13.2, 2.4], [14.2, 2.8]],
    [red, 0.6, [14.8, 3], [14.8, 3]],
    [brown, 0.4, [12.8, 1.9], [12, 1.4]],
    [ink, 0.3, [13.6, 2.3], [13.6, 2.3]],
  ],
  feeder: [
    [ink, 0.4, [6.5, 1.3], [12.5, 1.3], [12.5, 7.7], [6.5, 7.7], [6.5, 1.3]],
    [white, 1.4, [8, 2.7], [11, 2.7]],
    [grey, 0.2, [8, 2.5], [11, 2.5]],
    [grey, 0.2, [8, 3], [10, 3]],
    [grey, 1.8, [9.5, 5.5], [9.5, 6]],
    [red, 0.6, [13, 5.6], [13.9, 5.6]],
  ],
  scale: [
    [ink, 0.6, [5, 7.4], [12.4, 7.4]],
    [ink, 0.3, [12.8, 7.2], [12.8, 2.6]],
    [ink, 1.8, [12.2, 2.2], [13.6, 2.2]],
    [white, 1.2, [12.2, 2.2], [13.6, 2.2]],
    [red, 0.2, [12.4, 2.2], [13.4, 2.2]],
    [grey, 3, [7.8, 5.6], [9, 5.6]],
  ],
  iron: [
    [brown, 1, [4.5, 6.6], [7.5, 5.6]],
    [ink, 0.4, [7.8, 5.5], [13, 3.8]],
    [red, 0.9, [13, 3.8], [14, 3.5]],
    ...[1.2, 2].map((y): Line => [red, 0.15, [14.2 + y / 4, y + 0.6], [14.8 + y / 4, y]]),
  ],
  taxi: [
    [ink, 0.3, [12.4, 3.6], [14.4, 2], [15.2, 2]],
    [grey, 3.8, [7.4, 4], [11.2, 4]],
    [white, 0.3, [7, 3], [11.4, 3]],
    [ink, 0.3, [5.6, 6], [13, 6]],
    ...[7, 11.6].flatMap((x): Line[] => [
      [ink, 1.8, [x, 7], [x, 7]],
      [white, 0.6, [x, 7], [x, 7]],
    ]),
  ],
} satisfies Record<string, Line[]>;

export type Subject = keyof typeof drawings;
export const subjects = Object.keys(drawings) as Subject[];

/** Pixels of one field. A picture is as wide as the app wants pictures. */
const field = 40;

export function draw(subject: Subject): Uint8Array<ArrayBuffer> {
  const picture = new Picture(19 * field, 9 * field);
  picture.pixels.fill(ground);
  for (const [colour, thickness, ...points] of drawings[subject] as Line[]) {
    const way = points.map(([x, y]): Point => [x * field, y * field]);
    picture.line(way, (thickness * field) / 2, colour);
  }
  return picture.toPng();
}
