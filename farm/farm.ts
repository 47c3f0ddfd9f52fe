/**
 * The simulated farm: a farm server, the cloud relay and their machines in memory. A peer that
 * connects speaks the real protocol; the websocket server and the unit tests use the same class.
 */
import { Accounts } from './areas/login/accounts.ts';
import { DisplayRelay } from './areas/displays/relay.ts';
import { homeServerOf } from './areas/server/servers.ts';
import { Barn } from './barn.ts';
import type { BarnOptions } from './barn.ts';
import type { Clock } from './clock.ts';
import { areas } from './commands.ts';
import { Connection } from './connection.ts';
import { demoData } from './demo.ts';
import type { Mishap } from './mishaps.ts';
import { Pace } from './pace.ts';
import { machinesOf } from './wire.ts';
import type { Message } from './wire.ts';

export type Side = 'local' | 'cloud';

export interface FarmOptions {
  /** Two farms with the same seed and the same clock are equal. */
  seed?: number;
  /** Milliseconds since the epoch; the system's clock when absent. */
  now?: () => number;
  /** "large": 2,000 calves on 12 feeders, and 600 boxes. */
  size?: 'normal' | 'large';
  /** Of the farm; that of this machine when absent. */
  timezone?: string;
  /**
   * Milliseconds that the slowest machine needs for an answer. Without it machines answer at once,
   * but still out of order.
   */
  slowest?: number;
  /** Hears the name of each command that nobody answers, once. */
  unanswered?: (name: string) => void;
}

/** What the farm does to a connection. */
export interface PeerEvents {
  /** Where this app finds the server with the pictures of work instructions. */
  dataHost?: string;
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
  /** MACs of machines that are switched off: they say nothing, and the device list tells it. */
  off: string[];
  /** What befalls single commands: "the second SET_CALF_values is refused". */
  mishaps: Mishap[];
  /**
   * Says over and over what it has said before. Its clock stands meanwhile, so that nothing new
   * happens: whatever moves on a page moves without need.
   */
  restless: boolean;
  /** The clock stands, and nothing new happens. */
  still: boolean;
}

/** A farm that works as it should. */
export const undisturbed = (): Disturbance => ({
  silent: false,
  refuse: false,
  delay: 0,
  drop: [],
  off: [],
  mishaps: [],
  restless: false,
  still: false,
});

/** Seconds. The app takes a server that says nothing for 15 seconds for lost. */
const pingEvery = 5;

/** A restless farm has said everything again after that many turns. */
const turns = 8;

export class Farm {
  readonly disturbance = undisturbed();
  readonly accounts: Accounts;
  /** The farms that the cloud knows, by id. A technician looks after all of them. */
  readonly barns = new Map<number, Barn>();
  /** The farm whose server answers on the farm network. */
  readonly home: Barn;
  /** Where a technician is before he has chosen a farm. */
  readonly nowhere: Barn;
  /** Through which apps see the displays of machines. */
  readonly displays = new DisplayRelay(this);
  /** @internal Replies to commands that may come again, by their text. */
  readonly settled = new Map<string, Message>();
  /** @internal */
  readonly pace: Pace;
  private readonly connections = new Set<Connection>();
  private readonly commands: Message[] = [];
  private readonly timer: ReturnType<typeof setInterval>;
  /** Milliseconds by which the farm's clock was put forward. */
  private ahead = 0;
  /** When the clock was stopped: a restless farm says nothing new either. */
  private stoppedAt: number | undefined;
  private turn = 0;
  private lastFarm = 0;
  private readonly common: Pick<BarnOptions, 'seed' | 'timezone' | 'now'>;
  /** Until when each farm has told what happened. */
  private readonly told = new Map<Barn, Clock>();
  /** What waits until a command of that name has been done. */
  private readonly held: { after: string; run: () => void }[] = [];
  private readonly unanswered = new Set<string>();
  private readonly tellUnanswered: (name: string) => void;

  constructor(options: FarmOptions = {}) {
    const { seed = 1, now = Date.now, size = 'normal', slowest = 0 } = options;
    const timezone = options.timezone ?? Intl.DateTimeFormat().resolvedOptions().timeZone;
    const clock = () => {
      const { restless, still } = this.disturbance;
      this.stoppedAt = restless || still ? (this.stoppedAt ?? now()) : undefined;
      return Math.floor(((this.stoppedAt ?? now()) + this.ahead) / 1000);
    };
    this.common = { seed, timezone, now: clock };
    this.pace = new Pace(seed, slowest);
    this.tellUnanswered = options.unanswered ?? (() => undefined);
    this.accounts = new Accounts(seed, timezone, this.common.now());
    this.home = this.found('Sonnenhof', size);
    this.nowhere = new Barn({ ...this.common, farm_id: 0, farm_name: '', size: 'none' });
    this.found('Lindenhof');
    this.found('Talblick');
    this.timer = setInterval(() => this.ping(), pingEvery * 1000);
  }

  /** One more farm. */
  found(farm_name: string, size: BarnOptions['size'] = 'normal'): Barn {
    const farm_id = ++this.lastFarm;
    const barn = new Barn({ ...this.common, farm_id, farm_name, size });
    this.barns.set(farm_id, barn);
    this.told.set(barn, barn.clock);
    return barn;
  }

