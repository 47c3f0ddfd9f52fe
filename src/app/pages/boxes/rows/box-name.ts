import { inject } from '@angular/core';
import type { Box } from '../../../areas/boxes/box-records';
import { PvnSettingsService } from '../../../areas/taxis/pvn-settings-service';
import { Converters } from '../../../core/format/converters';

/**
 * Names boxes with their taxis, as two of these may both have a box 3: "Box 3, 4, 7 (North), Box 2
 * (South)". A list may be long, and a phone is narrow.
 */
export function injectBoxName() {
  const converters = inject(Converters);
  const taxis = inject(PvnSettingsService);
  return (...boxes: readonly Pick<Box, 'taxi_id' | 'box_number'>[]): string =>
    [...new Set(boxes.map(({ taxi_id }) => taxi_id))]
      .map((taxi) => {
        const numbers = boxes.flatMap((box) => (box.taxi_id === taxi ? box.box_number : []));
        const name = taxis.getTaxiNameByTaxiId(taxi) ?? taxi;
        return converters.getExtLabel('box_of_taxi', numbers.join(', '), name);
      })
      .join(', ');
}
