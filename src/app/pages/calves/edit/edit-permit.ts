import { inject } from '@angular/core';
import { Config } from '../../../core/app/config';
import type { LabelKey } from '../../../core/format/label-keys';
import { takesChanges } from '../../../core/store/device-versions';
import { DevicesService } from '../../../core/store/devices-service';
import type { Calf } from '../../../core/store/records';

/** Whether a calf can be changed right now. */
export function injectEditPermit() {
  const config = inject(Config);
  const devices = inject(DevicesService);

  const refuse = (content: LabelKey): false => {
    config.openModal({
      type: 'text_dialog',
      header: 'caution',
      content,
      cancel_button: 'cancel',
      ok_button: 'next',
    });
    return false;
  };

  return {
    /** Calves of Vorda feeders are changed there only. */
    isVorda: ({ feeder = '' }: Calf): boolean => !devices.getFeeder(feeder),
    /** Says why when it cannot. */
    mayEdit({ feeder = '' }: Calf): boolean {
      const record = devices.getFeeder(feeder);
      if (record?.state !== 'ONLINE') return refuse('device_is_offline');
      return takesChanges(record) || refuse('version_error');
    },
  };
}
