/** One connection that comes back by itself. It knows nothing of what it carries. */
import { signal } from '@angular/core';
import type { Socket, Sockets } from '../../platform/platform';
import type { ServerState } from './protocol';

/** Milliseconds until an attempt that hangs is given up. A browser would wait for minutes. */
const longestAttempt = 15000;

export interface LinkEvents {
  up(): void;
  down(): void;
  message(text: string): void;
}

export class ReconnectingLink {
  /** Without an address the link stays closed. */
  url?: string;
  /** From the first attempt after a start until the next stop. */
  started = false;
  private readonly current = signal<ServerState>('CLOSED');
  private socket?: Socket;
  private timer?: ReturnType<typeof setInterval>;
  private attempt?: ReturnType<typeof setTimeout>;

  constructor(
    private readonly sockets: Sockets,
    private readonly events: LinkEvents,
  ) {}

  get state(): ServerState {
    return this.current();
  }

  start(): void {
    if (this.timer) return;
    this.connect();
    this.timer = setInterval(() => this.connect(), 2000);
  }

  /** For when there is a reason to believe that it works now. */
  retry(): void {
    if (this.timer) this.connect();
  }

  stop(): void {
    this.started = false;
    this.close();
    clearInterval(this.timer);
    this.timer = undefined;
  }

  /**
   * A started link opens again. It does not wait until the server has agreed: one that fell silent
   * never does, and the browser would take the connection for open another minute.
   */
  close(): void {
    const { socket } = this;
    if (!socket) return;
    this.closed();
    socket.close();
  }

  /** What finds the link closed is lost. */
  send(frame: string): void {
    if (this.socket?.isOpen) this.socket.send(frame);
  }

  private connect(): void {
    if (this.state !== 'CLOSED' || !this.url) return;
    this.started = true;
    try {
      const socket = this.sockets.connect(this.url, {
        open: () => {
          if (this.socket !== socket) return;
          clearTimeout(this.attempt);
          this.current.set('CONNECTED');
          this.events.up();
        },
        message: (text) => this.socket === socket && this.events.message(text),
        error: () => this.socket === socket && this.close(),
        close: () => this.socket === socket && this.closed(),
      });
      this.socket = socket;
      this.current.set('IDLE');
      this.attempt = setTimeout(() => this.close(), longestAttempt);
    } catch {
      // The address cannot be one.
    }
  }

  private closed(): void {
    clearTimeout(this.attempt);
    this.current.set('CLOSED');
    this.socket = undefined;
    this.events.down();
  }
}
