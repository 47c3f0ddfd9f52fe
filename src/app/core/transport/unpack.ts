/** Packed payloads: base64 of a zlib stream of UTF-8 JSON. */
import { Unzlib } from 'fflate';
import { bytesOf } from '../format/files';

/**
 * Bytes. The records of 2,000 calves and the farm of the demo have 2 MB each. A few kB could swell to
 * more than a phone can hold.
 */
const largest = 20_000_000;
/** A file that somebody has asked for may be larger: it comes as text, which packs hardly better than this. */
const usualGrowth = 50;
/** Packed bytes unpacked at a time: they become a thousand times as many at most. */
const portion = 16_384;

/** Throws when the text is damaged or swells beyond all measure. */
export function unpack(text: string): unknown {
  const bytes = bytesOf(text);
  const limit = Math.max(largest, bytes.length * usualGrowth);

  const decoder = new TextDecoder();
  let json = '';
  let size = 0;
  const stream = new Unzlib((part, isLast) => {
    size += part.length;
    if (size > limit) throw new Error('The message is too large.');
    json += decoder.decode(part, { stream: !isLast });
  });
  for (let at = 0; at < bytes.length; at += portion) {
    stream.push(bytes.subarray(at, at + portion), at + portion >= bytes.length);
  }
  return JSON.parse(json);
}
