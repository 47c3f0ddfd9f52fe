/** One farm: its servers, machines and animals, its clock, and the events on their way to the apps. */
import { beginStates } from './area.ts';
import type { User } from './areas/login/accounts.ts';
import { machinesIn, newServers } from './areas/machines/devices.ts';
import type { Device } from './areas/machines/devices.ts';
import { feedersBehind } from './areas/feeders/feeders.ts';
import type { Feeder } from './areas/feeders/feeders.ts';
import { clockAt, whenShown } from './clock.ts';
import type { Clock } from './clock.ts';
import { daySeconds } from './drinking.ts';
import type { Side } from './farm.ts';
import { newHerd } from './herd.ts';
import type { Calf } from './herd.ts';
import { machinesOf } from './wire.ts';
import type { Message } from './wire.ts';

export interface BarnOptions {
  farm_id: number;
  farm_name: string;
  seed: number;
  size: 'none' | 'normal' | 'large';
  timezone: string;
  /** Unix seconds. */
  now: () => number;
}

/** An event on its way to the apps that look at this farm, or to those of one user or side. */
export interface News {
  /** For what each user reads in units of his own. */
  message: Message | ((user: User) => Message);
  to?: User | Side | undefined;
}

const herds = { none: 0, normal: 140, large: 2000 };

export class Barn {
  readonly farm_id: number;
  readonly farm_name: string;
  readonly seed: string;
  readonly size: BarnOptions['size'];
  readonly now: () => number;
  readonly timezone: string;
  /** When a technician last looked at this farm. */
  last_usage = 0;
  /** On-farm servers with their machines, by MAC. */
  readonly devices: Record<string, Device>;
  /** Servers that the cloud does not know: nothing passes between them. */
  readonly apart = new Set<string>();
  readonly feeders: Feeder[];
  /** By `CALF_iso`. */
  readonly calves: Map<string, Calf>;
  private news: News[] = [];
  private time: Clock | undefined;

  constructor({ farm_id, farm_name, seed, timezone, now, size }: BarnOptions) {
    this.farm_id = farm_id;
    this.farm_name = farm_name;
    this.seed = `${seed}/${farm_id}`;
    this.timezone = timezone;
    this.now = now;
    this.size = size;
    // Each of these looks at what stands before it.
    this.devices = newServers(this);
    this.feeders = machinesIn(this).flatMap(feedersBehind);
    this.calves = new Map(newHerd(this, herds[size]).map((calf) => [calf.CALF_iso, calf]));
    beginStates(this);
  }

  get clock(): Clock {
    const now = this.now();
    if (this.time?.now !== now) this.time = clockAt(now, this.timezone);
    return this.time;
  }

  /** The day of any moment on the farm's calendar, in days since 1970. */
  dayAt = (moment: number): number => clockAt(moment, this.timezone).day;

  /** The moment at which the farm's wall clock shows that time of a day, in Unix seconds. */
  when = (day: number, seconds = 0): number => whenShown(day * daySeconds + seconds, this.timezone);

  /** Whether a message is for a server that the cloud does not know, or from there. */
  isApart = (message: Message): boolean => machinesOf(message).some((mac) => this.apart.has(mac));

  tell(message: News['message'], to?: User | Side): void {
    this.news.push({ message, to });
  }

  /** Takes the events that are waiting. */
  takeNews(): News[] {
    const news = this.news;
    this.news = [];
    return news;
  }
}
