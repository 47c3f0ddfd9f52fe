/** The files of an upload: what a page asks for, what it gets, and whether it may have them. */

export interface UploadFile {
  name: string;
  /** The content as base64 text. */
  data?: string;
  /** The chosen file itself, in place of `data` where the page asked for it. */
  file_url?: Blob;
  /** Characters of `data`, or bytes of `file_url`. */
  size?: number;
}

export interface UploadOptions {
  /** Comes back with the result. */
  id?: number | string;
  /** The list to start from. */
  files?: readonly UploadFile[];
  maximum_files?: number;
  /** Of all files together, in MB. */
  maximum_file_size?: number;
  /** Endings of file names, with or without the dot. */
  approved_file_types?: readonly string[];
  return_as_file_url?: boolean;
  dont_compress_images?: boolean;
  denie_photo?: boolean;
}

export type UploadResult = UploadFile[] | { id: number | string; files: UploadFile[] };

/** In MB to two decimals, as it is shown. Base64 text has four characters for three bytes. */
export function megabytesOf({ size = 0, file_url }: UploadFile): number {
  const bytes = file_url ? size : (size / 4) * 3;
  return Math.round((bytes / 2 ** 20) * 100) / 100;
}

export function totalMegabytes(files: readonly UploadFile[]): number {
  const total = files.reduce((sum, file) => sum + megabytesOf(file), 0);
  // Decimals add up to 5.000000000000001.
  return Math.round(total * 100) / 100;
}

export function isApproved(name: string, types: readonly string[] = []): boolean {
  const endings = types.map((type) => `.${type.replace('.', '')}`.toLowerCase());
  return endings.length === 0 || endings.some((ending) => name.toLowerCase().endsWith(ending));
}
