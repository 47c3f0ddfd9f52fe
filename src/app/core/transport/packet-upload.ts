/**
 * An upload in pieces: each waits for its confirmation, and is sent again until it has one. The server
 * forgets the pieces of a connection that is lost, so that on the next one all begins anew.
 */
import { intOf, recordOf } from '../values';
import type { CommandMessage, ResponseCallback, Token } from './protocol';

export interface PacketSender {
  sendWithResponse(message: CommandMessage, callback: ResponseCallback, timeout: number): Token;
  clearResponseQueue(token: Token): void;
}

const newChunkToken = () => Math.floor(Math.random() * 1000000);

export class PacketUpload {
  private readonly text: string;
  private chunk_token = newChunkToken();
  /** The server takes an empty packet for the end. */
  private readonly packet_max: number;
  private packet_nr = 0;
  private token?: Token;
  private next?: ReturnType<typeof setTimeout>;
  private cancelled = false;

  constructor(
    private readonly sender: PacketSender,
    private readonly message: CommandMessage,
    private readonly size: number,
    private readonly progress: (acknowledged: number, total: number) => void,
  ) {
    this.text = JSON.stringify(message.data);
    this.packet_max = Math.ceil(this.text.length / size) + 1;
    this.sendSoon();
  }

  cancel(): void {
    this.cancelled = true;
    if (this.token) this.sender.clearResponseQueue(this.token);
  }

  beginAnew(): void {
    if (this.token) this.sender.clearResponseQueue(this.token);
    this.chunk_token = newChunkToken();
    this.packet_nr = 0;
    this.progress(0, this.packet_max);
    this.sendSoon();
  }

  private sendSoon(): void {
    clearTimeout(this.next);
    this.next = setTimeout(() => this.sendPacket(), 100);
  }

  private sendPacket(): void {
    const { chunk_token, packet_nr, packet_max, size } = this;
    if (this.cancelled || packet_nr === packet_max) return;
    const data = this.text.slice(packet_nr * size, (packet_nr + 1) * size);
    this.token = this.sender.sendWithResponse(
      { ...this.message, data: { data, chunk_token, packet_nr, packet_max } },
      (reply) => {
        const confirmed = intOf(recordOf(reply?.data)['packet_nr']);
        if (reply?.message !== 'SUCCESS' || confirmed !== packet_nr) return this.sendSoon();
        this.packet_nr++;
        this.progress(this.packet_nr, packet_max);
        this.sendPacket();
      },
      20000,
    );
  }
}
