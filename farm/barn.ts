/** Everything that one farm holds: its servers, machines and animals, and what its users keep there. */
import type { User } from './accounts.ts';
import { newServers } from './devices.ts';
import type { Device } from './devices.ts';
import { daySeconds } from './drinking.ts';
import { newEarTags } from './ear-tags.ts';
import type { EarTag } from './ear-tags.ts';
import { newFeeders } from './feeders.ts';
import type { Feeder } from './feeders.ts';
import { newHerd } from './herd.ts';
import type { Calf } from './herd.ts';
import { newArchive } from './lifetime.ts';
import { newNotifications } from './notifications.ts';
import type { Notification } from './notifications.ts';
import { newTaxis } from './taxis.ts';
import type { Taxi } from './taxis.ts';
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

/** An event on its way to the apps that look at this farm, or to those of one user. */
export interface News {
  message: Message;
  user?: User | undefined;
}

/** The time on the farm. Feeders count it as if their wall clock showed UTC. */
export interface Clock {
  /** Unix seconds. */
  now: number;
  /** Seconds by which the farm's time zone is ahead of UTC. */
  offset: number;
  /** Days since 1970, and seconds since midnight, on the wall clock. */
  day: number;
  seconds: number;
  /** The last midnight of the wall clock. */
  midnight: number;
}

export function clockAt(now: number, timeZone: string): Clock {
  // The Swedish form is the ISO form.
  const wall = new Date(now * 1000).toLocaleString('sv-SE', { timeZone }).replace(' ', 'T');
  const local = Date.parse(`${wall}Z`) / 1000;
  const day = Math.floor(local / daySeconds);
  const midnight = day * daySeconds;
  return { now, offset: local - now, day, seconds: local - midnight, midnight };
}

/** Calves on the farm, and archived calves of each feeder. */
const herds = { none: 0, normal: 140, large: 2000 };
const archives = { none: 0, normal: 6, large: 40 };

export class Barn {
  readonly farm_id: number;
  readonly farm_name: string;
  readonly seed: string;
  readonly now: () => number;
  readonly timezone: string;
  /** When a technician last looked at this farm. */
  last_usage = 0;
  /** On-farm servers with their machines, by MAC. */
  readonly devices: Record<string, Device>;
  readonly feeders: Feeder[];
  /** By `CALF_iso`. */
  readonly calves: Map<string, Calf>;
  readonly archive: Calf[];
  readonly earTags: EarTag[];
  readonly taxis: Taxi[];
  readonly notifications: Notification[];
  readonly internet: Message = {
    internet: '1',
    v_internet_access: 1,
    v_internet_cloud: 1,
    v_internet_remote: 1,
  };
  /** Saved filters by the list they belong to. */
  readonly filters: Record<string, unknown> = {
    calves_list_filter_settings: [],
    boxes_list_filter_settings: [],
  };
  private news: News[] = [];
  private time: Clock | undefined;

  constructor({ farm_id, farm_name, seed, timezone, now, size }: BarnOptions) {
    this.farm_id = farm_id;
    this.farm_name = farm_name;
    this.seed = `${seed}/${farm_id}`;
    this.timezone = timezone;
    this.now = now;
    // Each of these looks at what stands before it.
    this.devices = newServers(this, size);
    this.feeders = newFeeders(this);
    this.calves = new Map(newHerd(this, herds[size]).map((calf) => [calf.CALF_iso, calf]));
    this.archive = newArchive(this, archives[size]);
    this.taxis = newTaxis(this);
    this.earTags = newEarTags(this);
    this.notifications = newNotifications(this);
  }

  get clock(): Clock {
    const now = this.now();
    if (this.time?.now !== now) this.time = clockAt(now, this.timezone);
    return this.time;
  }

  tell(message: Message, user?: User): void {
    this.news.push({ message, user });
  }

  /** Takes the events that are waiting. */
  takeNews(): News[] {
    const news = this.news;
    this.news = [];
    return news;
  }
}
