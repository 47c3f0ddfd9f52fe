import { Injectable, signal } from '@angular/core';

/** The day at which the last table of statistics was left: the next one begins there. */
@Injectable({ providedIn: 'root' })
export class StatsPage {
  readonly page = signal(0);
}
