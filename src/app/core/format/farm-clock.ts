/**
 * The clock of the farm's server, which counts days by it wherever this device is. What it shows is told
 * as the time at which the device's own clock shows the same, so that the farm's day is written and
 * reckoned with as any other. Feeders have clocks of their own: there the device's serves.
 */
import { daysBetween, isKnownZone, sameReading } from './dates';

export class FarmClock {
  constructor(
    private readonly deviceZone: () => string,
    private readonly farmZone: () => string | undefined,
  ) {}

  /** What it shows at that time. */
  at(timestamp: number): number {
    return sameReading(timestamp, this.zone(), this.deviceZone());
  }

  now(): number {
    return this.at(Math.floor(Date.now() / 1000));
  }

  /** How many days ago by its calendar it has shown that. */
  daysSince(shown: number, now = this.now()): number {
    return daysBetween(shown, now, this.deviceZone());
  }

  /** When it shows that, such as noon of a day that somebody has picked. */
  when(shown: number): number {
    return sameReading(shown, this.deviceZone(), this.zone());
  }

  private zone(): string {
    const zone = this.farmZone() ?? '';
    return isKnownZone(zone) ? zone : this.deviceZone();
  }
}