  /** With the one at home, which goes on when the cloud has forgotten it. */
  get all(): Set<Barn> {
    return new Set([this.home, ...this.barns.values()]);
  }

  /** Whether nobody can connect: a server that is switched off cannot be reached on its network. */
  refuses(side: Side): boolean {
    const velmora = homeServerOf(this.home);
    return this.disturbance.refuse || (side === 'local' && this.isOff({ velmora }));
  }

  /** Nothing when the connection is refused. */
  connect(side: Side, events: PeerEvents): Peer | undefined {
    if (this.refuses(side)) return undefined;
    const connection = new Connection(this, side, events);
    this.connections.add(connection);
    return connection;
  }

  /** Closes every connection of one side, or of both, or those to the displays of machines. */
  hangUp(side?: Side | 'displays'): void {
    if (side === 'displays') this.displays.hangUp();
    this.toAll((app) => (side ?? app.side) === app.side && app.hangUp());
  }

  /** Hangs up on those who have lost their account. */
  dismiss(isMeant: (app: Connection) => boolean): void {
    this.toAll((app) => isMeant(app) && app.hangUp());
  }

  /** Sends raw text to every connected app, malformed on purpose if wanted. */
  say(text: string): void {
    this.toAll((app) => app.say(text));
  }

  /** Commands received, newest last, for tests. */
  heard(): readonly Message[] {
    return this.commands;
  }

  /**
   * Puts the farm's clock forward and tells what happened meanwhile. A jump tells only how things
   * stand in the end: whoever wants every message calls `advance(1)` for each second. With the option
   * `now: () => start` no other time passes, and 20 minutes of a large farm take a few seconds.
   */
  advance(seconds: number): void {
    const { now } = this.home.clock;
    this.ahead += seconds * 1000;
    if (Math.floor((now + seconds) / pingEvery) > Math.floor(now / pingEvery)) this.ping();
    this.live();
  }

  /**
   * Tells what has happened since the last call: calves drank, taxis worked, alarms began. The
   * program calls it every second. Tests call it when they want something to happen.
   */
  live(): void {
    for (const barn of this.all) {
      const since = this.told.get(barn);
      this.told.set(barn, barn.clock);
      if (!since || since.now >= barn.clock.now) continue;
      for (const area of Object.values(areas)) area.live?.(barn, since);
    }
    for (const area of Object.values(areas)) area.tick?.(this);
    this.spreadNews();
  }

  /** Says a part of what is known once more. The program calls it every 250 ms if it is restless. */
  repeat(): void {
    this.turn = (this.turn + 1) % turns;
    const watched = new Set(Array.from(this.connections, ({ barn }) => barn));
    for (const barn of this.all) {
      if (!watched.has(barn)) continue;
      const all = Object.values(areas)
        .flatMap(({ repeats = [] }) => repeats)
        .flatMap((repetition) => repetition(barn, this));
      all.filter((_, at) => at % turns === this.turn).forEach((tell) => tell());
    }
    this.spreadNews();
  }

  /** Ends all timers and connections. */
  stop(): void {
    clearInterval(this.timer);
    this.hangUp();
    this.hangUp('displays');
  }

  /** @internal */
  demoData = (request: Message) => demoData(this, request);

  /** @internal */
  hear(command: Message): void {
    this.commands.push(command);
    if (this.commands.length > 10000) this.commands.splice(0, 5000);
  }

  /** @internal Whether a machine that the message names is switched off. */
  isOff = (message: Message): boolean =>
    machinesOf(message).some((mac) => this.disturbance.off.includes(mac));

  /** @internal Nobody has answered the command. */
  miss(name: string): void {
    if (this.unanswered.has(name)) return;
    this.unanswered.add(name);
    this.tellUnanswered(name);
  }

  /** @internal */
  hold(after: string, run: () => void): void {
    this.held.push({ after, run });
  }

  /** @internal Does what has waited for a command of this name. */
  release(name: string): void {
    const due = this.held.filter(({ after }) => after === name);
    for (const held of due) this.held.splice(this.held.indexOf(held), 1);
    for (const { run } of due) run();
  }

  /** @internal Sends the events that a command or the passing of time has caused. */
  spreadNews(): void {
    for (const barn of this.all) {
      for (const { message, to } of barn.takeNews()) {
        this.toAll((app) => {
          const { user, side } = app;
          const isMeant = to === undefined || to === user || to === side;
          if (!user || app.barn !== barn || !isMeant) return;
          const said = typeof message === 'function' ? message(user) : message;
          const isHeard = side === 'local' || !barn.isApart(said);
          if (isHeard && !this.isOff(said)) app.send(said);
        });
      }
    }
  }

  /** @internal */
  forget(connection: Connection): void {
    this.connections.delete(connection);
  }

  private ping(): void {
    this.toAll((app) => app.send({ cmd: 'PING' }));
    this.displays.ping();
  }

  private toAll(action: (app: Connection) => void): void {
    for (const connection of [...this.connections]) action(connection);
  }
}
