/** Beside the picture of a display: which of its lamps are lit, and who presses its keys. */
import { signal } from '@angular/core';
import { readServerMessage, type ServerMessage } from '../../core/transport/protocol';
import type { Socket, Sockets } from '../../platform/platform';
import { darkLeds, readLeds, type LedState } from './display-keys';

const pingInterval = 2000;
const longestSilence = 4000;

export interface ControlOptions {
  readonly sockets: Sockets;
  readonly url: string;
  readonly cc_request_token: string;
  unpack(message: ServerMessage): ServerMessage | undefined;
  /** The machine is no longer there, although it was. */
  lost(): void;
}

export class ControlChannel {
  readonly leds = signal<LedState>(darkLeds);
  private readonly socket: Socket;
  private ping?: ReturnType<typeof setInterval>;
  private heardAt = Date.now();
  /** Only a machine that has told its lamps can be lost. */
  private isKnown = false;

  constructor(private readonly options: ControlOptions) {
    this.socket = options.sockets.connect(options.url, {
      open: () => this.begin(),
      message: (text) => this.hear(text),
      error: () => undefined,
      close: () => this.end(),
    });
  }

  /** What finds the channel closed is lost. */
  send(message: { cmd: string; user?: string }): void {
    if (this.socket.isOpen) this.socket.send(`${JSON.stringify(message)}\n`);
  }

  close(): void {
    this.isKnown = false;
    this.end();
  }

  private begin(): void {
    const { cc_request_token } = this.options;
    this.heardAt = Date.now();
    this.socket.send(JSON.stringify({ cmd: 'SERVICE_REQUEST_CC', data: { cc_request_token } }));
    let askedAt = this.heardAt;
    this.ping = setInterval(() => {
      const now = Date.now();
      // Windows in the background wake up once a minute. Who has not asked hears nothing.
      const hasAsked = now - askedAt < longestSilence;
      askedAt = now;
      // A connection that fell silent closes a minute later, if at all.
      if (hasAsked && this.heardAt + longestSilence < now) this.end();
      else this.send({ cmd: 'PING' });
    }, pingInterval);
  }

  private hear(text: string): void {
    const message = this.options.unpack(readServerMessage(text));
    // What makes no sense is no sign of life. Anything else is, whatever it answers.
    if (!message || Object.keys(message).length === 0) return;
    const { cmd, event_type, data } = message;
    this.heardAt = Date.now();
    if (event_type === 'EVENT_WELCOME') this.send({ cmd: 'GET_LED' });
    if (cmd !== 'GET_LED' && event_type !== 'EVENT_LED') return;
    const leds = readLeds(data);
    if (leds.color === '' || leds.state === 0) return;
    this.leds.set(leds);
    if (cmd === 'GET_LED') this.isKnown = true;
  }

  private end(): void {
    clearInterval(this.ping);
    const isLost = this.isKnown;
    this.isKnown = false;
    this.socket.close();
    if (isLost) this.options.lost();
  }
}
