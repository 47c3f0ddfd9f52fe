/** What the footer itself knows of: the connection to the farm, and its machines. */
import { inject } from '@angular/core';
import { LoginService } from '../../core/session/login-service';
import { OnlineStatus, type ConnectionGroup } from '../../core/app/online-status';
import type { LabelKey } from '../../core/format/label-keys';
import type { Device, Feeder } from '../../core/store/device-records';
import { DevicesService } from '../../core/store/devices-service';

export function registerFarmConnections(): void {
  const devices = inject(DevicesService);
  const login = inject(LoginService);
  const status = inject(OnlineStatus);

  const isOnline = () => login.getOnlineState() === 'LOGGED_IN_ONLINE';
  status.register('Velmora', {
    name: 'Velmora',
    get online() {
      return isOnline();
    },
    get hasProblem() {
      // Nobody is logged in there yet: that is no fault.
      return !isOnline() && login.getOnlineState() !== 'LOGGED_OUT_ONLINE';
    },
    get details() {
      return [{ members: [{ name: 'WebSocket', isOnline: isOnline() }] }];
    },
  });
  status.register('Devices', {
    name: 'machine',
    get online() {
      return devices.isEveryFeederOnline();
    },
    get hasProblem() {
      return !devices.isEveryFeederOnline();
    },
    get details() {
      return machineGroups(devices);
    },
  });
}

function machineGroups(devices: DevicesService): ConnectionGroup[] {
  // As the farm has listed them last: during an interruption nobody knows more.
  const isOnline = ({ last_state }: Device | Feeder) => last_state === 'ONLINE';
  const group = (heading: LabelKey, members: readonly Device[]) => ({
    heading,
    members: members.map((device) => ({
      name: devices.getDeviceName(device) || device.device_mac,
      isOnline: isOnline(device),
    })),
  });
  const named = devices.getFeedersNamesAndIDs(
    devices.getFeedersAsArray().map((feeder) => ({ ...feeder })),
  );
  const feeders = named.map((feeder) => ({
    name: feeder.name || feeder.feeder_mac,
    isOnline: isOnline(feeder),
  }));
  return [
    group('vorda_', devices.getVordaDevices()),
    group('_VL', devices.getVelmoraDevices()),
    group('_DV', devices.getDvxDevices()),
    group('Pelvano', devices.getPvn4Devices()),
    { heading: 'feeder' as const, members: feeders },
    group('_PJ', devices.getScaloraDevices()),
  ].filter(({ members }) => members.length > 0);
}
