import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { logIn } from '../../../../farm/test-app';
import { openScreen } from '../../testing/open-screen';
import { ExportComponent } from './export.component';

afterEach(() => void vi.useRealTimers());

test('what is entered for a file outlasts the feeder: another is chosen, and falls silent', async () => {
  const { element, farm, find, services, settle, tap, text } = await openScreen(
    ExportComponent,
    {},
    { user: 'farmer' },
  );
  find('summary').click();
  await settle(() => text().includes('Weight unit'));
  const pounds = () => element.querySelectorAll<HTMLInputElement>('input[type=radio]')[1];
  pounds()?.click();
  await settle(() => text().includes('Not saved yet'));

  await tap('2 - Barn');
  expect(services.config.open_modals()).toEqual([]);
  const chosen = services.devicesService.getPreSelectedFeeder() ?? '';
  farm.disturbance.off = [chosen];
  farm.advance(1);
  await settle(() => text().includes('Feeder 2 is not connected.'));
  farm.disturbance.off = [];
  farm.advance(1);
  await settle(() => !text().includes('is not connected'));
  expect(pounds()?.checked).toBe(true);
});

test('a page that stays open over night exports up to the new day', async () => {
  const morning = Date.UTC(2026, 4, 31, 6);
  // A moment before the next minute.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 4, 30, 20, 0, 59, 900) });
  const screen = await openScreen(ExportComponent, {}, { user: 'farmer' });
  const { button, farm, services, settle, tap, text } = screen;
  await settle(() => text().includes('Export the calves') && !button('Export the calves').disabled);
  vi.setSystemTime(morning);
  await settle(() => services.config.minute() === morning / 1000);
  await tap('Export the calves');
  const sent = () => farm.heard().find(({ cmd }) => cmd === 'EXPORT_CALVES_SUMMARIES');
  await settle(() => sent() !== undefined);
  expect(sent()).toMatchObject({ data: { timestamp_end: morning / 1000 } });
});

test('whoever asks once more about one kind of file loses nothing of the other', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_EXPORT_STATE', refuse: { data: 'BUSY' } }];
  const { element, settle, tap } = await openScreen(ExportComponent, {}, { user: 'farmer', farm });
  const refusals = () => element.querySelectorAll('app-empty').length;
  await settle(() => refusals() === 2);
  farm.disturbance.mishaps = [];
  farm.disturbance.drop = ['GET_EXPORT_STATE'];
  await tap('Try again');
  await settle(() => refusals() === 1);
});

test('an export that somebody else has begun shows also where the server refused to say how it stands', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_EXPORT_STATE', refuse: { data: 'BUSY' } }];
  const { element, settle, text } = await openScreen(ExportComponent, {}, { user: 'farmer', farm });
  await settle(() => element.querySelectorAll('app-empty').length === 2);
  const { export_device } = farm.heard().findLast(({ cmd }) => cmd === 'GET_EXPORT_STATE') ?? {};
  const other = await logIn(farm);
  await other.ask({ cmd: 'EXPORT_DAY_SUMMARIES', export_device, data: {} });
  await settle(() => text().includes('0 %'));
});

test('the demo has no files to give, and says so at once', async () => {
  const { button, farm, services, settle, text } = await openScreen(
    ExportComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => text().includes('Export the days'));
  const { export_device } = farm.heard().findLast(({ cmd }) => cmd === 'GET_EXPORT_STATE') ?? {};
  const data = { state: 'FINISHED', file_name: 'a.xlsx', file_timestamp: 1_700_000_000 };
  services.dataHandler.sendMessageCallback('GET_EXPORT_STATE', { export_device, data });
  await settle(() => !button('a.xlsx').disabled);
  services.config.is_demo_version.set(true);
  await settle(() => button('a.xlsx').disabled);
  expect(text()).toContain('The demo saves nothing.');
});

test('the first file of a farm is written in the units of the app', async () => {
  const screen = await openScreen(ExportComponent, {}, { user: 'farmer' });
  const { element, services, settle, find, text } = screen;
  const { dataHandler } = services;
  const chosen = () => element.querySelectorAll<HTMLInputElement>('input[type=radio]')[1]?.checked;
  dataHandler.setSettings({ ...dataHandler.getSettings(), weight: 3 });
  find('summary').click();
  await settle(() => text().includes('Weight unit'));
  expect(chosen()).toBe(true);
  dataHandler.setSettings({ ...dataHandler.getSettings(), drovik_export_settings: { weight: 1 } });
  await settle(() => chosen() === false);
});
