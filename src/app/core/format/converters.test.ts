import { computed, signal } from '@angular/core';
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest';
import type { PlatformKind } from '../../platform/platform';
import { fakeServices } from '../../testing/fake-services';
import { testPlatform } from '../../testing/test-platform';
import { DataHandler } from '../store/data-handler';
import type { Unit } from '../store/records';
import { Converters } from './converters';
import { Enums } from './enums';

const unit = (id: number, calc: number, nachkomma: number) =>
  [id, { id, calc, nachkomma, einheiten_label: `unit_${id}` } as Unit] as const;
const units = Object.fromEntries([
  unit(1, 1, 1),
  unit(2, 2.20462, 1),
  unit(9, 1, 1),
  unit(11, 1.8, 1),
  unit(13, 1, 0),
  unit(15, 7, 0),
]);

function setUp(kind: PlatformKind = 'web') {
  const platform = testPlatform({ kind });
  const dataHandler = new DataHandler(platform);
  const converters = new Converters(platform);
  const config = {
    automatic_timezone: 'Europe/Berlin',
    minute: signal(0),
    page_scrollbar_top: signal(false),
    page_scrollbar_bottom: signal(false),
  };
  const opened: string[] = [];
  converters.initClasses(
    fakeServices({
      config,
      dataHandler,
      enums: new Enums(),
      electronService: {
        openExternalLink: (url) => void opened.push(`external ${url}`),
        openInternalLink: (url) => void opened.push(`internal ${url}`),
      },
    }),
  );
  dataHandler.setSettings({ dateformat: 'd.m.y' });
  dataHandler.setUnits(units);
  return { platform, dataHandler, converters, config, opened };
}

let app: ReturnType<typeof setUp>;
beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'setInterval', 'clearInterval'] });
  app = setUp();
});
afterEach(() => vi.useRealTimers());

test.each([
  ['2024-03-31T07:00Z', '2024-03-21T10:00Z', 10],
  // The clocks were put forward on the 31st in Berlin, where the days before began an hour later.
  ['2024-03-31T21:59Z', '2024-03-30T23:01Z', 0],
  ['2024-03-31T22:01Z', '2024-03-31T21:59Z', 1],
])('at %s, %s is %i days ago', (now, then, days) => {
  vi.setSystemTime(now);
  expect(app.converters.farmClock.daysSince(Date.parse(then) / 1000)).toBe(days);
});

test('a page that says whether it was today hears of midnight', () => {
  vi.setSystemTime('2024-03-30T22:59Z');
  const told = Date.parse('2024-03-30T16:00Z') / 1000;
  const isToday = computed(() => app.converters.isToday(told));
  expect(isToday()).toBe(true);
  vi.setSystemTime('2024-03-30T23:00Z');
  app.config.minute.set(1);
  expect(isToday()).toBe(false);
});

test('the settings bring the texts of their language, an empty table too', () => {
  const { converters, dataHandler } = app;
  expect(converters.getLabel('ok')).toBe('Ok');
  dataHandler.setSettings({ translations: { ok: 'OK', unit_1: 'kg', unit_2: '' } });
  expect(converters.getLabel('ok')).toBe('OK');
  expect([1, 2, 9, 99].map((id) => converters.getUnits(id))).toEqual([
    'kg',
    '',
    '9 (n.t.)',
    '99 (n.t.)',
  ]);
  dataHandler.setSettings({ translations: {} });
  expect(converters.getLabel('ok')).toBe('ok (n.t.)');
});

