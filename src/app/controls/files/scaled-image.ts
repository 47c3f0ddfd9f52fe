/** Makes pictures small enough to be sent over a farm's network. */

export interface Size {
  width: number;
  height: number;
}

/** The size at which the longer side is within the limit. */
export function scaledSize({ width, height }: Size, limit: number): Size {
  const scale = Math.min(1, limit / Math.max(width, height));
  return { width: Math.round(width * scale), height: Math.round(height * scale) };
}

/** An empty drawing surface. What stays transparent on it would turn black in a JPEG. */
export function whiteSurface({
  width,
  height,
}: Size): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const surface = document.createElement('canvas');
  surface.width = width;
  surface.height = height;
  const context = surface.getContext('2d');
  if (!context) throw new Error('This device cannot draw.');
  context.imageSmoothingQuality = 'high';
  context.fillStyle = 'white';
  context.fillRect(0, 0, width, height);
  return [surface, context];
}

/** The picture as a JPEG. Fails when the address holds none. */
export async function compressImage(
  source: string,
  limit: number,
  quality: number,
): Promise<string> {
  const image = new Image();
  image.src = source;
  await image.decode();
  const size = scaledSize({ width: image.naturalWidth, height: image.naturalHeight }, limit);
  const [surface, context] = whiteSurface(size);
  context.drawImage(image, 0, 0, size.width, size.height);
  return surface.toDataURL('image/jpeg', quality);
}
