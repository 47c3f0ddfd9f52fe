import { expect, test } from 'vitest';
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
