import { inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Config } from '../../../core/app/config';
import { DataHandler } from '../../../core/store/data-handler';

/** Changes with every visit on the farm and every minute: figures of today are old by then. */
export function injectRenewal(): () => unknown {
  const { minute } = inject(Config);
  const visits = signal(0);
  inject(DataHandler)
    .getMessage()
    .pipe(takeUntilDestroyed())
    .subscribe(({ state }) => {
      if (state === 'EVENT_CALF_history') visits.update((count) => count + 1);
    });
  return () => [minute(), visits()];
}
