import { expect, test } from 'vitest';
import { addresseeName, canHear } from './addressee';

const scale = { device_mac: 'S', device_name: 'Scale North', type: 'PJ' };
const devices = {
  getFeeder: () => undefined,
  getDevice: (id?: string) => (id === 'S' ? scale : undefined),
};

test.each([
  [{ cmd: 'pj_api:weighing_edit', pj: 'S' }, 'Scale North'],
  [{ cmd: 'pj_api:weighing_edit', pj: 'CLOUD' }, 'cloud'],
  [{ cmd: 'SET_calendar_note' }, 'cloud'],
  [{ cmd: 'GET_calendar_velnet' }, 'cloud'],
  [{ cmd: 'GET_calendar' }, 'farm_server'],
])('%o is for %s', (message, name) => {
  expect(addresseeName(message, devices, (key) => key)).toBe(name);
});

test.each([
  [{ cmd: 'GET_LIST', feeder: 'F' }, true],
  [{ cmd: 'GET_LIST', feeder: 'off' }, false],
  [{ cmd: 'GET_LIST', feeder: 'gone', api: 'A' }, false],
  [{ cmd: 'pj_api:list_weighing', pj: 'gone' }, false],
  [{ cmd: 'pj_api:list_weighing', pj: 'CLOUD' }, true],
  [{ cmd: 'GET_DEVICES' }, true],
])('%o can be heard: %s', (message, can) => {
  const states = { F: 'ONLINE', off: 'OFFLINE' } as const;
  const feeder = (mac = '') =>
    mac in states ? { feeder_mac: mac, last_state: states[mac as keyof typeof states] } : undefined;
  const registry = {
    ...devices,
    getFeeder: feeder,
    hasLeft: (mac?: string) => !!mac && !feeder(mac),
  };
  expect(canHear(message, registry)).toBe(can);
});
