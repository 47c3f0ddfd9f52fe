import { DestroyRef, effect, inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { DataHandler } from '../../../core/store/data-handler';

/** Says how old the calves are, for the line under them and for the footer. */
export function tellListAge(): void {
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  effect(() => {
    const time = dataHandler.getLastListTimestamp() ?? 0;
    const now = Math.max(config.minute(), time);
    const { date_str, is_minutes } = converters.timestampToMinutesAndSeconds(time, now);
    const label = is_minutes ? 'last_update' : 'last_update_time';
    config.last_update_calf_list.set(converters.getExtLabel(label, date_str));
  });
  inject(DestroyRef).onDestroy(() => config.last_update_calf_list.set(''));
}
