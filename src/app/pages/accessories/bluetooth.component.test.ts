import { inputBinding, outputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BleAccessorPresets, thermometerMeasurement } from '../../areas/accessories/ble-accessors';
import { BluetoothValues } from '../../areas/accessories/bluetooth-values';
import { MemoryStore } from '../../platform/memory-store';
import type { Bluetooth, BluetoothSighting } from '../../platform/platform';
import { openScreen, type Screen } from '../../testing/open-screen';
import { BluetoothPairingComponent } from './bluetooth-pairing.component';
import { BluetoothSettingsPage } from './bluetooth-settings.component';

const service = '00001809-0000-1000-8000-00805f9b34fb';
const measured = (...values: number[]) => new DataView(Uint8Array.from(values).buffer);
const reads365 = measured(0, 0x6d, 1, 0, 0xff);

/** A phone with thermometers nearby, which speak when the test says so. */
class Phone implements Bluetooth {
  isOn = true;
  connections: string[] = [];
  private sight: (sighting: BluetoothSighting) => void = () => undefined;
  private adapter: (isOn: boolean) => void = () => undefined;
  private readonly links = new Map<string, () => void>();
  private readonly listeners = new Map<string, (data: DataView) => void>();

  initialize = () => Promise.resolve();
  requestEnable = () => Promise.resolve(this.turn(true));
  disable = () => Promise.reject(new Error('Only its own settings switch it off.'));
  isEnabled = () => Promise.resolve(this.isOn);
  onEnabledChange = (handler: (isOn: boolean) => void) =>
    Promise.resolve(void (this.adapter = handler));
  startScan = (handler: (sighting: BluetoothSighting) => void) =>
    this.isOn ? Promise.resolve(void (this.sight = handler)) : Promise.reject(new Error('off'));
  stopScan = () => Promise.resolve(void (this.sight = () => undefined));
  connect = vi.fn((id: string, onDisconnect: () => void) => {
    this.connections.push(id);
    return Promise.resolve(void this.links.set(id, onDisconnect));
  });
  disconnect = (id: string) => Promise.resolve(this.links.get(id)?.());
  getServices = () =>
    Promise.resolve([{ uuid: service, characteristics: [{ uuid: thermometerMeasurement }] }]);
  read = () => Promise.reject(new Error('It only tells.'));
  startNotifications = (id: string, _: string, __: string, handler: (data: DataView) => void) =>
    Promise.resolve(void this.listeners.set(id, handler));
  isBonded = () => Promise.resolve(false);

  turn(isOn: boolean): void {
    this.isOn = isOn;
    this.adapter(isOn);
  }
  announce(deviceId: string, name = deviceId, rssi = -50): void {
    this.sight({ deviceId, name, uuids: [], rssi });
  }
  tell(deviceId: string, data: DataView): void {
    this.listeners.get(deviceId)?.(data);
  }
}

let phone: Phone;
let store: MemoryStore;
beforeEach(() => {
  phone = new Phone();
  store = new MemoryStore();
});
afterEach(() => void vi.useRealTimers());

const openPage = async () => {
  const screen = await openScreen(
    BluetoothSettingsPage,
    {},
    { user: 'developer', bluetooth: phone, store },
  );
  await screen.settle(() => !phone.isOn || screen.field('Search for devices').checked);
  return screen;
};
const rowsOf = ({ element }: Screen<unknown>) =>
  [...element.querySelectorAll('li strong')].map(({ textContent }) => textContent);

test('what is nearby stands in its order, and moves from under no finger', async () => {
  const screen = await openPage();
  phone.announce('Beta', 'Beta', -80);
  phone.announce('Alpha', 'Alpha', -40);
  phone.announce('far', '', -60);
  phone.announce('near', '', -50);
  await screen.settle();
  expect(rowsOf(screen)).toEqual(['Beta', 'Alpha', 'near', 'far']);
  phone.announce('far', '', -30);
  await screen.settle();
  expect(rowsOf(screen)).toEqual(['Beta', 'Alpha', 'near', 'far']);
  expect(screen.text()).toContain('far[-30]');
});