describe('times', () => {
  /** 5 March 2024, 07:08:09 in Berlin. */
  const morning = Date.UTC(2024, 2, 5, 6, 8, 9) / 1000;
  const summer = Date.UTC(2024, 6, 1) / 1000;

  it.each([
    ['d.m.y', 'date', '05.03.2024'],
    ['d.m.y', 'time', '07:08:09'],
    ['d.m.y', 'datetime', '05.03.2024 07:08:09'],
    ['d.m.y', 'shortdateshorttime', '05.03.24 07:08'],
    ['d.m.y', 'shortdateshorttime_comma', '05.03.24, 07:08'],
    ['d.m.y', 'shorterdate', '05.03'],
    ['d.m.y', 'shortdatemonth', '03.2024'],
    ['d.m.y', 'datecompressed', '2024-03-05'],
    ['d.m.y', 'timeshortutc', '06:08'],
    ['d.m.y', 'datetime_local_utc', '05.03.2024 05:08:09'],
    ['d.m.y', 'fulldate', false],
    ['m/d/y', 'shortdate', '03/05/24'],
    ['m/d/y', 'shorterdate', '03/05'],
    ['m.d.y', 'date', '03.05.2024'],
    ['y-m-d', 'date', '2024-03-05'],
    ['y-m-d', 'shortdateshorttime', '24-03-05 07:08'],
    ['y-m-d', 'shortdatemonth', '03-2024'],
  ])('in the format %s, "%s" reads %s', (dateformat, name, expected) => {
    app.dataHandler.setSettings({ dateformat });
    expect(app.converters.calcDateTime(morning, name)).toBe(expected);
  });

  it('are moved by the offset of the device, or of the time referred to', () => {
    const read = (time: number, name: string, reference?: number) =>
      app.converters.calcDateTime(time, name, reference);
    expect(read(3600, 'timestamputc')).toBe(0);
    expect(read(3600, 'timestamp_local_utc')).toBe(7200);
    expect(read(3600, 'time_local_utc')).toBe('00:00:00');
    expect(read(morning, 'time_local_utc', summer)).toBe('04:08:09');
    expect(app.converters.getLocalUTCOffset(summer)).toBe(7200);
  });

  it('follow the device into another zone, and fall back to UTC where it knows none', () => {
    for (const [zone, time] of [
      ['America/New_York', '01:08'],
      ['Etc/Unknown', '06:08'],
      [undefined, '06:08'],
    ]) {
      app.config.automatic_timezone = zone as string;
      expect(app.converters.calcDateTime(morning, 'shorttime')).toBe(time);
    }
  });

  it.each([
    ['Pacific/Auckland', '2024-03-05T18:08:09Z', '2024-03-04T18:08:09Z'],
    ['America/Los_Angeles', '2024-03-04T21:08:09Z', '2024-03-05T15:08:09Z'],
    ['Europe/Berlin', '2024-03-05T06:08:09Z', '2024-03-05T06:08:09Z'],
    ['Etc/Unknown', '2024-03-05T06:08:09Z', '2024-03-05T06:08:09Z'],
    [undefined, '2024-03-05T06:08:09Z', '2024-03-05T06:08:09Z'],
  ])('are those of a farm in %s, wherever the device is', (timezone, shown, then) => {
    app.dataHandler.setSettings({ timezone });
    const { converters } = app;
    expect(converters.farmClock.at(morning)).toBe(Date.parse(shown) / 1000);
    expect(converters.farmClock.when(morning)).toBe(Date.parse(then) / 1000);
  });

  it('cannot be written before the services are wired, nor without a time', () => {
    const unwired = new Converters(testPlatform());
    expect([unwired.calcDateTime(morning, 'date'), unwired.getLocalUTCOffset(morning)]).toEqual([
      false,
      0,
    ]);
    expect(app.converters.calcDateTime(NaN, 'date')).toBe(false);
  });

  it.each([
    ['2024-04-15T12:00:00Z', '2024-03-31T22:00:00Z'],
    ['2024-03-31T22:30:00Z', '2024-03-31T22:00:00Z'],
    ['2024-03-31T12:00:00Z', '2024-02-29T23:00:00Z'],
  ])('the month of %s begins at %s', (time, start) => {
    const seconds = (text: string) => Date.parse(text) / 1000;
    expect(app.converters.getFirstDayOfMonth(seconds(time))).toBe(seconds(start));
  });

  it('tell their age in minutes for a while', () => {
    const age = (seconds: number) =>
      app.converters.timestampToMinutesAndSeconds(morning, morning + seconds);
    expect(age(3199)).toEqual({ date_str: '53', is_minutes: true });
    expect(age(3200)).toEqual({ date_str: '05.03.24, 07:08', is_minutes: false });
    expect(age(-90)).toEqual({ date_str: '0', is_minutes: true });
  });

  it('are of today from midnight on, by the clock on the wall', () => {
    vi.setSystemTime('2024-03-05T15:00:00Z');
    const midnight = Date.parse('2024-03-05T00:00:00+01:00') / 1000;
    const isToday = [-1, 0, 86_399, 86_400].map((second) =>
      app.converters.isToday(midnight + second),
    );
    expect(isToday).toEqual([false, true, true, false]);
  });

  it('are rearranged and counted', () => {
    const { calcIsoDate, secondsToTime } = app.converters;
    expect(calcIsoDate('m/d/y', '2023-07-04T10:00:00')).toBe('07/04/2023');
    expect([calcIsoDate('d.m.y'), calcIsoDate('d.m.y', 'T10:00')]).toEqual(['', '']);
    expect([secondsToTime(3725), secondsToTime(3725, true), secondsToTime(-5)]).toEqual([
      '01:02:05',
      '02:05',
      '00:00:00',
    ]);
  });

  it.each([
    ['2024-03-05T15:00+01:00', ['03.03', '02.03', '01.03', '29.02']],
    // The clocks were put forward on the 31st of March, and back on the 27th of October.
    ['2024-04-01T00:30+02:00', ['30.03', '29.03', '28.03', '27.03']],
    ['2024-10-28T23:30+01:00', ['26.10', '25.10', '24.10', '23.10']],
  ])('head the columns of the calf tables: at %s', (now, dates) => {
    vi.setSystemTime(now);
    const names = app.converters
      .getDayObjects()
      .map(({ name }) =>
        typeof name === 'number' ? app.converters.calcDateTime(name, 'shorterdate') : name,
      );
    expect(names).toEqual(['today (n.t.)', 'yesterday (n.t.)', ...dates]);
  });
});

