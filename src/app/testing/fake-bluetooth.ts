/**
 * Bluetooth accessories that are not there, for development and tests: two thermometers, and what else
 * is found in a barn. A production build leaves this file out.
 *
 * A journey switches them on before it opens the page, which must take itself for a phone:
 *
 *     test.use({ userAgent: devices['Pixel 7'].userAgent });
 *     await page.addInitScript(() => localStorage.setItem('fakeBluetooth', 'on'));
 *     await page.evaluate(() => fakeBluetooth.measure(39.7));
 *
 * With 'off' the phone has an adapter that is switched off. By hand, write `localStorage.fakeBluetooth = 'on'`
 * into the browser's console, and load the page anew.
 */
import type {
  Bluetooth,
  BluetoothServiceInfo,
  BluetoothSighting,
  Platform,
} from '../platform/platform';

declare global {
  var fakeBluetooth: FakeBluetooth;
}

/** Gives the device its accessories where somebody has asked for them. */
export function withFakeBluetooth(platform: Platform): Platform {
  const wish = localStorage.getItem('fakeBluetooth');
  if (!wish) return platform;
  globalThis.fakeBluetooth = new FakeBluetooth(wish === 'on');
  return { ...platform, bluetooth: globalThis.fakeBluetooth };
}

const uuidOf = (number: string) => `0000${number}-0000-1000-8000-00805f9b34fb`;
const text = (value: string) => [...new TextEncoder().encode(value)];

interface Characteristic {
  data: () => number[];
  /** Tells new data by itself. */
  notifies?: true;
  /** Tells them only by itself. */
  isSilent?: true;
}

interface Accessory extends BluetoothSighting {
  /** By service and characteristic. */
  services: Record<string, Record<string, Characteristic>>;
  /** Announces itself, but takes no connection. */
  isDeaf?: true;
}

/** Those that other people in the barn carry about. */
const stranger = (deviceId: string, name: string, rssi: number): Accessory => ({
  deviceId,
  name,
  rssi,
  uuids: [],
  services: { [uuidOf('1800')]: { [uuidOf('2a00')]: { data: () => text(name) } } },
});

/** Milliseconds. */
const announceEvery = 300;
const connectTime = 400;

export class FakeBluetooth implements Bluetooth {
  /** What the thermometers show, in °C. */
  reading = 38.6;
  /** The thermometer that the app knows is set to °F. */
  isFahrenheit = false;
  /** So many of the next attempts to connect fail. */
  failures = 0;
  readonly accessories: readonly Accessory[] = [
    {
      deviceId: 'D4:F2:12:0A:B1:1C',
      name: 'A&D_UT201BLE_A',
      rssi: -52,
      uuids: [uuidOf('1809')],
      services: {
        [uuidOf('1809')]: {
          [uuidOf('2a1c')]: { data: () => this.measurement(), notifies: true, isSilent: true },
        },
        [uuidOf('180a')]: { [uuidOf('2a24')]: { data: () => text('UT-201BLE-A') } },
        [uuidOf('180f')]: { [uuidOf('2a19')]: { data: () => [87] } },
      },
    },
    {
      deviceId: 'E0:11:5C:77:20:4D',
      name: 'Thermo-Stick 3',
      rssi: -58,
      uuids: [uuidOf('fff0')],
      services: {
        [uuidOf('180f')]: { [uuidOf('2a19')]: { data: () => [64], notifies: true } },
        [uuidOf('fff0')]: {
          [uuidOf('fff1')]: { data: () => text('TS3 v1.08') },
          [uuidOf('fff4')]: { data: () => this.hundredths(), notifies: true },
        },
      },
    },
    stranger('7C:9E:BD:40:18:E3', 'Waage Igluhof', -78),
    stranger('30:AE:A4:5F:02:71', 'Stallradio', -61),
    stranger('C4:7C:8D:6A:11:02', '', -66),
    { ...stranger('5A:10:33:F2:08:9E', '', -84), isDeaf: true },
  ];
  private isInitialized = false;
  private isOn: boolean;
  private readonly onSwitched: ((enabled: boolean) => void)[] = [];
  private scan: ReturnType<typeof setInterval> | undefined;
  /** What each connected device calls when it is lost; nothing while the connection is made. */
  private readonly connections = new Map<string, (() => void) | undefined>();
  private readonly listeners = new Map<string, () => void>();

  constructor(isOn = true) {
    this.isOn = isOn;
  }

  /** Both thermometers show another temperature and tell it. */
  measure(celsius: number): void {
    this.reading = celsius;
    for (const tell of this.listeners.values()) tell();
  }

  /** A thermometer has somebody to tell its next reading to. */
  isHeard(): boolean {
    return this.listeners.size > 0;
  }

  /** As by the switch in the phone's own settings: off, it loses all connections and stops to scan. */
  switch(isOn: boolean): void {
    this.isOn = isOn;
    if (!isOn) {
      clearInterval(this.scan);
      for (const { deviceId } of this.accessories) this.lose(deviceId);
    }
    for (const tell of this.onSwitched) tell(isOn);
  }

