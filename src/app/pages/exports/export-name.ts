/** How a file that the server has made is called on the user's device. */

/** 2023-11-14T2213: a moment in UTC that can stand in a file's name; empty for what is none. */
function cutIsoTime(timestamp: number): string {
  const date = new Date(timestamp * 1000);
  return Number.isNaN(date.getTime()) ? '' : date.toISOString().slice(0, 16).replace(':', '');
}

/** On the device: "feeder1_2023-11-14T2213_day_summaries.xlsx". */
export const fileNameOf = (beginning: string, timestamp: number, file_name: string): string =>
  beginning + [cutIsoTime(timestamp), ownNameOf(file_name)].filter(Boolean).join('_');

/** Only the last part of the server's name, so that a file lands where the user wants it. */
export const ownNameOf = (file_name: string): string =>
  (file_name.split(/[/\\]/).at(-1) ?? '').replace(/\p{Cc}/gu, '');
