/** Pictures that the farm draws: areas, lines and text, each pixel as 0xRRGGBB. */
import { crc32, deflateSync } from 'node:zlib';
import { letterOf } from './letters.ts';

export interface Area {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Point = readonly [x: number, y: number];

/** Height of a capital letter, and distance of two letters, in the units in which letters are drawn. */
const capital = 6;
const gap = 1.6;

const mix = (under: number, over: number, share: number): number =>
  [16, 8, 0].reduce((colour, shift) => {
    const [from, to] = [(under >> shift) & 255, (over >> shift) & 255];
    return colour | (Math.round(from + (to - from) * share) << shift);
  }, 0);

export class Picture {
  readonly width: number;
  readonly height: number;
  readonly pixels: Uint32Array;

  constructor(width: number, height: number) {
    this.width = width;
    this.height = height;
    this.pixels = new Uint32Array(width * height);
  }

  fill({ x, y, width, height }: Area, colour: number): void {
    for (let row = y; row < y + height; row++) {
      this.pixels.fill(colour, row * this.width + x, row * this.width + x + width);
    }
  }

  /** Writes from `x` on, or with its middle there. `size` is the height of a capital letter in pixels. */
  write(text: string, x: number, y: number, size: number, colour: number, centred = false): void {
    const scale = size / capital;
    const letters = Array.from(text, letterOf);
    const length = letters.reduce((sum, { width }) => sum + width + gap, -gap);
    let left = x - (centred ? (length * scale) / 2 : 0);
    for (const { width, strokes } of letters) {
      for (const points of strokes) {
        const way = points.map(([fromLeft, down]): Point => {
          return [left + fromLeft * scale, y + down * scale];
        });
        this.line(way, scale * 0.42, colour);
      }
      left += (width + gap) * scale;
    }
  }

  /** Leads over several points, with round ends and soft edges. */
  line(points: readonly Point[], radius: number, colour: number): void {
    points.slice(1).forEach((to, at) => this.stroke(points[at] ?? to, to, radius, colour));
  }

  private stroke([fromX, fromY]: Point, [toX, toY]: Point, radius: number, colour: number): void {
    const [alongX, alongY] = [toX - fromX, toY - fromY];
    const length = alongX ** 2 + alongY ** 2 || 1;
    const [top, bottom] = [Math.min(fromY, toY) - radius, Math.max(fromY, toY) + radius];
    const [left, right] = [Math.min(fromX, toX) - radius, Math.max(fromX, toX) + radius];
    for (let y = Math.max(0, Math.floor(top)); y <= Math.min(this.height - 1, bottom + 1); y++) {
      for (let x = Math.max(0, Math.floor(left)); x <= Math.min(this.width - 1, right + 1); x++) {
        const way = ((x - fromX) * alongX + (y - fromY) * alongY) / length;
        const nearest = Math.min(1, Math.max(0, way));
        const away = Math.hypot(x - fromX - alongX * nearest, y - fromY - alongY * nearest);
        const share = Math.min(1, Math.max(0, radius + 0.5 - away));
        const at = y * this.width + x;
        if (share > 0) this.pixels[at] = mix(this.pixels[at] ?? 0, colour, share);
      }
    }
  }

  toPng(): Uint8Array<ArrayBuffer> {
    const row = 1 + this.width * 3;
    const bytes = Buffer.alloc(row * this.height);
    this.pixels.forEach((colour, at) => {
      const place = Math.floor(at / this.width) * row + 1 + (at % this.width) * 3;
      bytes.writeUIntBE(colour, place, 3);
    });
    const header = Buffer.alloc(13);
    header.writeUInt32BE(this.width);
    header.writeUInt32BE(this.height, 4);
    // Eight bits for each of three colours.
    header.set([8, 2], 8);
    const signature = Buffer.from('\x89PNG\r\n\x1a\n', 'latin1');
    const chunks = [chunk('IHDR', header), chunk('IDAT', deflateSync(bytes)), chunk('IEND')];
    return new Uint8Array(Buffer.concat([signature, ...chunks]));
  }
}

/** A part of a PNG file: its length, its name, its bytes and their check sum. */
function chunk(name: string, bytes = Buffer.alloc(0)): Buffer {
  const named = Buffer.concat([Buffer.from(name), bytes]);
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)];
  length.writeUInt32BE(bytes.length);
  sum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, sum]);
}
