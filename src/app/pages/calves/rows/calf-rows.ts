import { computed, inject, Injectable } from '@angular/core';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { DataHandler } from '../../../core/store/data-handler';
import { DevicesService } from '../../../core/store/devices-service';
import { isListed, rowOf } from './calf-row';
import { viewFarm } from './farm-view';

/** The rows of the calf list, new after a burst of messages and with every minute. */
@Injectable({ providedIn: 'root' })
export class CalfRows {
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly dataHandler = inject(DataHandler);
  private readonly devices = inject(DevicesService);
  private readonly lifeIds = inject(LifeIdService);

  readonly rows = computed(() => {
    const { config, converters, dataHandler, devices, lifeIds } = this;
    const farm = viewFarm({ config, converters, devices, lifeIds });
    const calves = dataHandler.getCalvesListIso();
    // In the same order on every device, also where a table sorts several alike.
    return Object.keys(calves)
      .sort()
      .flatMap((iso) => {
        const calf = calves[iso];
        return calf && isListed(calf) ? [rowOf(iso, calf, farm)] : [];
      });
  });
}
