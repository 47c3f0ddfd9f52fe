/**
 * The clock on the wall of the farm. Servers and machines count hours and days by it, wherever this
 * device is. What it shows is told as the time at which the device's own clock shows the same, so that
 * the farm's day is written and reckoned with as any other.
 */
import { isKnownZone, sameReading } from './dates';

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

  /** When it shows that, such as noon of a day that somebody has picked. */
  when(shown: number): number {
    return sameReading(shown, this.deviceZone(), this.zone());
  }

  private zone(): string {
    const zone = this.farmZone() ?? '';
    return isKnownZone(zone) ? zone : this.deviceZone();
  }
}
