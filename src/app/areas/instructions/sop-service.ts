import { Injectable, signal } from '@angular/core';

/** The work instructions: what their page shows. */
@Injectable({ providedIn: 'root' })
export class SopService {
  /** "view" while somebody reads one of them. */
  readonly current = signal<'overview' | 'view'>('overview');
  /** The step of the guided walk through the reader: -1 begins it, and at -10 there is none. */
  readonly help_state = signal(-10);
}
