/** An upload in pieces: each waits for its confirmation, and is sent again until it has one. */
import { intOf, recordOf } from '../values';
import type { CommandMessage, ResponseCallback, Token } from './protocol';

export interface PacketSender {
  sendWithResponse(message: CommandMessage, callback: ResponseCallback, timeout: number): Token;
  clearResponseQueue(token: Token): void;
}

export class PacketUpload {
  private readonly text: string;
  private readonly chunk_token = Math.floor(Math.random() * 1000000);
  /** The server takes an empty packet for the end. */
  private readonly packet_max: number;
  private packet_nr = 0;
  private token?: Token;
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

  private sendSoon(): void {
    setTimeout(() => this.sendPacket(), 100);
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
