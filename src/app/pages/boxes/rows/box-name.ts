import { inject } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { Converters } from '../../../core/format/converters';

/** Gives a box by its taxi as well: two of them may both have a box 3. */
export function injectBoxName() {
  const converters = inject(Converters);
  const taxis = inject(PvnSettingsService);
  return ({ taxi_id, box_number }: Pick<Box, 'taxi_id' | 'box_number'>): string =>
    converters.getExtLabel(
      'box_of_taxi',
      box_number,
      taxis.getTaxiNameByTaxiId(taxi_id) ?? taxi_id,
    );
}
