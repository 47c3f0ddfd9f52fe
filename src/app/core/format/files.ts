/** Reads files that the user picked and writes those that he saves. */
import { dataUrlOf } from '../../platform/browser';

export function blobOf(base64: string, type: string): Blob {
  const bytes = Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
  return new Blob([bytes], { type });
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
