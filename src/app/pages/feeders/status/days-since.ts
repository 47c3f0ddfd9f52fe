import { inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';

/** The first news of a day may seem to come before midnight, as clocks differ a little. */
const tolerance = 60;

/**
 * How many days have begun since a feeder told something: it counts its days from the one on which it
 * speaks. The demo was recorded, and does not grow old.
 */
export function injectDaysSince(): (told: number | undefined) => number {
  const config = inject(Config);
  const converters = inject(Converters);
  return (told) => {
    // A new day makes all of it a day older.
    config.minute();
    if (told === undefined || config.is_demo_version()) return 0;
    return Math.max(converters.getDaysSince(told + tolerance), 0);
  };
}
