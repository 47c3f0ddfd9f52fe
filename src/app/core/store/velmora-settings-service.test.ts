import { expect, test, vi } from 'vitest';
import { testServices } from '../../testing/test-services';
import type { Device, DeviceState } from './device-records';

function farm() {
  const services = testServices();
  const { velmoraSettingsService: chooser, dataHandler, devicesService } = services;
  chooser.initClasses(services);
  const list = (servers: Record<string, DeviceState>) => {
    const devices = Object.entries(servers).map(([velmora, state]): Device => ({
      device_mac: velmora,
      velmora,
      state,
    }));
    vi.spyOn(devicesService, 'getVelmoraDevices').mockReturnValue(devices);
    dataHandler.sendMessageCallback('GET_DEVICES', {});
  };
  return { chooser, dataHandler, list };
}

test.each<[string, Record<string, DeviceState>, string | undefined]>([
  ['the only one', { c: 'OFFLINE' }, 'c'],
  ['the one chosen before', { a: 'ONLINE', b: 'OFFLINE' }, 'b'],
  ['the first online', { a: 'OFFLINE', c: 'ONLINE', d: 'ONLINE' }, 'c'],
  ['the first of all when none is online', { a: 'OFFLINE', c: 'OFFLINE' }, 'a'],
  ['none of none', {}, undefined],
])('a new device list selects %s', (_, servers, selected) => {
  const { chooser, list } = farm();
  list({ a: 'ONLINE', b: 'ONLINE' });
  chooser.selectVelmora('b');
  list(servers);
  expect(chooser.selected_velmora?.velmora).toBe(selected);
  expect(chooser.available_velmora).toHaveLength(Object.keys(servers).length);
});

test('a server that is not offered changes nothing, but is answered', () => {
  const { chooser, dataHandler, list } = farm();
  list({ a: 'ONLINE', b: 'ONLINE' });
  const told: string[] = [];
  dataHandler.getMessage().subscribe(({ state }) => told.push(state));
  chooser.selectVelmora('x');
  expect(chooser.selected_velmora?.velmora).toBe('a');
  dataHandler.sendMessageCallback('EVENT_LOGOUT');
  expect([chooser.selected_velmora, chooser.available_velmora]).toEqual([undefined, undefined]);
  expect(told).toEqual(['EVENT_velmora_selection_changed', 'EVENT_LOGOUT']);
});