  /** The device goes out of reach for a moment. */
  lose(deviceId: string): void {
    const onDisconnect = this.connections.get(deviceId);
    this.connections.delete(deviceId);
    for (const key of this.listeners.keys()) {
      if (key.startsWith(deviceId)) this.listeners.delete(key);
    }
    onDisconnect?.();
  }

  initialize(): Promise<void> {
    this.isInitialized = true;
    return Promise.resolve();
  }

  async requestEnable(): Promise<void> {
    await this.initialized();
    this.switch(true);
  }

  async disable(): Promise<void> {
    await this.initialized();
    this.switch(false);
  }

  async isEnabled(): Promise<boolean> {
    await this.initialized();
    return this.isOn;
  }

  async onEnabledChange(handler: (enabled: boolean) => void): Promise<void> {
    await this.initialized();
    this.onSwitched.push(handler);
  }

  async startScan(handler: (sighting: BluetoothSighting) => void): Promise<void> {
    await this.ready();
    clearInterval(this.scan);
    let count = 0;
    this.scan = setInterval(() => {
      for (const { deviceId, name, uuids, rssi } of this.accessories) {
        handler({ deviceId, name, uuids, rssi: rssi + (++count % 5) - 2 });
      }
    }, announceEvery);
  }

  async stopScan(): Promise<void> {
    await this.ready();
    clearInterval(this.scan);
  }

  async connect(deviceId: string, onDisconnect: () => void): Promise<void> {
    await this.ready();
    if (this.connections.has(deviceId)) throw new Error('Connection already in progress.');
    this.connections.set(deviceId, undefined);
    await new Promise((resolve) => setTimeout(resolve, connectTime));
    const isLost = !this.connections.has(deviceId) || this.accessory(deviceId).isDeaf;
    if (isLost || this.failures > 0) {
      if (!isLost) this.failures--;
      this.connections.delete(deviceId);
      throw new Error('Connection timeout.');
    }
    this.connections.set(deviceId, onDisconnect);
  }

  async disconnect(deviceId: string): Promise<void> {
    await this.ready();
    this.lose(deviceId);
  }

  async getServices(deviceId: string): Promise<readonly BluetoothServiceInfo[]> {
    await this.ready(deviceId);
    return Object.entries(this.accessory(deviceId).services).map(([uuid, characteristics]) => ({
      uuid,
      characteristics: Object.keys(characteristics).map((uuid) => ({ uuid })),
    }));
  }

  async read(deviceId: string, service: string, characteristic: string): Promise<DataView> {
    const { data, isSilent } = await this.characteristic(deviceId, service, characteristic);
    if (isSilent) throw new Error('Reading characteristic failed.');
    return viewOf(data());
  }

  async startNotifications(
    deviceId: string,
    service: string,
    characteristic: string,
    handler: (data: DataView) => void,
  ): Promise<void> {
    const { data, notifies } = await this.characteristic(deviceId, service, characteristic);
    if (!notifies) throw new Error('Setting notification failed.');
    const listener = [deviceId, service, characteristic].join();
    this.listeners.set(listener, () => handler(viewOf(data())));
    // What was measured last comes with the connection.
    setTimeout(() => this.listeners.get(listener)?.());
  }

  async isBonded(deviceId: string): Promise<boolean> {
    await this.ready();
    return this.connections.get(deviceId) !== undefined;
  }

  private initialized(): Promise<void> {
    return this.isInitialized
      ? Promise.resolve()
      : Promise.reject(new Error('Bluetooth LE not initialized.'));
  }

  /** Fails unless the adapter is on and, where one is named, the device connected. */
  private async ready(deviceId?: string): Promise<void> {
    await this.initialized();
    if (!this.isOn) throw new Error('Bluetooth is not enabled.');
    if (deviceId && !this.connections.get(deviceId)) throw new Error('Not connected to device.');
  }

  private accessory(deviceId: string): Accessory {
    const found = this.accessories.find((accessory) => accessory.deviceId === deviceId);
    if (!found) throw new Error('Device not found.');
    return found;
  }

  private async characteristic(
    deviceId: string,
    service: string,
    characteristic: string,
  ): Promise<Characteristic> {
    await this.ready(deviceId);
    const found = this.accessory(deviceId).services[service]?.[characteristic];
    if (!found) throw new Error('Characteristic not found.');
    return found;
  }

  /** A byte that says the unit, then the value in tenths, the lowest byte first. */
  private measurement(): number[] {
    const value = this.isFahrenheit ? this.reading * 1.8 + 32 : this.reading;
    const tenths = Math.round(value * 10);
    return [this.isFahrenheit ? 1 : 0, tenths & 255, tenths >> 8, 0, 255];
  }

  /** Two bytes of its maker's own, then the value in hundredths, the highest byte first. */
  private hundredths(): number[] {
    const hundredths = Math.round(this.reading * 100);
    return [90, 1, hundredths >> 8, hundredths & 255];
  }
}

const viewOf = (bytes: number[]) => new DataView(Uint8Array.from(bytes).buffer);
