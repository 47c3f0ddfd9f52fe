/** Follows the device from the start of the app: its network, its time zone, its comings and goings. */
import type { NetworkType, Platform, PlatformKind } from '../../platform/platform';
import type { Services } from '../../services';
import type { SystemNotices } from './system-notices';

const networkTypes = new Map<string, NetworkType>([
  ['cellular', 'disconnected'],
  ['2g', 'disconnected'],
  ['none', 'disconnected'],
  ['wifi', 'wifi'],
  ['ethernet', 'wifi'],
  ['3g', 'mobile'],
  ['4g', 'mobile'],
  ['5g', 'mobile'],
  ['unknown', 'mobile'],
]);

/** Nothing for a connection of another kind. A computer's counts as Wi-Fi, whatever it is. */
export function networkTypeOf(kind: PlatformKind, connection: string): NetworkType | undefined {
  return kind === 'web' || kind === 'desktop' ? 'wifi' : networkTypes.get(connection);
}

/** A new connection needs a moment until its type is known. */
const settlingTime = 2000;

/** Settles when the device is ready and its network known. */
export async function followDevice(
  { device, network }: Platform,
  { config, dataHandler, devicesService, login, storage, wsHandler }: Services,
  notices: SystemNotices,
): Promise<void> {
  await device.ready();
  device.onKeyboardHide(() =>
    setTimeout(() => dataHandler.sendMessageCallback('VIEWPORT_CHANGED')),
  );
  device.onPause(() => {
    dataHandler.debugLog('App geht in den Hintergrund.');
    notices.pause();
    if (!login.getUserLoggedIn()) return;
    void dataHandler.saveCalvesListIso(true);
    const now = Math.floor(Date.now() / 1000);
    storage.saveData('STATES_AS_OF', devicesService.getStatesAsOf() ?? now);
  });
  dataHandler.getMessage().subscribe(({ state }) => {
    if (state === 'EVENT_ONLINE') notices.online();
  });
  device.onBackButton(() => config.triggerHeaderComponent());
  device.onResume(() => {
    dataHandler.debugLog('App geht in den Vordergrund.');
    notices.resume(login.getOnlineState() === 'LOGGED_IN_ONLINE');
    // The device may have travelled.
    config.automatic_timezone = undefined;
    void config.getNetworkType();
  });

  await config.getNetworkType();
  let reading: ReturnType<typeof setTimeout> | undefined;
  network.onChange((connected) => {
    wsHandler.networkChanged(connected);
    if (config.is_demo_version()) return;
    clearTimeout(reading);
    reading = setTimeout(() => void config.getNetworkType(), connected ? settlingTime : 0);
  });
}
