import { signal } from '@angular/core';
import { sameJson } from '../../core/store/tables';
import type { Bluetooth, BluetoothServiceInfo, BluetoothSighting } from '../../platform/platform';
import type { AccessorType, BleAccessor } from './ble-accessors';
import { BleLog } from './ble-log';
import type { BleService } from './ble-service';
import { readingOf } from './ble-values';
import type { BleDeviceRecord, KnownDevice } from './device-record';
import { findPosition, type BleData } from './find-position';

/** An unpaired device is forgotten when it was not seen for so long. */
const forgetTime = 60_000;

/** For so long after a connection a device may tell again what it has measured before, in ms. */
const repeatTime = 5000;

const bytesOf = ({ buffer, byteOffset, byteLength }: DataView) => [
  ...new Uint8Array(buffer, byteOffset, byteLength),
];
const isSameData = (one: DataView, other: DataView) => sameJson(bytesOf(one), bytesOf(other));

const keyOf = ({ service, characteristic }: BleData) => `${service} ${characteristic}`;

/** One Bluetooth device nearby, or one that is paired with this phone. */
export class BleDevice {
  readonly deviceId: string;
  readonly uuids: readonly string[];
  /** Empty where it has none. */
  readonly name = signal('');
  /** Strength of its signal in dBm when it was last seen; 0 before. */
  readonly rssi = signal(0);
  /** From then on it is connected whenever it is seen. */
  readonly paired = signal(false);
  readonly connected = signal(false);
  /** It has not answered when it was to be connected last. */
  readonly isSilent = signal(false);
  readonly logs = new BleLog();

  private services: readonly BluetoothServiceInfo[] = [];
  /** Latest data, in the order in which the characteristics were first heard of. */
  private readonly results = new Map<string, BleData>();
  /** Where its readings stand. */
  private readonly accessor = new Map<AccessorType, BleAccessor>();
  /** When it was connected last with its readings known, by the time of the page. */
  private resumed = -repeatTime;
  private attempt?: Promise<void>;
  private deleteTimer?: ReturnType<typeof setTimeout>;

  constructor(
    { deviceId, name, uuids }: Pick<BluetoothSighting, 'deviceId' | 'name' | 'uuids'>,
    private readonly bleService: BleService,
  ) {
    this.deviceId = deviceId;
    this.uuids = uuids;
    this.name.set(name);
    this.logs.add('LOG', 'Created');
  }

  /** As it was stored. */
  static toDevice(known: KnownDevice, bleService: BleService): BleDevice {
    const device = new BleDevice(known, bleService);
    device.logs.restore(known.logs);
    device.paired.set(known.paired);
    device.rssi.set(known.rssi);
    for (const accessor of known.accessors) device.accessor.set(accessor.accessorType, accessor);
    for (const result of known.results) device.results.set(keyOf(result), result);
    return device;
  }

  toJSON(): BleDeviceRecord {
    const results: BleDeviceRecord['results'] = {};
    for (const { service, characteristic, data } of this.results.values())
      (results[service] ??= {})[characteristic] = data ? bytesOf(data) : [];
    return {
      name: this.name(),
      deviceId: this.deviceId,
      uuids: this.uuids,
      paired: this.paired(),
      rssi: this.rssi(),
      results,
      services: this.services,
      _connected: this.connected(),
      logs: this.logs.toObject(),
      accessor: Object.fromEntries(this.accessor),
    };
  }

  // Near or far

  seen({ name, rssi }: BluetoothSighting): void {
    // Some tell their name only now and then.
    if (name) this.name.set(name);
    this.rssi.set(rssi);
    this.restartDeleteTimer();
    if (this.paired() && !this.connected() && !this.attempt) void this.connect();
  }

  private restartDeleteTimer(): void {
    clearTimeout(this.deleteTimer);
    if (this.paired()) return;
    this.deleteTimer = setTimeout(() => this.bleService.forget(this), forgetTime);
  }

  // Connection

  /** The first one pairs the device. Whoever asks while it is being connected waits for the same. */
  connect(): Promise<void> {
    if (!this.paired()) this.pair();
    this.attempt ??= this.open().finally(() => {
      this.attempt = undefined;
      this.isSilent.set(!this.connected());
    });
    return this.attempt;
  }

  private pair(): void {
    this.paired.set(true);
    this.isSilent.set(false);
    clearTimeout(this.deleteTimer);
    this.bleService.askWhatItIs(this, () => {
      this.logs.add('INFO', 'Paired!');
      this.save();
    });
  }

  private async open(): Promise<void> {
    this.save();
    await this.logged(async (bluetooth) => {
      await bluetooth.connect(this.deviceId, () => this.lost());
      try {
        this.services = await bluetooth.getServices(this.deviceId);
      } catch (error) {
        // It would not be seen again, as if it was connected.
        await this.disconnect();
        throw error;
      }
      this.logs.add('LOG', 'Got Services!');
      // Deleted meanwhile.
      if (this.paired()) this.changeConnection(true);
      else await this.disconnect();
    });
  }

