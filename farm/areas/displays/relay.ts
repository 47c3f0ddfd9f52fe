/**
 * The relay through which apps see the displays of machines. The first frame on a connection says
 * by its token what it is for; only the demos give their tokens on the same address.
 */
import { randomUUID } from 'node:crypto';
import type { Farm } from '../../farm.ts';
import { mishapOf } from '../../mishaps.ts';
import { sentText } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { machinesIn } from '../machines/devices.ts';
import type { Device } from '../machines/devices.ts';
import { controlChannel, demoChannel } from './channels.ts';
import type { Seat } from './channels.ts';
import { machineOf } from './machines.ts';
import { RfbSession } from './rfb.ts';
import { Terminal } from './terminal.ts';

export type Frame = string | Uint8Array;

/** What the relay does to a connection. */
export interface DisplayEvents {
  message(frame: Frame): void;
  close(): void;
}

/** What a connection is for. */
export interface Service {
  receive(frame: Frame): void;
  close?(): void;
  /** Called every few seconds. */
  ping?(): void;
}

/** The displays that anybody may try, by their paths. */
const demos: Readonly<Record<string, string>> = { '/feeder_demo': 'API', '/scale_demo': 'PJ' };
/** How many people can try each of them at the same time. */
const seats = 2;

const isDisplayPath = (path: string): boolean =>
  /^\/qv_websocket_vnc(_test)?$/.test(path) || path in demos;

/** One connection of an app, and what a test lets happen to it. */
export class Line {
  readonly path: string;
  service: Service | undefined;
  terminal: Terminal | undefined;
  device: Device | undefined;
  private readonly farm: Farm;
  private readonly lines: Set<Line>;
  private readonly events: DisplayEvents;

  constructor(farm: Farm, lines: Set<Line>, path: string, events: DisplayEvents) {
    this.farm = farm;
    this.lines = lines.add(this);
    this.path = path;
    this.events = events;
  }

  private get isOpen(): boolean {
    return this.lines.has(this);
  }

  send(frame: Frame): void {
    if (this.isOpen && !this.farm.disturbance.silent) this.later(() => this.events.message(frame));
  }

  /** Does what a request asks for, or refuses it, as a test has planned. */
  meet(command: Message, run: () => void, refuse: () => void = () => undefined): void {
    const { drop, mishaps } = this.farm.disturbance;
    this.farm.hear(command);
    const mishap = mishapOf(mishaps, command);
    if (mishap?.drop || drop.includes(sentText(command['cmd']))) return;
    const meet = () => this.isOpen && (mishap?.refuse ? refuse() : run());
    if (mishap?.delay) setTimeout(meet, mishap.delay);
    else meet();
  }

  /** The app has hung up. */
  close(): void {
    if (this.lines.delete(this)) this.service?.close?.();
  }

  hangUp(): void {
    this.close();
    this.later(() => this.events.close());
  }

  /** Nothing is said inside the app's own call. */
  private later(run: () => void): void {
    const { delay } = this.farm.disturbance;
    if (delay) setTimeout(run, delay);
    else queueMicrotask(run);
  }
}

interface Opening {
  request: Message;
  /** The subprotocol that its connection asks for. */
  protocol: 'binary' | '';
  open(line: Line): Service;
}

export class DisplayRelay {
  private readonly farm: Farm;
  private readonly lines = new Set<Line>();
  /** What the first frame of a connection opens, once. */
  private readonly openings = new Map<Frame, Opening>();

  constructor(farm: Farm) {
    this.farm = farm;
  }

  /** Whether nobody can connect there. */
  refuses(path: string): boolean {
    return this.farm.disturbance.refuse || !isDisplayPath(path);
  }

  /** `protocol` is the subprotocol that the app asks for. Nothing when the connection is refused. */
  connect(path: string, protocol: string, events: DisplayEvents): Service | undefined {
    if (this.refuses(path)) return undefined;
    const line = new Line(this.farm, this.lines, path, events);
    if (path in demos && !protocol) line.service = demoChannel(line, this.seatOf(line));
    return {
      receive: (frame) =>
        line.service ? line.service.receive(frame) : this.begin(line, protocol, frame),
      close: () => line.close(),
    };
  }

  /** The tokens for one session with the display of a machine. */
  grant(terminal: Terminal, device: Device): Message {
    // Nobody may have looked at it for a while.
    terminal.refresh();
    const cc_request_token = randomUUID();
    this.expect({
      request: { cmd: 'SERVICE_REQUEST_CC', data: { cc_request_token } },
      protocol: '',
      open(line) {
        line.device = device;
        return controlChannel(line, terminal, device.type === 'PJ');
      },
    });
    return { vnc_request_token: this.grantPicture(terminal, device), cc_request_token };
  }

  /** Screens follow the clock, and go out with their machine. */
  tick(): void {
    this.hangUp(({ device }) => device?.state === 'OFFLINE');
    const watched = new Set(Array.from(this.lines, ({ terminal }) => terminal));
    for (const terminal of watched) terminal?.refresh();
  }

  ping(): void {
    for (const { service } of [...this.lines]) service?.ping?.();
  }

  /** Ends all connections, or those that are meant. */
  hangUp(isMeant: (line: Line) => boolean = () => true): void {
    for (const line of [...this.lines].filter(isMeant)) line.hangUp();
  }

  private grantPicture(terminal: Terminal, device: Device, connected = () => {}): string {
    const vnc_request_token = randomUUID();
    this.expect({
      request: { cmd: 'SERVICE_REQUEST_VNC', data: { vnc_request_token } },
      protocol: 'binary',
      open(line) {
        Object.assign(line, { terminal, device });
        return new RfbSession(terminal, line, connected);
      },
    });
    return vnc_request_token;
  }

  private expect(opening: Opening): void {
    this.openings.set(JSON.stringify(opening.request), opening);
  }

  /** Compares texts: with a blank or a line end too much, a request is none. */
  private begin(line: Line, protocol: string, frame: Frame): void {
    const opening = this.openings.get(frame);
    this.openings.delete(frame);
    if (opening?.protocol !== protocol) {
      this.farm.miss(`${String(frame)} (protocol "${protocol}")`);
      line.hangUp();
      return;
    }
    const open = () => void (line.service = opening.open(line));
    line.meet(opening.request, open, () => line.hangUp());
  }

  /** A terminal of the demo keeps its seat while a connection to it is open. */
  private seatOf =
    (line: Line): Seat =>
    (language, connected) => {
      const { home } = this.farm;
      const others = [...this.lines].filter(({ path }) => path === line.path);
      const taken = new Set(others.flatMap(({ terminal }) => terminal ?? []));
      const device = machinesIn(home).find(({ type }) => type === demos[line.path]);
      if (taken.size >= seats || !device) return undefined;
      const terminal = new Terminal(machineOf(home, device, language));
      line.terminal = terminal;
      return this.grantPicture(terminal, device, () => connected(terminal));
    };
}
