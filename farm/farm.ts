/**
 * The simulated farm: a farm server, the cloud relay and their machines in memory. A peer that
 * connects speaks the real protocol; the websocket server and the unit tests use the same class.
 */
import { Accounts } from './accounts.ts';
import { Barn } from './barn.ts';
import type { Clock } from './barn.ts';
import { Connection } from './connection.ts';
import { demoData } from './demo.ts';
import { tellSince } from './live.ts';
import type { Message } from './wire.ts';

export type Side = 'local' | 'cloud';

export interface FarmOptions {
  /** Two farms with the same seed and the same clock are equal. */
  seed?: number;
  /** Milliseconds since the epoch; the system's clock when absent. */
  now?: () => number;
  /** "large": 2,000 calves on 12 feeders. */
  size?: 'normal' | 'large';
  /** Of the farm; that of this machine when absent. */
  timezone?: string;
}

/** What the farm does to a connection. */
export interface PeerEvents {
  message(text: string): void;
  close(): void;
}

/** What a connected app can do: send one frame, hang up. */
export interface Peer {
  receive(text: string): void;
  close(): void;
}

/** What a test or a visitor can do to the farm, to see how the app takes it. */
export interface Disturbance {
  /** Connections stay open, nothing is said any more. */
  silent: boolean;
  /** New connections are refused. */
  refuse: boolean;
  /** Milliseconds before each message. */
  delay: number;
  /** Commands that are dropped without an answer. */
  drop: string[];
}

/** The app takes a server that says nothing for 15 seconds for lost. */
const pingEvery = 5000;

export class Farm {
  readonly disturbance: Disturbance = { silent: false, refuse: false, delay: 0, drop: [] };
  readonly accounts: Accounts;
  /** The farms that the cloud knows, by id. A technician looks after all of them. */
  readonly barns: ReadonlyMap<number, Barn>;
  /** The farm whose server answers on the farm network. */
  readonly home: Barn;
  /** Where a technician is before he has chosen a farm. */
  readonly nowhere: Barn;
  /** @internal Replies to commands that may come again, by their text. */
  readonly settled = new Map<string, Message>();
  private readonly connections = new Set<Connection>();
  private readonly commands: Message[] = [];
  private readonly timer: ReturnType<typeof setInterval>;
  /** Milliseconds by which the farm's clock was put forward. */
  private ahead = 0;
  /** Until when each farm has told what happened. */
  private readonly told = new Map<Barn, Clock>();

  constructor(options: FarmOptions = {}) {
    const { seed = 1, now = Date.now, size = 'normal' } = options;
    const timezone = options.timezone ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
    const common = { seed, timezone, now: () => Math.floor((now() + this.ahead) / 1000) };
    this.accounts = new Accounts(seed, timezone);
    this.home = new Barn({ ...common, farm_id: 1, farm_name: 'Sonnenhof', size });
    this.nowhere = new Barn({ ...common, farm_id: 0, farm_name: '', size: 'none' });
    const others = ['Lindenhof', 'Talblick'].map(
      (farm_name, at) => new Barn({ ...common, farm_id: at + 2, farm_name, size: 'normal' }),
    );
    this.barns = new Map([this.home, ...others].map((barn) => [barn.farm_id, barn]));
    for (const barn of this.barns.values()) this.told.set(barn, barn.clock);
    this.timer = setInterval(() => this.toAll((app) => app.send({ cmd: 'PING' })), pingEvery);
  }

  /** Nothing when the connection is refused. */
  connect(side: Side, events: PeerEvents): Peer | undefined {
    if (this.disturbance.refuse) return undefined;
    const connection = new Connection(this, side, events);
    this.connections.add(connection);
    return connection;
  }

  /** Closes every connection of one side, or of both. */
  hangUp(side?: Side): void {
    this.toAll((app) => (side ?? app.side) === app.side && app.hangUp());
  }

  /** Sends raw text to every connected app, malformed on purpose if wanted. */
  say(text: string): void {
    this.toAll((app) => app.say(text));
  }

  /** Commands received, newest last, for tests. */
  heard(): readonly Message[] {
    return this.commands;
  }

  /** Puts the farm's clock forward and tells what happened meanwhile. */
  advance(seconds: number): void {
    this.ahead += seconds * 1000;
    this.live();
  }

  /**
   * Tells what has happened since the last call: calves drank, taxis worked, alarms began. The
   * program calls it every second. Tests call it when they want something to happen.
   */
  live(): void {
    for (const barn of this.barns.values()) {
      const since = this.told.get(barn);
      this.told.set(barn, barn.clock);
      const watched = [...this.connections].some((app) => app.user && app.barn === barn);
      if (since && watched && since.now < barn.clock.now) tellSince(barn, since);
    }
    this.spreadNews();
  }

  /** Ends all timers and connections. */
  stop(): void {
    clearInterval(this.timer);
    this.hangUp();
  }

  /** @internal */
  demoData = (request: Message) => demoData(this, request);

  /** @internal */
  hear(command: Message): void {
    this.commands.push(command);
    if (this.commands.length > 10000) this.commands.splice(0, 5000);
  }

  /** @internal Sends the events that a command or the passing of time has caused. */
  spreadNews(): void {
    for (const barn of this.barns.values()) {
      for (const { message, user } of barn.takeNews()) {
        this.toAll((app) => {
          if (app.user && app.barn === barn && (user ?? app.user) === app.user) app.send(message);
        });
      }
    }
  }

  /** @internal */
  forget(connection: Connection): void {
    this.connections.delete(connection);
  }

  private toAll(action: (app: Connection) => void): void {
    for (const connection of [...this.connections]) action(connection);
  }
}
