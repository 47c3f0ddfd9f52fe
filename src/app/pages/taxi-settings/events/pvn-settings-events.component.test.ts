import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { PvnSettingsEventsComponent } from './pvn-settings-events.component';

test('through the cloud each farm server has its own events, also when others tell theirs', async () => {
  const farm = new Farm();
  const servers = Object.values(farm.home.devices);
  for (const { settings } of servers) settings['hostadapter_available'] = 1;
  const [first, second] = servers.map(({ device_mac }) => device_mac);
  const tell = (velmora: string | undefined, ...labels: string[]) =>
    farm.home.tell({
      ...{ cmd: 'EVENT_pvn4_events', velmora },
      data: labels.map((label, at) => ({ event_id: at + 1, label, active: 1 })),
    });
  const environment = 'VELMORA.NET';
  const { element, services, settle, tap, text } = await openScreen(
    PvnSettingsEventsComponent,
    {},
    { user: 'farmer', environment, farm },
  );
  const rows = () => element.querySelectorAll('tbody tr').length;
  await settle(() => rows() === 3);
  tell(second, 'Theirs');
  tell(first, 'Ours', 'Ours too');
  await settle(() => rows() === 2);
  expect(text()).not.toContain('Theirs');

  await tap('Old barn');
  await settle(() => rows() === 3);
  tell(first, 'Ours');
  tell(second, 'Theirs');
  await settle(() => rows() === 1);
  expect(text()).toContain('Theirs');

  // For a while their server serves no taxis.
  for (const { device_mac, settings } of servers) {
    settings['hostadapter_available'] = device_mac === first ? 1 : 0;
  }
  const { farm_id, devices } = farm.home;
  farm.home.tell({ cmd: 'GET_DEVICES', message: 'SUCCESS', data: { farm_id, devices } });
  await settle(() => services.devicesService.getVelmoraPvnDevices().length === 1);
  expect(text()).toContain('Theirs');
});
