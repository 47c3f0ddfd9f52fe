import { inject, Injectable, signal } from '@angular/core';
import { Config } from '../../../core/app/config';
import type { CalfRow } from '../rows/calf-row';
import { injectWayBack } from '../../../widgets/panel-focus';

/** The calf whose panel lies over the list. */
@Injectable()
export class OpenCalf {
  private readonly config = inject(Config);
  private readonly wayBack = injectWayBack();

  private readonly opened = signal<CalfRow | undefined>(undefined);
  /** As it stood in the list when it was opened. */
  readonly calf = this.opened.asReadonly();

  openCalfDetails(calf: CalfRow): void {
    this.wayBack.begin();
    this.opened.set(calf);
    this.config.show_calf_details.set(true);
  }

  closeCalfModal(): void {
    this.opened.set(undefined);
    this.config.show_calf_details.set(false);
    this.wayBack.end();
  }
}
