import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { Pvn4ExportComponent } from './pvn4-export.component';

test('how far an export is covers only the page that has begun it', async () => {
  const { farm, services, settle, tap } = await openScreen(
    Pvn4ExportComponent,
    {},
    { user: 'farmer' },
  );
  const heard: unknown[] = [];
  services.dataHandler.getMessage().subscribe(({ state }) => heard.push(state));
  const progress = async (progress: number) => {
    heard.length = 0;
    farm.home.tell({ cmd: 'GET_process_export_progress', data: { progress } });
    await settle(() => heard.includes('GET_process_export_progress'));
    return services.config.loadingscreen();
  };
  expect((await progress(40)).state).not.toBe('PROGRESS_BAR_NO_CANCEL');

  farm.disturbance.drop = ['GET_boxes_export'];
  await tap('Export the boxes');
  expect(await progress(40)).toMatchObject({
    ...{ state: 'PROGRESS_BAR_NO_CANCEL', progress_bar_current: 40, progress_bar_max: 100 },
  });
  expect((await progress(100)).state).toBe('');
});
