import { expect, test } from 'vitest';
import type { Feeder, SystemStatusRow } from '../../../core/store/device-records';
import { farmStatus } from './farm-status';

const feeder = (number: number, more: Partial<Feeder> = {}): Feeder => ({
  feeder_mac: `F${number}`,
  api: 'C',
  KRV_number: number,
  state: 'ONLINE',
  ...more,
});
const row = (number: number, status: number, more: Partial<SystemStatusRow> = {}) => ({
  type: 'DVX' as const,
  device_mac: 'C',
  feeder_mac: `F${number}`,
  feeder_status: { id: number, status },
  ...more,
});
const summary = (...rows: SystemStatusRow[]) => ({
  maximum_system_status: Math.max(1, ...rows.map(({ feeder_status }) => feeder_status.status)),
  by_device: rows,
});
const silent = { state: 'OFFLINE', last_seen: 700 } as const;
const live = { isCurrent: true, isOld: false };

test('lists who needs somebody, the most urgent first', () => {
  const feeders = [feeder(1), feeder(2), feeder(3), feeder(4), feeder(5, silent)];
  const status = farmStatus(summary(row(1, 1), row(2, 3), row(3, 5), row(4, 2)), feeders, live);
  expect(status.feeders.map(({ number, isSilent }) => [number, isSilent])).toEqual([
    ['3', false],
    ['5', true],
    ['2', false],
    ['4', false],
  ]);
});

test('a feeder of the other family is named once it reports trouble, and only then', () => {
  const vorda = { api: undefined, vorda_api: 'W' };
  const feeders = [feeder(1), feeder(2, vorda), feeder(3, { ...vorda, ...silent })];
  const status = farmStatus(summary(row(1, 2), row(2, 5)), feeders, live);
  expect(status.feeders.map(({ family, number }) => [family, number])).toEqual([
    ['vorda_', '2'],
    ['dv_', '1'],
  ]);
});

test.each([
  ['a moment without connection is not told', { isCurrent: false, isOld: false }, undefined, 1],
  ['a longer one makes all old and lists nobody new', { isCurrent: false, isOld: true }, 700, 1],
])('%s', (_, connection, asOf, listed) => {
  const feeders = [feeder(1, silent), feeder(2, silent)];
  const status = farmStatus(summary(row(1, 5), row(2, 1)), feeders, connection);
  expect(status.asOf).toBe(asOf);
  expect(status.feeders.map((feeder) => feeder.asOf)).toEqual(Array(listed).fill(asOf));
});

test('what one online feeder reports is news, whatever a silent one of the same level said', () => {
  const status = farmStatus(summary(row(1, 5), row(2, 5)), [feeder(1, silent), feeder(2)], live);
  expect([status.level, status.asOf]).toEqual([5, undefined]);
});

test('names the problems of a new feeder, and all parts of an old one', () => {
  const problems = [
    { source: 'WATER_STATION', identifier: 4, station_label: 'Igloo', status: 3, label: 'cold' },
    { source: 'MIXER', identifier: 1, status: 2, icon: 'wheat' },
  ];
  const codes = {
    mixer_status: [{ id: 1, status: 1 }],
    own_status: { id: 2, status: 3 },
    station_status: [{ id: 2, status: 4 }],
    milkjug_status: { id: ' ', status: 1 },
  };
  const { feeders } = farmStatus(
    summary(row(1, 4, { problems }), row(2, 4, codes)),
    [feeder(1), feeder(2)],
    live,
  );
  expect(feeders.map(({ parts }) => parts)).toEqual([
    [
      { source: 'WATER_STATION', unit: 'Igloo', level: 3, label: 'cold' },
      { source: 'MIXER', unit: '1', level: 2, icon: 'wheat' },
    ],
    [
      { source: 'MIXER', unit: '1', level: 1 },
      { source: 'STATION', unit: '2', level: 4 },
      { source: 'MILKJUG', unit: '', level: 1 },
      { source: 'FEEDER', unit: '2', level: 3 },
    ],
  ]);
});
