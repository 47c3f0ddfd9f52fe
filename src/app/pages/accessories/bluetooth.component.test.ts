import { inputBinding, outputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { beforeEach, expect, test } from 'vitest';
import { BleAccessorPresets } from '../../areas/accessories/ble-accessors';
import { BleService } from '../../areas/accessories/ble-service';
import { BluetoothValues } from '../../areas/accessories/bluetooth-values';
import { MemoryStore } from '../../platform/memory-store';
import { FakeBluetooth } from '../../testing/fake-bluetooth';
import { openScreen, type Screen } from '../../testing/open-screen';
import { BluetoothPairingComponent } from './bluetooth-pairing.component';
import { BluetoothSettingsPage } from './bluetooth-settings.component';

const thermometer = 'A&D_UT201BLE_A';

let bluetooth: FakeBluetooth;
let store: MemoryStore;
beforeEach(() => {
  bluetooth = new FakeBluetooth();
  store = new MemoryStore();
});

const openPage = () =>
  openScreen(BluetoothSettingsPage, {}, { user: 'developer', bluetooth, store });
const namesOn = ({ element }: Screen<unknown>) =>
  [...element.querySelectorAll('li strong')].map(({ textContent }) => textContent);
const dialogs = ({ services }: Screen<unknown>) => services.config.open_modals().length;
const readings = () =>
  TestBed.inject(BluetoothValues)
    .temperature()
    .map(({ value }) => value);

/** Opens the dialog that asks what this device is. */
async function beginToPair(screen: Screen<unknown>, name: string) {
  await screen.settle(() => namesOn(screen).includes(name));
  await screen.tap(name, 'Pair');
  const { config } = screen.services;
  const [request] = config.open_modals();
  if (request?.type !== 'bluetooth-pairing') throw new Error('No dialog is open.');
  const dialog = TestBed.createComponent(BluetoothPairingComponent, {
    bindings: [
      inputBinding('settings', () => request),
      outputBinding('close', (result) => config.closeModal(result, request)),
    ],
  });
  await dialog.whenStable();
  return dialog;
}

/** And says it. */
async function pair(screen: Screen<unknown>, name: string, preset: string) {
  const dialog = await beginToPair(screen, name);
  const element = dialog.nativeElement as HTMLElement;
  const { config } = screen.services;
  element.querySelector<HTMLElement>('[aria-haspopup]')?.click();
  const select = config.open_modals().at(-1);
  if (!select) throw new Error('There is nothing to choose.');
  config.closeModal(
    BleAccessorPresets.map((one) => ({ ...one, key: one.device, value: one.device })).find(
      ({ device }) => device === preset,
    ),
    select,
  );
  const test = element.querySelector<HTMLButtonElement>('.primary');
  await screen.settle(() => test?.disabled === false);
  test?.click();
  await dialog.whenStable();
  return { field: element.querySelector('input') };
}

test('what is nearby stands in its order, and moves from under no finger', async () => {
  const screen = await openPage();
  const order = [
    ...['Waage Igluhof', 'Thermo-Stick 3', 'Stallradio', thermometer],
    ...['C4:7C:8D:6A:11:02', '5A:10:33:F2:08:9E'],
  ];
  await screen.settle(() => namesOn(screen).length === order.length);
  expect(namesOn(screen)).toEqual(order);
  const last = bluetooth.accessories.at(-1);
  if (last) last.rssi = -40;
  await screen.settle(() => /5A:10:33:F2:08:9E\[-(3|4)/.test(screen.text()));
  expect(namesOn(screen)).toEqual(order);
});

test('a paired thermometer is connected again after a restart, and its readings arrive', async () => {
  const first = await openPage();
  await pair(first, thermometer, 'A&D UT-201BLE-A');
  await first.settle(() => dialogs(first) === 0 && first.text().includes('38.6 °C'));
  await store.set('BLE/DEVICE/broken', '"no record"');

  TestBed.resetTestingModule();
  bluetooth = new FakeBluetooth(false);
  const second = await openPage();
  await second.settle(() => namesOn(second).includes(thermometer));
  expect(namesOn(second)).toEqual([thermometer]);
  expect(second.text()).toContain('[-5');
  bluetooth.isFahrenheit = true;
  // It is looked for as soon as the adapter is on.
  await second.tap('Bluetooth');
  await second.settle(() => readings().length > 0);
  expect([readings()[0], dialogs(second)]).toEqual([38.61, 0]);
  // Sighted several times while it was being connected.
  const device = [...TestBed.inject(BleService).knownDevices().values()][0];
  const errors = device?.logs
    .getLogs(true)
    .filter(({ message }) => message.includes('in progress'));
  expect(errors).toEqual([]);
});

test('what a thermometer has measured at one calf is no reading at the next one, when it comes back', async () => {
  const screen = await openPage();
  await pair(screen, thermometer, 'A&D UT-201BLE-A');
  await screen.settle(() => readings().length === 1);
  const device = [...TestBed.inject(BleService).knownDevices().values()].find(({ paired }) =>
    paired(),
  );
  const received = () =>
    device?.logs.getLogs(true).filter(({ message }) => message.includes('Data received')).length ??
    0;
  const before = received();
  bluetooth.lose(device?.deviceId ?? '');
  await screen.settle(() => received() > before && bluetooth.isHeard());
  expect(readings()).toEqual([38.6]);
  bluetooth.measure(39.9);
  expect(readings()).toEqual([39.9, 38.6]);
});

test('nor is it after a restart of the app', async () => {
  const received = () =>
    [...TestBed.inject(BleService).knownDevices().values()]
      .flatMap(({ logs }) => logs.getLogs(true))
      .filter(({ message }) => message.includes('Data received')).length;
  const first = await openPage();
  await pair(first, thermometer, 'A&D UT-201BLE-A');
  await first.settle(() => readings().length === 1);
  const before = received();

  TestBed.resetTestingModule();
  bluetooth = new FakeBluetooth();
  const second = await openPage();
  await second.settle(() => received() > before && bluetooth.isHeard());
  expect(readings()).toEqual([]);
  bluetooth.measure(39.9);
  expect(readings()).toEqual([39.9]);
});

test('a device that does not answer is named as such until it does', async () => {
  const screen = await openPage();
  bluetooth.failures = 1;
  const dialog = await beginToPair(screen, thermometer);
  const says = (text: string) => (dialog.nativeElement as HTMLElement).textContent.includes(text);
  await screen.settle(() => says('It does not answer yet.'));
  await screen.settle(() => !says('It does not answer yet.'));
  bluetooth.switch(false);
  await screen.settle(() => says('Switch Bluetooth on.'));
});

test('a deleted thermometer stays away', async () => {
  const screen = await openPage();
  await pair(screen, thermometer, 'A&D UT-201BLE-A');
  await screen.settle(() => readings().length > 0);
  await screen.tap('Delete');
  const [before, sightings] = [readings().length, Date.now() + 700];
  await screen.settle(() => Date.now() > sightings);
  bluetooth.measure(39.7);
  expect([readings().length, dialogs(screen)]).toEqual([before, 0]);
  expect(screen.text()).toContain('Pair');
  expect((await store.keys()).filter((key) => key.startsWith('BLE'))).toEqual([]);
});

test('an unknown thermometer is learned by the number that it shows', async () => {
  const screen = await openPage();
  const { field } = await pair(screen, 'Thermo-Stick 3', 'Custom');
  expect(document.activeElement).toBe(field);
  const type = (text: string) => {
    if (field) field.value = text;
    field?.dispatchEvent(new Event('input'));
    field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  };
  type('39');
  // It sends the number only with its next reading.
  type('38,9');
  expect(dialogs(screen)).toBe(1);
  bluetooth.measure(38.9);
  await screen.settle(() => dialogs(screen) === 0);
  bluetooth.measure(38.2);
  expect(readings()[0]).toBe(38.2);
});

test('a logout forgets what was paired, whatever is still measured', async () => {
  const screen = await openPage();
  await pair(screen, thermometer, 'A&D UT-201BLE-A');
  await screen.settle(() => readings().length > 0);
  const leaving = screen.services.login.logout();
  bluetooth.measure(39.7);
  await leaving;
  await screen.settle(() => namesOn(screen).length === 0);
  bluetooth.measure(39.8);
  expect((await store.keys()).filter((key) => key.startsWith('BLE'))).toEqual([]);
  expect(readings()).not.toContain(39.8);
});

test('a phone that does not let the app switch Bluetooth off says so', async () => {
  bluetooth.disable = () => Promise.reject(new Error('Only its own settings do.'));
  const screen = await openPage();
  await screen.settle(() => screen.field('Search for devices').checked);
  await screen.tap('Bluetooth');
  await screen.settle(() => screen.text().includes('The phone did not allow that.'));
  expect(screen.field('Bluetooth').checked).toBe(true);
  await screen.tap('Search for devices');
  await screen.settle(() => !screen.field('Search for devices').checked);
});
