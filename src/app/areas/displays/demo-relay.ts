/** The relay's side of a display that anybody may try: it lends one for a while, if one is free. */
import { signal } from '@angular/core';
import { readServerMessage } from '../../core/transport/protocol';
import { recordOf, textOf } from '../../core/values';
import type { Socket, Sockets } from '../../platform/platform';
import { darkLeds, readLeds } from './display-keys';

const patience = 10_000;

export interface DemoOptions {
  readonly sockets: Sockets;
  readonly url: string;
  /** The display speaks it. */
  readonly language: string;
  /** The relay has gone, although the display was there. */
  lost(): void;
}

export class DemoRelay {
  /** Opens the display that the relay has lent. */
  readonly token = signal('');
  readonly leds = signal(darkLeds);
  /** Why there is no display: all are taken, or the relay does not answer. */
  readonly lack = signal<'taken' | 'silent' | undefined>(undefined);
  private readonly socket: Socket;
  private readonly wait = setTimeout(() => this.lack.set('silent'), patience);
  private isClosed = false;
  private hasLamps = false;

  constructor(private readonly options: DemoOptions) {
    const { language, sockets, url } = options;
    this.socket = sockets.connect(url, {
      open: () => this.send({ cmd: 'REQUEST_VNC', language }),
      message: (text) => this.hear(text),
      error: () => undefined,
      close: () => this.end(),
    });
  }

  close(): void {
    this.isClosed = true;
    clearTimeout(this.wait);
    this.socket.close();
  }

  private send(message: { cmd: string; language?: string }): void {
    if (this.socket.isOpen) this.socket.send(JSON.stringify(message));
  }

  private hear(text: string): void {
    if (this.isClosed) return;
    const { cmd, event_type, data, ...message } = readServerMessage(text);
    if (cmd === 'PING') this.send({ cmd: 'PONG' });
    if (cmd === 'REQUEST_OK' || cmd === 'REQUEST_FAILED') {
      clearTimeout(this.wait);
      const token = textOf(recordOf(message)['vnc_request_token']);
      if (cmd === 'REQUEST_OK' && token) this.token.set(token);
      this.lack.set(cmd === 'REQUEST_OK' && token ? undefined : 'taken');
    }
    if (event_type !== 'EVENT_LED') return;
    this.hasLamps = true;
    const { data: leds } = recordOf(data);
    if (leds) this.leds.set(readLeds(leds));
  }

  private end(): void {
    if (this.isClosed) return;
    clearTimeout(this.wait);
    if (this.hasLamps) this.options.lost();
    else if (!this.token() && !this.lack()) this.lack.set('silent');
  }
}
