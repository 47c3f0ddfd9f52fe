import { filter, firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { machinesIn } from '../../../../farm/areas/machines/devices';
import { Farm } from '../../../../farm/farm';
import { logIn } from '../../../../farm/test-app';
import { startOfDay } from '../../core/format/days';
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

test('notes stand in the order of their times, whichever was added first', async () => {
  const { element, farm, settle } = await openScreen(CalendarComponent, {}, { user: 'farmer' });
  await settle(() => element.querySelector('.entry') !== null);
  const other = await logIn(farm);
  const today = startOfDay(farm.home.now());
  await other.ask({ cmd: 'SET_calendar_note', data: { timestamp: today + 60, note: 'Straw 2' } });
  await other.ask({ cmd: 'SET_calendar_note', data: { timestamp: today, note: 'Straw 1' } });
  const entries = () => [...element.querySelectorAll('.today .entry')];
  const texts = () => entries().flatMap(({ ariaLabel }) => /Straw \d/.exec(ariaLabel ?? '') ?? []);
  await settle(() => texts().length === 2);
  expect(texts()).toEqual(['Straw 1', 'Straw 2']);
});

test('a machine that the farm names as switched off is hidden until somebody ticks it', async () => {
  const farm = new Farm();
  const devices = machinesIn(farm.home).map((machine) => ({ ...machine, active: 0 }));
  const refuse = { message: 'SUCCESS', data: { devices } };
  farm.disturbance.mishaps = [{ cmd: 'GET_calendar_devices', refuse }];
  const { element, settle } = await openScreen(CalendarComponent, {}, { user: 'farmer', farm });
  const pictures = () => [...element.querySelectorAll<HTMLImageElement>('.entry img:first-child')];
  await settle(() => pictures().length > 0);
  expect(new Set(pictures().map(({ alt }) => alt))).toEqual(new Set(['NOTIFICATION']));
});

test('a technician who gave up turning to another farm has the calendar of his own again', async () => {
  const { element, services, settle } = await openScreen(
    CalendarComponent,
    {},
    { environment: 'VELMORA.NET' },
  );
  const { config, dataHandler, login, wsHandler } = services;
  const user = { user_name: 'technician', password: 'technician', version: config.getAppVersion() };
  wsHandler.sendWithResponse({ cmd: 'LOGIN', farm_name: 'Sonnenhof', ...user }, () => undefined);
  await settle(() => login.getUserLoggedIn());
  const choose = (data: number) =>
    wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data }, () => undefined);
  const isFilled = () => element.querySelector('.entry [alt=PVN_FEEDING_PROCESS]') !== null;
  choose(1);
  await settle(isFilled);
  // The server turns there all the same, and is called back.
  const isBack = firstValueFrom(
    dataHandler.getMessage().pipe(filter(({ state }) => state === 'SELECT_FARM')),
  );
  wsHandler.clearResponseQueue(choose(2));
  await isBack;
  await settle(isFilled);
});
