import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { PvnCurrentEventsComponent } from './pvn-current-events.component';

test('what happened at the boxes of a taxi that has left the farm keeps its name', async () => {
  const { services, settle, tap, text } = await openScreen(
    PvnCurrentEventsComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => text().includes('Show further'));
  await tap('Show further');
  const before = text();
  expect(before).toContain('Taxi 2');
  const { devicesService } = services;
  const tree = structuredClone(devicesService.getDevices());
  const taxi = devicesService.getPvn4Devices().find(({ device_name }) => device_name === 'Taxi 2');
  for (const { devices = {} } of Object.values(tree)) delete devices[taxi?.device_mac ?? ''];
  devicesService.setDevices(tree, false);
  await settle();
  expect(devicesService.getPvn4Devices()).toHaveLength(1);
  expect(text()).toBe(before);
});