it.each([
  [13, 11, 100, undefined, '212.0'],
  [11, 13, 212, undefined, '100'],
  [15, 1, 2500, undefined, '2.5'],
  [1, 15, 2.5, undefined, '2500'],
  ['15', 1, 2500, undefined, '2.5'],
  [1, 2, 10, undefined, '22.0'],
  [1, 2, 10, 3, '22.046'],
  [2, 1, 22.0462, undefined, '10.0'],
  [9, '9', '12.345', undefined, '12.3'],
  [9, 9, undefined, undefined, undefined],
  [1, 2, null, undefined, undefined],
  [undefined, 9, 5, undefined, undefined],
  [1, 77, 5, undefined, undefined],
  [77, 1, 5, undefined, 'NaN'],
])('from unit %s to %s, %s with %s decimals is %s', (from, to, value, decimals, expected) => {
  const { converters } = app;
  expect(converters.calcunits(from, to, value, false, decimals)).toBe(expected);
  const number = expected === undefined ? undefined : Number(expected);
  expect(converters.calcunits(from, to, value, true, decimals)).toBe(number);
});

test('visits are placed on the day of the feeder and counted', () => {
  const midnight = Date.UTC(2024, 2, 5) / 1000;
  const start = midnight + 3600 + 21600;
  const visits = {
    drank: { time_start: start, consumed: 100, speed: 500 },
    more: { time_start: start, consumed: 300, speed: 700 },
    refused: { time_start: start, time_end: start + 60, time_next_right: start - 1 },
    early: { time_start: midnight, time_end: midnight + 30, time_next_right: start },
  };
  const day = app.converters.handleVisits({}, { history: { visits } }, 86400, midnight);
  expect(day).toMatchObject({
    sum_consumptions: 400,
    successful_visits: 2,
    average_speed: 650,
    visits_is_object: true,
    history: {
      visits: {
        drank: {
          percent_boff_start: '25.00',
          color: '#00ff00',
          half_hour: { val: 0, consumed: 100, without_consum: 0, without_credit: 0 },
        },
        refused: {
          color: '#ff0000',
          is_red: true,
          is_grey: false,
          half_hour: { val: 0, consumed: 0, without_consum: 60, without_credit: 0 },
        },
        early: {
          percent_boff_start: false,
          color: '#808080',
          half_hour: { val: 0, consumed: 0, without_consum: 0, without_credit: 30 },
        },
      },
    },
  });
  expect(app.converters.calcFeedingsByBoff('none', 0, 86400, midnight)).toEqual({});
});

