// The accessories behave as real ones, so that an app that is careless with them fails its tests.
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FakeBluetooth } from './fake-bluetooth';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const service = '00001809-0000-1000-8000-00805f9b34fb';
const measurement = '00002a1c-0000-1000-8000-00805f9b34fb';

async function connected() {
  const bluetooth = new FakeBluetooth();
  await bluetooth.initialize();
  const deviceId = bluetooth.accessories[0]?.deviceId ?? '';
  const lost = vi.fn();
  const connection = bluetooth.connect(deviceId, lost);
  await expect(bluetooth.connect(deviceId, lost)).rejects.toThrow('in progress');
  await vi.advanceTimersByTimeAsync(1000);
  await connection;
  return { bluetooth, deviceId, lost };
}

test('a thermometer tells its readings, in the unit to which it is set', async () => {
  const { bluetooth, deviceId } = await connected();
  const told: number[][] = [];
  await bluetooth.startNotifications(deviceId, service, measurement, (data) =>
    told.push([data.getUint8(0), data.getInt16(1, true) / 10]),
  );
  bluetooth.measure(39.7);
  bluetooth.isFahrenheit = true;
  bluetooth.measure(38.6);
  expect(told).toEqual([
    [0, 39.7],
    [1, 101.5],
  ]);
});

test('an adapter that is switched off loses its devices and refuses everything', async () => {
  const { bluetooth, deviceId, lost } = await connected();
  const seen = vi.fn();
  await bluetooth.startScan(seen);
  bluetooth.switch(false);
  expect(lost).toHaveBeenCalledOnce();
  await vi.advanceTimersByTimeAsync(1000);
  expect(seen).not.toHaveBeenCalled();
  await expect(bluetooth.startScan(seen)).rejects.toThrow('not enabled');
  await expect(bluetooth.getServices(deviceId)).rejects.toThrow('not enabled');
});
