import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { ExportComponent } from './export.component';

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
