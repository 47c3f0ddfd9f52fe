import { test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { HubFilesComponent } from './hub-files.component';

test('only who has a right to hubs hears of them', async () => {
  const farm = new Farm();
  for (const { devices = {} } of Object.values(farm.home.devices)) {
    for (const { type, device_mac } of Object.values(devices)) {
      if (type === 'LM') delete devices[device_mac];
    }
  }
  const { settle, text } = await openScreen(HubFilesComponent, {}, { user: 'developer', farm });
  await settle(() => text().includes('No hub found'));
  farm.say(JSON.stringify({ cmd: 'GET_USER_ACCESS', data: {} }));
  await settle(() => !text().includes('No hub found'));
});