  async disconnect(): Promise<void> {
    this.logs.add('LOG', 'Disconnected!');
    await this.logged((bluetooth) => bluetooth.disconnect(this.deviceId));
  }

  /** It is no longer paired, and stays in the list as long as it is near. */
  async delete(): Promise<void> {
    this.release();
    this.logs.add('INFO', 'Device is going to be removed! The Device will still be in the list!');
    this.bleService.removeDevice(this);
    this.restartDeleteTimer();
    if (this.connected()) await this.disconnect();
  }

  /** Nothing that still comes from it is kept or told. */
  release(): void {
    clearTimeout(this.deleteTimer);
    this.paired.set(false);
    this.accessor.clear();
  }

  /** Phones that switch their adapter off do not tell it of every device. */
  lost(): void {
    if (this.connected()) this.changeConnection(false);
  }

  private changeConnection(isConnected: boolean): void {
    const [before, now] = isConnected ? ['offline', 'online'] : ['online', 'offline'];
    this.logs.add('LOG', 'State change from', before, 'to', now);
    this.connected.set(isConnected);
    this.save();
    if (!isConnected) return;
    if (this.accessor.size > 0) this.resumed = performance.now();
    void this.listen();
  }

  // Data

  /** To what is known to hold readings, or to everything, so that these can be found. */
  private async listen(): Promise<void> {
    const known = [...this.accessor.values()];
    if (known.length > 0) {
      for (const { service, characteristics } of known) await this.follow(service, characteristics);
      return;
    }
    for (const { uuid, characteristics } of this.services)
      for (const characteristic of characteristics) await this.follow(uuid, characteristic.uuid);
    this.logs.add('LOG', 'Every value read');
  }

  private async follow(service: string, characteristic: string): Promise<void> {
    await this.logged(async (bluetooth) => {
      const data = await bluetooth.read(this.deviceId, service, characteristic);
      this.changed(service, characteristic, data);
    });
    // Many characteristics tell nothing by themselves.
    await this.startNotifications(service, characteristic).catch(() => undefined);
  }

  private async startNotifications(service: string, characteristic: string): Promise<void> {
    const parts = ['Start notifications for Service[', service, '] Characteristic['];
    this.logs.add('LOG', ...parts, characteristic, ']!');
    const bluetooth = await this.bleService.ready();
    await bluetooth.startNotifications(this.deviceId, service, characteristic, (data) =>
      this.changed(service, characteristic, data),
    );
  }

  private changed(service: string, characteristic: string, data: DataView): void {
    const parts = ['Data received! Service[', service, '] Characteristic[', characteristic, ']'];
    this.logs.add('LOG', ...parts);
    const result = { service, characteristic, data };
    const before = this.results.get(keyOf(result))?.data;
    this.results.set(keyOf(result), result);
    // It was measured at another calf.
    const isOld = performance.now() - this.resumed < repeatTime;
    if (isOld && before && isSameData(before, data)) return;
    for (const accessor of this.accessor.values())
      if (accessor.service === service && accessor.characteristics === characteristic)
        this.tell(accessor, data);
    this.save();
  }

  private tell(accessor: BleAccessor, data: DataView): void {
    try {
      const reading = readingOf(accessor, data);
      const parts = ['Accessor[', accessor.accessorType, '] emitted the value'];
      this.logs.add('INFO', ...parts, reading ?? '');
      if (reading !== undefined) this.bleService.values.addTemperature(reading);
    } catch (error) {
      this.logError(error);
    }
  }

  // Where readings stand

  /** Looks for a value that the device shows, and reads from there on where it stands. */
  findAccessor(kind: AccessorType, value: string): BleAccessor | undefined {
    this.logs.add('LOG', 'Trying to find value[', value, ']');
    const found = findPosition(value, kind, [...this.results.values()]);
    if (!found) this.logs.add('ERROR', `${value} cant be find in the Data!`);
    return found && this.setAccessor(found);
  }

  setAccessor(accessor: BleAccessor): BleAccessor {
    const { accessorType: kind, service, characteristics } = accessor;
    const place = ['Service[', service, '] Characteristic[', characteristics, ']'];
    this.logs.add('INFO', 'Accessor[', kind, '] found ->', ...place);
    this.accessor.set(kind, accessor);
    // Where it fails, they are started with the next connection.
    this.startNotifications(service, characteristics).catch((error: unknown) =>
      this.logError(error),
    );
    return accessor;
  }

  private save(): void {
    this.bleService.saveDevice(this);
  }

  private async logged(work: (bluetooth: Bluetooth) => Promise<void>): Promise<void> {
    try {
      await work(await this.bleService.ready());
    } catch (error) {
      this.logError(error);
    }
  }

  private logError(error: unknown): void {
    this.logs.add('ERROR', error instanceof Error ? error.message : String(error));
  }
}