/** The dialog that the page has opened, as the shell shows it. */
async function openDialog({ services: { config } }: Screen<unknown>) {
  const [request] = config.open_modals();
  if (request?.type !== 'bluetooth-pairing') throw new Error('No dialog is open.');
  const fixture = TestBed.createComponent(BluetoothPairingComponent, {
    bindings: [
      inputBinding('settings', () => request),
      outputBinding('close', (result) => config.closeModal(result, request)),
    ],
  });
  await fixture.whenStable();
  const element = fixture.nativeElement as HTMLElement;
  const choose = async (key: string) => {
    element.querySelector<HTMLElement>('[aria-haspopup]')?.click();
    const select = config.open_modals().at(-1);
    if (select) config.closeModal({ key, value: key, ...presetOf(key) }, select);
    await fixture.whenStable();
  };
  return {
    choose,
    test: () => element.querySelector<HTMLElement>('.primary')?.click(),
    type(text: string) {
      const field = element.querySelector('input');
      if (!field) throw new Error('No field.');
      field.value = text;
      field.dispatchEvent(new Event('input'));
    },
    settled: () => fixture.whenStable(),
  };
}
const presetOf = (name: string) => BleAccessorPresets.find(({ device }) => device === name);
const dialogs = ({ services }: Screen<unknown>) => services.config.open_modals().length;
const readings = () =>
  TestBed.inject(BluetoothValues)
    .temperature()
    .map(({ value }) => value);

async function pairThermometer(screen: Screen<unknown>) {
  phone.announce('T1');
  await screen.settle();
  await screen.tap('T1', 'Pair');
  const dialog = await openDialog(screen);
  await dialog.choose('A&D UT-201BLE-A');
  dialog.test();
  await screen.settle(() => dialogs(screen) === 0);
}

test('a paired thermometer is connected again after a restart, and its readings arrive', async () => {
  const first = await openPage();
  await pairThermometer(first);
  phone.tell('T1', reads365);
  await first.settle();
  expect(first.text()).toContain('36.5 °C');
  await store.set('BLE/DEVICE/broken', '"no record"');

  TestBed.resetTestingModule();
  const second = await openPage();
  expect(rowsOf(second)).toEqual(['T1']);
  phone.announce('T1');
  phone.announce('T1');
  await second.settle(() => second.element.querySelector('[aria-label=Connected]') !== null);
  expect(phone.connect).toHaveBeenCalledTimes(2);
  phone.tell('T1', measured(1, 0xf7, 3, 0, 0xff));
  expect([readings(), dialogs(second)]).toEqual([[38.61], 0]);
});

test('a deleted thermometer stays away', async () => {
  const screen = await openPage();
  await pairThermometer(screen);
  await screen.tap('Delete');
  await screen.settle(() => screen.text().includes('Pair'));
  phone.tell('T1', reads365);
  phone.announce('T1');
  await screen.settle();
  expect(phone.connect).toHaveBeenCalledOnce();
  expect([readings(), dialogs(screen)]).toEqual([[], 0]);
  expect((await store.keys()).filter((key) => key.startsWith('BLE'))).toEqual([]);
});

test('an unknown device is learned by the number it shows, once its user has typed that', async () => {
  const screen = await openPage();
  phone.announce('T2');
  await screen.settle();
  await screen.tap('T2', 'Pair');
  const dialog = await openDialog(screen);
  await dialog.choose('Custom');
  dialog.test();
  await dialog.settled();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  dialog.type('36,5');
  vi.advanceTimersByTime(10_000);
  // It shows the number before it sends it.
  expect(dialogs(screen)).toBe(1);
  phone.tell('T2', reads365);
  vi.advanceTimersByTime(500);
  expect(dialogs(screen)).toBe(0);
  phone.tell('T2', measured(0, 0x83, 1, 0, 0xff));
  expect(readings()).toEqual([38.7]);
});

test('devices are looked for as soon as Bluetooth is on, and a refusal is told', async () => {
  phone.isOn = false;
  const screen = await openPage();
  expect(screen.text()).toContain('Switch Bluetooth on.');
  await screen.tap('Bluetooth');
  await screen.settle(() => screen.field('Search for devices').checked);
  await screen.tap('Bluetooth');
  await screen.settle(() => screen.text().includes('The phone did not allow that.'));
  expect(screen.field('Bluetooth').checked).toBe(true);
  await screen.tap('Search for devices');
  await screen.settle(() => !screen.field('Search for devices').checked);
});
