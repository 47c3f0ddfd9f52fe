/** Reads files that the user picked and writes those that he saves. */
import { dataUrlOf } from '../../platform/browser';

/** Throws when the text is damaged. */
export function bytesOf(base64: string): Uint8Array<ArrayBuffer> {
  const text = atob(base64);
  const bytes = new Uint8Array(text.length);
  // Twenty times as fast as `Uint8Array.from`, which takes seconds for a file of some megabytes.
  for (let at = 0; at < text.length; at++) bytes[at] = text.charCodeAt(at);
  return bytes;
}

export function blobOf(base64: string, type: string): Blob {
  return new Blob([bytesOf(base64)], { type });
}

/** The content as base64 text; false for a file without a name, or one that cannot be read. */
export async function readAsBase64(file: File): Promise<string | false> {
  const url = file.name && (await dataUrlOf(file).catch(() => ''));
  return url ? (url.split('base64,')[1] ?? '') : false;
}

export function mimeType(name: string, types: Readonly<Record<string, string>>): string {
  const [extension = ''] = /\.[^.]*$/.exec(name.toLowerCase()) ?? [];
  return types[extension] ?? 'text/plain';
}

/** How the data address of a picture begins; false for other files. */
export function pictureMark(name: string): string | false {
  if (/\.png$/i.test(name)) return 'data:image/png;base64,';
  return /\.jp(g|e|eg)$/i.test(name) && 'data:image/jpg;base64,';
}

export function megabytes(base64Length: number, decimals: number): string {
  return (((base64Length / 4) * 3) / 1024 ** 2).toFixed(decimals);
}
