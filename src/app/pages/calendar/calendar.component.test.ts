import { TestBed } from '@angular/core/testing';
import { filter, firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { machinesIn } from '../../../../farm/areas/machines/devices';
import { Farm } from '../../../../farm/farm';
import { logIn } from '../../../../farm/test-app';
import { CalendarService } from '../../areas/calendar/calendar-service';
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

test('a note that is added or deleted while a farm server is slow to answer stays so', async () => {
  const { element, farm, settle } = await openScreen(CalendarComponent, {}, { user: 'farmer' });
  const today = startOfDay(farm.home.now());
  // Not on screen, which is drawn a little later.
  const calendar = TestBed.inject(CalendarService);
  const has = (note: string) =>
    calendar.getCalendarByDayStart(today).some(({ text }) => text === note);
  const note = (note: string) => ({ cmd: 'SET_calendar_note', data: { timestamp: today, note } });
  await settle(() => element.querySelector('.entry') !== null);
  await (await logIn(farm)).ask(note('Straw'));
  await settle(() => has('Straw'));

  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_calendar_velnet').length;
  const before = asked();
  farm.disturbance.mishaps = [{ cmd: 'GET_calendar', after: 'GET_ALL_FARM_USERS' }];
  farm.hangUp();
  await settle(() => asked() > before);
  const other = await logIn(farm);
  await other.ask(note('Vet'));
  const window = { start_timestamp: today, end_timestamp: today + 1 };
  const notes = await other.ask({ cmd: 'GET_calendar_velnet', data: window });
  const [straw] = notes?.['data'] as { detail_data: { data: object } }[];
  await other.ask({ cmd: 'DELETE_calendar_note', data: straw?.detail_data.data });
  await settle(() => has('Vet') && !has('Straw'));
  await other.ask({ cmd: 'GET_ALL_FARM_USERS' });
  await settle();
  expect([has('Vet'), has('Straw')]).toEqual([true, false]);
});

test.each([
  ['linked to the cloud', false, { state: 1 }],
  ['that has lost the cloud', true, {}],
])('an empty list from a farm server %s keeps notes: %s', async (_, isKept, link) => {
  const { element, farm, services, settle } = await openScreen(
    CalendarComponent,
    {},
    { user: 'farmer' },
  );
  await settle(() => element.querySelector('.entry') !== null);
  const calendar = TestBed.inject(CalendarService);
  const today = startOfDay(farm.home.now());
  const notes = () => calendar.getCalendarByDayStart(today).filter(({ text }) => text === 'Straw');
  const data = { timestamp: today, note: 'Straw' };
  await (await logIn(farm)).ask({ cmd: 'SET_calendar_note', data });
  await settle(() => notes().length === 1);

  const refuse = { message: 'SUCCESS', data: [] };
  farm.disturbance.mishaps = [{ cmd: 'GET_calendar_velnet', refuse, after: 'GET_ALL_FARM_USERS' }];
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_calendar_velnet').length;
  const before = asked();
  farm.hangUp();
  await settle(() => asked() > before);
  const other = await logIn(farm);
  services.dataHandler.setLocalVelmoraVelnetState({ data: link });
  await other.ask({ cmd: 'GET_ALL_FARM_USERS' });
  await settle();
  expect(notes().length > 0).toBe(isKept);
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

test('a taxi that others add while the month is open is not hidden', async () => {
  const { farm, settle } = await openScreen(CalendarComponent, {}, { user: 'farmer' });
  const calendar = TestBed.inject(CalendarService);
  await settle(() => calendar.getCalendarFilterDevicesAsArray().length > 0);
  const other = await logIn(farm);
  const unused = await other.ask({ cmd: 'GET_unused_taxis' });
  const [{ taxi_id }] = unused?.['data'] as [{ taxi_id: number }];
  await other.ask({ cmd: 'SET_used_taxi', data: taxi_id });
  await settle(() => calendar.calendarFilterDeviceIsActive(String(taxi_id)));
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
