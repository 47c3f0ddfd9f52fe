import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { ScaloraExportComponent } from './scalora-export.component';

test('the demo offers no file of weighings, and says why it makes none', async () => {
  const { button, services, settle, text } = await openScreen(
    ScaloraExportComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => text().includes('Settings'));
  const export_device = { pj: 'CLOUD', export_type: 'weighings' };
  const data = { state: 'FINISHED', file_name: 'a.xlsx', file_timestamp: 1_700_000_000 };
  services.dataHandler.sendMessageCallback('GET_PJ_EXPORT_STATE', { export_device, data });
  await settle(() => text().includes('CLOUD_2023-11-14T2213_a.xlsx'));

  services.config.is_demo_version.set(true);
  await settle(() => !text().includes('a.xlsx'));
  expect(text()).toContain('The demo saves nothing.');
  expect(button('Export').disabled).toBe(true);
});

test('a server that has made no export yet may say so with an empty list', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_PJ_EXPORT_STATE', refuse: { data: [] } }];
  const screen = await openScreen(ScaloraExportComponent, {}, { user: 'farmer', farm });
  await screen.settle(() => !screen.button('Export').disabled);
  expect(screen.text()).not.toContain('has refused this');
});

test('whether the cloud keeps weighings is told only once it is known', async () => {
  const farm = new Farm();
  const cmd = 'dataprovider:config';
  farm.disturbance.mishaps = [{ cmd, refuse: true }];
  const { settle, tap, text } = await openScreen(
    ScaloraExportComponent,
    {},
    { user: 'farmer', farm },
  );
  await settle(() => text().includes('Cloud has refused this'));
  expect(text()).not.toContain('You need a device');
  const v_internet_cloud = { value: 0 };
  farm.disturbance.mishaps = [{ cmd, refuse: { mqtt_return: 0, data: { v_internet_cloud } } }];
  await tap('Try again');
  await settle(() => text().includes('You need a device that synchronises with the Orvane cloud.'));
});
