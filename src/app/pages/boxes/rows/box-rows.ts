import { computed, inject, Injectable } from '@angular/core';
import { BoxesListService } from '../../../areas/boxes/boxes-list-service';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { Config } from '../../../core/app/config';
import { Converters } from '../../../core/format/converters';
import { LifeIdService } from '../../../core/format/life-id-service';
import { boxRowOf, inOrder, type BoxesView } from './box-row';

/** The rows of the box list, new after a burst of messages and with every minute. */
@Injectable({ providedIn: 'root' })
export class BoxRows {
  private readonly boxes = inject(BoxesListService);
  private readonly config = inject(Config);
  private readonly converters = inject(Converters);
  private readonly lifeIds = inject(LifeIdService);
  private readonly taxis = inject(PvnSettingsService);

  readonly rows = computed(() => {
    const { boxes } = this.boxes;
    const taxiName = (taxi_id: string) => this.taxis.getTaxiNameByTaxiId(taxi_id);
    const names = boxes.map(({ taxi_id }) => taxiName(taxi_id) ?? taxi_id);
    const view: BoxesView = {
      now: Math.max(this.config.minute(), Math.floor(Date.now() / 1000)),
      measures: this.converters.measures,
      displayLifeId: (lifeId) => this.lifeIds.displayLifeId(lifeId),
      taxiName,
      taxis: inOrder(names),
    };
    // Rows that a table sorts alike stand in the same order on every device.
    return this.converters.multiSortArray(
      boxes.map((box) => boxRowOf(box, view)),
      [{ key: 'taxi_order' }, { key: 'taxi_id', datatype: 'string' }, { key: 'box_number' }],
    );
  });
}
