import { expect, test } from 'vitest';
import { Farm } from '../../../../../../farm/farm';
import { openScreen } from '../../../../testing/open-screen';
import { PvnSettingsEventsComponent } from './pvn-settings-events.component';

/** Through the cloud, on a farm with two servers that serve taxis. */
async function openCloudPage() {
  const farm = new Farm();
  const { devices, farm_id } = farm.home;
  const servers = Object.values(devices);
  for (const { settings } of servers) settings['hostadapter_available'] = 1;
  const environment = 'VELMORA.NET';
  const options = { user: 'farmer', environment, farm } as const;
  const screen = await openScreen(PvnSettingsEventsComponent, {}, options);
  const rows = () => screen.element.querySelectorAll('tbody tr').length;
  await screen.settle(() => rows() === 3);
  return {
    ...screen,
    rows,
    servers,
    tellEvents: (velmora: string | undefined, ...labels: string[]) =>
      farm.home.tell({
        cmd: 'EVENT_pvn4_events',
        velmora,
        data: labels.map((label, at) => ({ event_id: at + 1, label, active: 1 })),
      }),
    tellDevices: (more = {}) =>
      farm.home.tell({
        cmd: 'GET_DEVICES',
        message: 'SUCCESS',
        data: { farm_id, devices: { ...devices, ...more } },
      }),
  };
}

test('each farm server has its own events, whatever others tell and even while it serves no taxis', async () => {
  const screen = await openCloudPage();
  const { rows, servers, services, settle, tap, tellDevices, tellEvents, text } = screen;
  const [first, second] = servers.map(({ device_mac }) => device_mac);
  tellEvents(second, 'Theirs');
  tellEvents(first, 'Ours', 'Ours too');
  await settle(() => rows() === 2);
  expect(text()).not.toContain('Theirs');

  await tap('Old barn');
  await settle(() => rows() === 3);
  tellEvents(first, 'Ours');
  tellEvents(second, 'Theirs');
  await settle(() => rows() === 1);
  expect(text()).toContain('Theirs');

  for (const { device_mac, settings } of servers) {
    settings['hostadapter_available'] = device_mac === first ? 1 : 0;
  }
  const nameless = { type: 'VL', device_name: 'Nobody', settings: { hostadapter_available: 1 } };
  tellDevices({ nameless });
  await settle(() => services.devicesService.getDevice('nameless') !== undefined);
  expect(text()).toContain('Theirs');
  expect(text()).not.toContain('Nobody');
});

test('a farm server that is off is named, and asked as soon as it is there', async () => {
  const { farm, rows, servers, settle, tap, text } = await openCloudPage();
  farm.disturbance.off = [servers[1]?.device_mac ?? ''];
  farm.advance(1);
  await tap('Old barn');
  await settle(() => text().includes('Old barn is not connected'));
  farm.disturbance.off = [];
  farm.advance(1);
  await settle(() => rows() === 3);
});

test('on the farm network the events stay those of the server that answers', async () => {
  const screen = await openScreen(PvnSettingsEventsComponent, {}, { user: 'farmer' });
  const { element, farm, settle, text } = screen;
  await settle(() => element.querySelectorAll('tbody tr').length === 3);
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_pvn4_events').length;
  const velmora = Object.keys(farm.home.devices)[1];
  farm.home.tell({ cmd: 'EVENT_pvn4_events', velmora, data: [{ event_id: 1, label: 'Theirs' }] });
  await settle(() => asked() === 2);
  expect(text()).not.toContain('Theirs');
});
