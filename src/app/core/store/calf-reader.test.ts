import { afterEach, expect, test, vi } from 'vitest';
import { readAlarm, readArchiveCalf, readCalf, readHistory } from './calf-reader';

afterEach(() => vi.unstubAllEnvs());

test.each([
  ['texts for numbers', { CALF_weight: '51.5', CALF_grp: '2' }, { CALF_weight: 51.5, CALF_grp: 2 }],
  ['nothing in a field', { CALF_age: null, CALF_pen: '', CALF_day_amount: 'n/a' }, {}],
  ['too much for a number', { CALF_weight: '1e400' }, {}],
  ['an ear tag as number', { CALF_lom: 276000312345678 }, { CALF_lom: '276000312345678' }],
  ['an empty text for no ear tag', { CALF_lom: '' }, {}],
  ['lists for empty records', { stats: [], alarm: [], list: [] }, {}],
  ['texts for times', { last_visit: ['0', '1700000000'] }, { last_visit: { 0: 0, 1: 1700000000 } }],
  ['texts for sums', { stats: { milk: '7', MAT_1: {} } }, { stats: { milk: 7 } }],
])('a calf with %s', (_, sent, expected) => {
  expect(JSON.parse(JSON.stringify(readCalf(sent)))).toEqual(expected);
});

test('in Chicago calves are born, come and go on the days that their feeders tell', () => {
  vi.stubEnv('TZ', 'America/Chicago');
  const told = Date.UTC(2026, 4, 12) / 1000;
  const day = new Date(2026, 4, 12, 12).getTime() / 1000;
  expect(readCalf({ CALF_birth: String(told) })).toEqual({ CALF_birth: day });
  const archived = readArchiveCalf({ time_attach: told, time_detach: told + 86_400 });
  expect(archived).toMatchObject({ time_attach: day, time_detach: day + 86_400 });
});

test('alarms without a state are none, and their days are numbers', () => {
  const sent = { amount: [], brk: { state: '1', value: 'x' }, alarm_days: ['3', null, 4] };
  expect(readAlarm(sent)).toEqual({ brk: { state: 1, value: null }, alarm_days: [3, 4] });
  expect(readAlarm({ alarm_days: {} })).toEqual({});
});

test.each([
  ['as lists', [{ visits: [{ ps: '0.5' }] }], { 0: { visits: { 0: { ps: 0.5 } } } }],
  [
    'with a day without visits',
    { 0: { visits: [] }, 1: {} },
    { 0: { visits: {} }, 1: { visits: {} } },
  ],
  ['with holes', { 0: { visits: { 1: null, 2: {} } }, 1: null }, { 0: { visits: { 2: {} } } }],
  ['that is none', 'none', undefined],
])('a history %s', (_, sent, expected) => {
  expect(readHistory(sent)).toEqual(expected);
});