describe('files', () => {
  it.each([
    ['Report.XLSX', 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet', false],
    ['a.jpg.png', 'image/png', 'data:image/png;base64,'],
    ['photo.JPEG', 'image/jpeg', 'data:image/jpg;base64,'],
    ['x.zzz', 'text/plain', false],
    ['notes', 'text/plain', false],
    ['notes.', '', false],
  ])('%s is of type "%s" and as a picture begins with %s', (name, type, mark) => {
    expect(app.converters.getMimeByFileName(name)).toBe(type);
    expect(app.converters.isJpgOrPngFile(name)).toBe(mark);
  });

  it('are offered with their content, and a broken one is told', async () => {
    const { converters, platform } = app;
    expect(await converters.openFile({} as Document, btoa('a;ü'), 'calves.csv')).toBe(true);
    const { name, content } = platform.asked[0]?.value as { name: string; content: Blob };
    expect([name, content.type]).toEqual(['calves.csv', 'text/comma-separated-values']);
    expect([...new Uint8Array(await content.arrayBuffer())]).toEqual([97, 59, 252]);
    expect(await converters.openFile({} as Document, '§', 'calves.csv')).toBe(false);
    expect(await converters.openFile({} as Document, '', 'calves.csv')).toBe(false);
    expect(platform.asked).toHaveLength(1);
  });
});

it.each([
  ['farm.example/help', 'https://farm.example/help'],
  ['HTTP://farm.example', 'HTTP://farm.example'],
  ['mailto:help@farm.example', 'mailto:help@farm.example'],
  ['farm.example?next=https://b', 'https://farm.example?next=https://b'],
  ["javascript:alert('https://farm.example')", undefined],
  ['data:text/html,https://farm.example', undefined],
  ['', undefined],
])('the link %j opens %j', (text, url) => {
  app.converters.openLink(text);
  const expected = url ? [{ what: 'link', value: { url, external: false } }] : [];
  expect(app.platform.asked).toEqual(expected);
});

test('the desktop shell opens links itself', () => {
  const { converters, opened, platform } = setUp('desktop');
  converters.openLink('farm.example');
  converters.openLink('farm.example', true);
  expect(opened).toEqual(['internal https://farm.example', 'external https://farm.example']);
  expect(platform.asked).toEqual([]);
});

describe('the layout', () => {
  const page = (widths: Record<string, number>) =>
    ({ getElementById: (id: string) => ({ offsetWidth: widths[id] }) }) as unknown as Document;

  it('is measured for a second after its last change', () => {
    const measured: number[] = [];
    const { converters, dataHandler } = app;
    const listen = (id: string) =>
      converters.registerContainerWidthListener(
        (width) => measured.push(width),
        page({ table: 300, hidden: 0 }),
        id,
      );
    const table = listen('table');
    listen('hidden');
    dataHandler.sendMessageCallback('SIDE_MENU_SWITCH');
    vi.advanceTimersByTime(500);
    dataHandler.sendMessageCallback('VIEWPORT_CHANGED');
    vi.advanceTimersByTime(5000);
    expect(measured).toEqual(Array(30).fill(300));

    converters.unregisterContainerWidthListener(table);
    converters.calcWidthForAllIdentifier();
    converters.calcWidthForSingleIdentifier(table);
    expect(measured).toHaveLength(30);
  });

  it('tells where a page came to rest', () => {
    const posted: unknown[] = [];
    app.dataHandler.getMessage().subscribe((message) => posted.push(message));
    const target = { scrollTop: 80 };
    const scroll = { target } as unknown as Event;
    app.converters.onScroll(scroll);
    target.scrollTop = 0;
    app.converters.onScroll(scroll);
    vi.advanceTimersByTime(250);
    expect(app.config.page_scrollbar_top()).toBe(true);
    expect(posted).toEqual([{ state: 'TRIGGER_CHANGE_DETECTION', data: 'footer' }]);
  });
});
