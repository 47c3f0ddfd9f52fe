import { expect, test } from 'vitest';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { CalendarComponent } from './calendar.component';

test('a farm that refuses to name its machines leaves no empty month without a word', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_calendar_devices', nth: 1, refuse: true }];
  const { element, settle, tap, text } = await openScreen(
    CalendarComponent,
    {},
    { user: 'farmer', farm },
  );
  await settle(() => text().includes('Farm server has refused this'));
  await tap('Try again');
  await settle(() => element.querySelector('.entry') !== null);
});

test('what a taxi did is named in words, with the taxi', async () => {
  const { element, find, settle, text } = await openScreen(
    CalendarComponent,
    {},
    { user: 'farmer' },
  );
  const feeding = '.entry:has([alt=PVN_FEEDING_PROCESS])';
  await settle(() => element.querySelector(feeding) !== null);
  find(feeding).click();
  await settle(() => element.querySelector('app-feeding-process-details') !== null);
  expect(text()).toMatch(/Feeding – Taxi \d/);
});
