/** Bluetooth accessories of phones, by the native plugin. It initialises itself only when told to. */
import { BleClient, ScanMode } from '@capacitor-community/bluetooth-le';
import type { Bluetooth } from './platform';

export const phoneBluetooth: Bluetooth = {
  initialize: () => BleClient.initialize(),
  requestEnable: () => BleClient.requestEnable(),
  // Newer phones refuse it: there only their own settings switch the adapter off.
  disable: () => BleClient.disable(),
  isEnabled: () => BleClient.isEnabled(),
  onEnabledChange: (handler) => BleClient.startEnabledNotifications(handler),
  startScan: (handler) =>
    BleClient.requestLEScan(
      { allowDuplicates: true, scanMode: ScanMode.SCAN_MODE_LOW_POWER },
      ({ device, localName, rssi, uuids }) =>
        handler({
          deviceId: device.deviceId,
          name: device.name ?? localName ?? '',
          uuids: uuids ?? device.uuids ?? [],
          rssi: rssi ?? 0,
        }),
    ),
  stopScan: () => BleClient.stopLEScan(),
  connect: (deviceId, onDisconnect) => BleClient.connect(deviceId, onDisconnect),
  disconnect: (deviceId) => BleClient.disconnect(deviceId),
  getServices: (deviceId) => BleClient.getServices(deviceId),
  read: (deviceId, service, characteristic) => BleClient.read(deviceId, service, characteristic),
  startNotifications: (deviceId, service, characteristic, handler) =>
    BleClient.startNotifications(deviceId, service, characteristic, handler),
  isBonded: (deviceId) => BleClient.isBonded(deviceId),
};
