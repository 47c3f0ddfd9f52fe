import type { Feeder } from '../../../core/store/device-records';
import type { DevicesService } from '../../../core/store/devices-service';
import type { Fitted } from './statistics/statistic-cells';

export const fittedOf = (feeder: Feeder, devices: DevicesService): Fitted => ({
  milk: feeder.equipment?.['EQUIPMENT_Milk'] === 1,
  mat3: feeder.equipment?.['EQUIPMENT_MatExternal'] === 1,
  scale: devices.getHasScaleByFeeder(feeder),
});
