import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { VncPageComponent } from './vnc-page.component';

test('each feeder with a display is offered once, and says when it is not there', async () => {
  const { element, farm, services, settle, tap, text } = await openScreen(
    VncPageComponent,
    {},
    { user: 'farmer' },
  );
  const tabs = () =>
    [...element.querySelectorAll('app-tab-button')].map((tab) => tab.textContent.trim());
  // One of them shows two feeders, and a Vorda has no display.
  const { devicesService } = services;
  const displays = devicesService.getDvxDevices();
  expect(tabs()).toHaveLength(displays.length);
  expect(devicesService.getFeedersAsArray().length).toBeGreaterThan(displays.length);
  // An alarm names the number of a feeder.
  expect(tabs().slice(0, 2)).toEqual(['1, 2 - Barn', 'Drovik 3']);

  await tap('6 - Old barn');
  const mac = devicesService.getPreSelectedDevice() ?? '';
  expect(devicesService.getDevice(mac)?.device_name).toBe('Old barn');
  // The tests name no relay.
  expect(text()).toContain('There is no remote access here');
  farm.disturbance.off = [mac];
  farm.advance(1);
  await settle(() => text().includes('Unit Old barn is not connected.'));
  expect(text()).not.toContain('remote access');
  expect(tabs().at(-1)).toBe('6 - Old barn');
});
