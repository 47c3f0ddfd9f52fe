/** One connection to the display of a machine: its picture, and the keys that are pressed on it. */
import { signal } from '@angular/core';
import type { Sockets } from '../../platform/platform';
import type { RelayClient } from './relay-client';

/** "x": by this key a machine notices that somebody presses the next one from afar. */
const announcement = 0x78;
/** Milliseconds that each of the two stays down. */
const keyTime = 200;
/** Milliseconds after which a relay that says nothing more will not make the connection. */
const patience = 10_000;

export interface TerminalOptions {
  readonly sockets: Sockets;
  readonly url: string;
  readonly vnc_request_token: string;
  /** Never sent: the relay answers for it. */
  readonly password: string;
  /** The picture is drawn into it, as large as it fits. */
  readonly target: Element;
  /** A press is announced, and its key comes next. */
  announced(): void;
  /** Nobody closed the connection here. `wasLive`: it had come about. */
  lost(wasLive: boolean): void;
}

export class Terminal {
  /** The picture is there, and keys reach the machine. */
  readonly isLive = signal(false);
  /** The keys that the machine is still being told, each as often as it was pressed. */
  readonly pressed = signal<readonly number[]>([]);
  private client?: RelayClient;
  private wasLive = false;
  private isClosed = false;
  /** Those that are down on the machine. */
  private held: readonly number[] = [];

  constructor(private readonly options: TerminalOptions) {}

  /** Fails when the client's code cannot be fetched. */
  async open(): Promise<void> {
    const { RelayClient } = await import('./relay-client');
    if (this.isClosed) return;
    const { password, sockets, target, url, vnc_request_token } = this.options;
    const request = { cmd: 'SERVICE_REQUEST_VNC', data: { vnc_request_token } };
    const socket = sockets.connectBytes(url, JSON.stringify(request));
    const client = new RelayClient(target, socket, {
      credentials: { password: password || undefined },
    });
    this.client = client;
    client.background = 'transparent';
    client.scaleViewport = true;
    // The display would swallow the keys that lead on through the page.
    client.focusOnClick = false;
    const waitOn = () => setTimeout(() => client.disconnect(), patience);
    let wait = waitOn();
    // On a slow network each step of the greeting takes its time.
    socket.addEventListener('message', () => {
      clearTimeout(wait);
      if (!this.wasLive) wait = waitOn();
    });
    client.addEventListener('connect', () => {
      clearTimeout(wait);
      this.wasLive = true;
      this.isLive.set(true);
    });
    // Nobody here knows more than the relay does, and the client would wait for ever.
    client.addEventListener('credentialsrequired', () => client.disconnect());
    client.addEventListener('disconnect', () => {
      clearTimeout(wait);
      const isLost = !this.isClosed;
      this.isLive.set(false);
      this.isClosed = true;
      if (isLost) this.options.lost(this.wasLive);
    });
  }

  /** Presses that follow quickly run side by side, and all of them count. */
  async press(keysym: number): Promise<void> {
    if (!this.isLive()) return;
    this.pressed.update((pressed) => [...pressed, keysym]);
    this.send(announcement, true);
    await new Promise((resolve) => setTimeout(resolve, keyTime));
    if (!this.isClosed) this.options.announced();
    this.send(announcement, false);
    this.send(keysym, true);
    await new Promise((resolve) => setTimeout(resolve, keyTime));
    this.send(keysym, false);
    this.pressed.update((pressed) => without(pressed, keysym));
  }

  /** What was seen last, also after the end; nothing when the connection never came about. */
  picture(): string | undefined {
    const picture = this.wasLive ? this.client?.toDataURL() : undefined;
    return picture?.startsWith('data:image') ? picture : undefined;
  }

  /** No key stays down on a machine that nobody watches any more. */
  close(): void {
    if (this.isClosed) return;
    for (const keysym of this.held) this.send(keysym, false);
    this.isClosed = true;
    this.client?.disconnect();
  }

  private send(keysym: number, isDown: boolean): void {
    if (this.isClosed) return;
    this.client?.sendKey(keysym, null, isDown);
    this.held = isDown ? [...this.held, keysym] : without(this.held, keysym);
  }
}

/** The list with one of these less. */
function without(keysyms: readonly number[], keysym: number): readonly number[] {
  return keysyms.toSpliced(keysyms.indexOf(keysym), keysyms.includes(keysym) ? 1 : 0);
}
