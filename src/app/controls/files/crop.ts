/** Where a picture lies behind the frame that cuts it. Lengths are px of the window. */
import type { Size } from './scaled-image';

export interface Offset {
  x: number;
  y: number;
}

/** Between the frame and the edges of the window, both sides together. */
const margin = 50;

/** The largest frame of a ratio that the window has room for. */
export function frameIn({ width, height }: Size, ratio: number): Size {
  return width / height < ratio
    ? { width: width - margin, height: (width - margin) / ratio }
    : { width: (height - margin) * ratio, height: height - margin };
}

/** The picture as it just covers the frame, times the zoom. */
export function shownSize(picture: Size, frame: Size, zoom: number): Size {
  const scale = zoom * Math.max(frame.width / picture.width, frame.height / picture.height);
  return { width: picture.width * scale, height: picture.height * scale };
}

/** The zoom at which the whole picture is in the frame. */
export function smallestZoom(picture: Size, frame: Size): number {
  const [x, y] = [frame.width / picture.width, frame.height / picture.height];
  return Math.min(x, y) / Math.max(x, y);
}

/** Keeps the picture over the frame; where it is the smaller of the two it stays in the middle. */
export function limitedOffset({ x, y }: Offset, shown: Size, frame: Size): Offset {
  const limit = (offset: number, room: number) => Math.max(-room, Math.min(room, offset));
  return {
    x: limit(x, Math.max(0, shown.width - frame.width) / 2),
    y: limit(y, Math.max(0, shown.height - frame.height) / 2),
  };
}

/** The picture's place on a surface that shows just what the frame shows. */
export function placeOn(surface: Size, shown: Size, offset: Offset, frame: Size): Offset & Size {
  const scale = surface.height / frame.height;
  return {
    x: ((frame.width - shown.width) / 2 + offset.x) * scale,
    y: ((frame.height - shown.height) / 2 + offset.y) * scale,
    width: shown.width * scale,
    height: shown.height * scale,
  };
}
