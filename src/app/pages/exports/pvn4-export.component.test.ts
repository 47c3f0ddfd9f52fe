import { expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { recordOf } from '../../core/values';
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
    state: 'PROGRESS_BAR_NO_CANCEL',
    progress_bar_current: 40,
    progress_bar_max: 100,
  });
  expect((await progress(100)).state).toBe('');
});

test('whoever leaves the page gets the file that he has ordered', async () => {
  const { farm, fixture, services, settle, tap } = await openScreen(
    Pvn4ExportComponent,
    {},
    { user: 'farmer' },
  );
  const openFile = vi.spyOn(services.converters, 'openFile');
  await tap('Export the boxes');
  await settle(() => farm.heard().some(({ cmd }) => cmd === 'GET_boxes_export'));
  fixture.destroy();
  expect(services.config.loadingscreen().state).toBe('SUCCESS');
  farm.advance(10);
  await expect.poll(() => openFile.mock.calls[0]?.[2]).toBe('boxes.xlsx');
});

test('the day that is picked is the one that is exported, also where the farm has its next day', async () => {
  // The test's document knows no dialogs.
  const close = function (this: HTMLElement) {
    this.dispatchEvent(new Event('close'));
  };
  Object.assign(HTMLDialogElement.prototype, { showModal: () => undefined, close });
  const farm = new Farm({ timezone: 'Pacific/Kiritimati' });
  const screen = await openScreen(Pvn4ExportComponent, {}, { user: 'farmer', farm });
  const { element, field, settle, tap } = screen;
  const before = field('from').value;
  field('from').click();
  await settle(() => element.querySelector('td button') !== null);
  element.querySelector<HTMLElement>('td:not([aria-selected=true]) button')?.click();
  await settle(() => field('from').value !== before);

  await tap('Export the boxes');
  const sent = () => farm.heard().find(({ cmd }) => cmd === 'GET_boxes_export');
  await settle(() => sent() !== undefined);
  const days = ['timestamp_start', 'timestamp_end'].map((name) => {
    const time = new Date(Number(recordOf(sent()?.['data'])[name]) * 1000);
    const digits = { day: '2-digit', month: '2-digit', year: 'numeric' } as const;
    return time.toLocaleDateString('de-DE', { timeZone: farm.home.timezone, ...digits });
  });
  expect(days).toEqual([field('from').value, field('until').value]);
});
