/**
 * The Bluetooth accessories of this phone: those nearby, and those that are paired, which are connected
 * whenever they are seen.
 */
import { computed, effect, inject, Injectable, signal, untracked } from '@angular/core';
import { Config } from '../../core/app/config';
import { PLATFORM } from '../../core/app/platform-token';
import { LoginService } from '../../core/session/login-service';
import { PermissionsService } from '../../core/session/permissions-service';
import { StorageService } from '../../core/storage/storage-service';
import type { Bluetooth, BluetoothSighting } from '../../platform/platform';
import { BleDevice } from './ble-device';
import { BluetoothValues } from './bluetooth-values';
import { readDeviceRecord } from './device-record';

const keyStart = 'BLE/DEVICE/';
const keyOf = ({ deviceId }: BleDevice) => keyStart + deviceId;

@Injectable({ providedIn: 'root' })
export class BleService {
  private readonly config = inject(Config);
  private readonly login = inject(LoginService);
  private readonly permissions = inject(PermissionsService);
  private readonly platform = inject(PLATFORM);
  private readonly storage = inject(StorageService);
  readonly values = inject(BluetoothValues);

  /** By id, in the order in which they were first heard of. */
  readonly knownDevices = signal<ReadonlyMap<string, BleDevice>>(new Map());
  /** The adapter is on. */
  readonly bluetoothActive = signal(false);
  readonly scanning = signal(false);
  /** The phone has refused what was asked of it last. */
  readonly isRefused = signal(false);
  private client?: Promise<Bluetooth>;

  constructor() {
    const isAvailable = computed(() => this.isAvailable());
    effect(() => {
      const begins = isAvailable();
      untracked(() => void (begins ? this.init() : this.stop()));
    });
  }

  isAvailable(): boolean {
    return this.login.getUserLoggedIn() && this.permissions.hasBluetooth();
  }

  /** False in the browser of a phone. */
  hasAdapter(): boolean {
    return this.platform.bluetooth !== undefined;
  }

  /** The adapter, once the phone lets the app use it. */
  ready(): Promise<Bluetooth> {
    this.client ??= this.open().catch((error: unknown) => {
      this.client = undefined;
      throw error;
    });
    return this.client;
  }

  private async open(): Promise<Bluetooth> {
    const { bluetooth } = this.platform;
    if (!bluetooth) throw new Error('NOT AVAILABLE!');
    await bluetooth.initialize();
    await bluetooth.onEnabledChange((isOn) => this.followAdapter(isOn));
    return bluetooth;
  }

  // Start and end

  private async init(): Promise<void> {
    await this.restore();
    if (!this.hasAdapter()) return;
    void this.platform.notices
      .openChannel('Velmora_BLE', 'Velmora Bluetooth')
      .catch(() => undefined);
    await this.tried(async (bluetooth) => this.followAdapter(await bluetooth.isEnabled()));
  }

  private async restore(): Promise<void> {
    const keys = await this.storage.getAllKnownKeys(keyStart);
    const texts = await Promise.all(keys.map((key) => this.storage.getStorage(key, undefined)));
    if (!this.isAvailable()) return;
    for (const text of texts) {
      const known = readDeviceRecord(text);
      if (known) this.enter(BleDevice.toDevice(known, this));
    }
  }

  /** The next user has accessories of his own. */
  private async stop(): Promise<void> {
    const devices = [...this.knownDevices().values()];
    this.knownDevices.set(new Map());
    for (const device of devices) {
      device.release();
      if (device.connected()) void device.disconnect();
    }
    if (this.scanning()) await this.stopLEScan();
  }

  /** Nothing is found while it is off. */
  private followAdapter(isOn: boolean): void {
    this.bluetoothActive.set(isOn);
    if (isOn && this.isAvailable()) void this.requestLEScan();
    if (isOn) return;
    this.scanning.set(false);
    for (const device of this.knownDevices().values()) device.lost();
  }

  // What the user switches

  async enable(): Promise<void> {
    await this.tried((bluetooth) => bluetooth.requestEnable());
  }

  async disable(): Promise<void> {
    await this.tried((bluetooth) => bluetooth.disable());
  }

  async requestLEScan(): Promise<void> {
    await this.tried(async (bluetooth) => {
      await bluetooth.startScan((sighting) => this.onScan(sighting));
      this.scanning.set(true);
    });
  }

  async stopLEScan(): Promise<void> {
    await this.tried(async (bluetooth) => {
      await bluetooth.stopScan();
      this.scanning.set(false);
    });
  }

  private async tried(work: (bluetooth: Bluetooth) => Promise<void>): Promise<void> {
    this.isRefused.set(false);
    try {
      await work(await this.ready());
    } catch {
      this.isRefused.set(true);
    }
  }

  // Devices

  private onScan(sighting: BluetoothSighting): void {
    if (!this.isAvailable()) return;
    const known = this.knownDevices().get(sighting.deviceId);
    (known ?? this.enter(new BleDevice(sighting, this))).seen(sighting);
  }

  private enter(device: BleDevice): BleDevice {
    this.knownDevices.update((known) => new Map(known).set(device.deviceId, device));
    return device;
  }

  forget({ deviceId }: BleDevice): void {
    this.knownDevices.update((known) => new Map([...known].filter(([id]) => id !== deviceId)));
  }

  askWhatItIs(device: BleDevice, callback: () => void): void {
    this.config.openModal({ type: 'bluetooth-pairing', device, callback });
  }

  /** As JSON text. What an unpaired device sends is nobody's. */
  saveDevice(device: BleDevice): void {
    if (!this.isAvailable() || !device.paired()) return;
    this.storage.saveData(keyOf(device), JSON.stringify(device));
  }

  removeDevice(device: BleDevice): void {
    this.storage.removeStorage(keyOf(device), undefined);
  }
}
