/** How a file that the server has made is called on the user's device. */

/** 2023-11-14T2213: a moment in UTC that can stand in a file's name. */
export const cutIsoTime = (timestamp: number): string =>
  new Date(timestamp * 1000).toISOString().slice(0, 16).replace(':', '');

/** Only the last part of the server's name, so that a file lands where the user wants it. */
export const ownNameOf = (file_name: string): string =>
  (file_name.split(/[/\\]/).at(-1) ?? '').replace(/\p{Cc}/gu, '');
