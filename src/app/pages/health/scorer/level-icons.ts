/** What tells the levels of a health check apart without their colours. */
import type { HealthLevel } from '../../../areas/health/health-checks';
import type { IconName } from '../../../controls/icon/icons';

export const levelIcons: Record<HealthLevel, IconName> = {
  1: 'check',
  2: 'minus',
  3: 'warning',
  4: 'close',
};
