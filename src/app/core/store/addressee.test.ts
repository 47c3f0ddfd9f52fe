import { expect, test } from 'vitest';
import { addresseeName } from './addressee';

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
