/** Big payloads arrive as numbered pieces of their JSON text, some of them twice. */
import { sentInt, recordOf, sentText } from './wire.ts';
import type { Message } from './wire.ts';

export class Uploads {
  private readonly pieces = new Map<string, string[]>();

  /** The whole command once its last piece is there. */
  add(command: Message): Message | undefined {
    const { data, chunk_token, packet_nr, packet_max } = recordOf(command['data']);
    const name = `${sentText(command['cmd'])} ${sentInt(chunk_token)}`;
    const pieces = this.pieces.get(name) ?? [];
    this.pieces.set(name, pieces);
    pieces[sentInt(packet_nr)] = sentText(data);
    if (Object.keys(pieces).length < sentInt(packet_max)) return undefined;
    this.pieces.delete(name);
    return { ...command, data: JSON.parse(pieces.join('')) as unknown };
  }
}

export const isPiece = (command: Message) => recordOf(command['data'])['chunk_token'] !== undefined;
