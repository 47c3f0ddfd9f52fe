/** Packed payloads: base64 of a zlib stream of UTF-8 JSON. */
import { unzlibSync } from 'fflate';

/** Throws when the text is damaged. */
export function unpack(text: string): unknown {
  const packed = atob(text);
  const bytes = new Uint8Array(packed.length);
  for (let i = 0; i < packed.length; i++) bytes[i] = packed.charCodeAt(i);
  return JSON.parse(new TextDecoder().decode(unzlibSync(bytes)));
}
