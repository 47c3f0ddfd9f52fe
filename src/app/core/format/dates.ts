/** Writes times from the server in a time zone and in the farm's date format. */
import { timeOf } from '../values';

/** What a clock on the wall shows, in two digits each and four for the year. */
interface Reading {
  day: string;
  month: string;
  year: string;
  /** Hours, minutes and seconds. */
  time: string;
}

const newClock = (timeZone: string) =>
  new Intl.DateTimeFormat('en-US', {
    timeZone,
    year: 'numeric',
    month: '2-digit',
    day: '2-digit',
    hour: '2-digit',
    minute: '2-digit',
    second: '2-digit',
    hourCycle: 'h23',
  });

/** Building one takes a hundred times as long as using it. */
const utc = newClock('UTC');
const clocks = new Map<string, Intl.DateTimeFormat | undefined>();

function clockIn(zone: string): Intl.DateTimeFormat | undefined {
  if (!clocks.has(zone)) {
    try {
      clocks.set(zone, newClock(zone));
    } catch {
      clocks.set(zone, undefined);
    }
  }
  return clocks.get(zone);
}

/** Old devices lack some zones, and others name one that they do not know, such as "Etc/Unknown". */
export const isKnownZone = (name: string) => clockIn(name) !== undefined;

function read(seconds: number, zone: string): Reading {
  // Such as "03/05/2024, 07:08:09"; taking the parts one by one would double the time.
  const text = (clockIn(zone) ?? utc).format(seconds * 1000);
  return {
    month: text.slice(0, 2),
    day: text.slice(3, 5),
    year: text.slice(6, 10),
    time: text.slice(12),
  };
}

/** Clocks are changed at a full quarter of an hour only. */
const quarter = 900;
/** By zone and quarter: many records tell of the same days. */
const offsets = new Map<string, number>();
const mostOffsets = 1000;

/** Seconds that the zone is ahead of UTC at an instant. */
export function utcOffset(seconds: number, zone: string): number {
  const begin = Math.floor(seconds / quarter) * quarter;
  const key = `${begin} ${zone}`;
  const known = offsets.get(key);
  if (known !== undefined) return known;
  const { year, month, day, time } = read(begin, zone);
  const offset = Date.parse(`${year}-${month}-${day}T${time}Z`) / 1000 - begin;
  if (offsets.size === mostOffsets) offsets.clear();
  offsets.set(key, offset);
  return offset;
}

/** When clocks of one zone show what those of another one show at that time. */
export function sameReading(seconds: number, from: string, to: string): number {
  if (from === to) return seconds;
  const reading = seconds + utcOffset(seconds, from);
  // The clocks may be changed in between.
  return reading - utcOffset(reading - utcOffset(seconds, to), to);
}

/** By the calendar: from yesterday evening to this morning it is one day. */
export function daysBetween(from: number, to: number, zone: string): number {
  const day = (seconds: number) => Math.floor((seconds + utcOffset(seconds, zone)) / 86400);
  return day(to) - day(from);
}

/** The same time of day so many days earlier, also when the clocks were changed in between. */
export function daysBefore(seconds: number, days: number, zone: string): number {
  const before = seconds - days * 86400;
  return before + utcOffset(seconds, zone) - utcOffset(before, zone);
}

export function firstDayOfMonth(seconds: number, zone: string): number {
  const { year, month } = read(seconds, zone);
  const midnight = Date.parse(`${year}-${month}-01T00:00:00Z`) / 1000;
  // The clocks may have been changed since.
  const offset = utcOffset(midnight - utcOffset(seconds, zone), zone);
  return midnight - offset;
}

interface Patterns {
  date: string;
  dayAndMonth: string;
  monthAndYear: string;
}

/** By the farm's setting, which is the pattern of a whole date. */
const patterns: ReadonlyMap<string | undefined, Patterns> = new Map([
  ['d.m.y', { date: 'd.m.y', dayAndMonth: 'd.m', monthAndYear: 'm.y' }],
  ['m/d/y', { date: 'm/d/y', dayAndMonth: 'm/d', monthAndYear: 'm/y' }],
  ['m.d.y', { date: 'm.d.y', dayAndMonth: 'm.d', monthAndYear: 'm.y' }],
]);
const yearFirst: Patterns = { date: 'y-m-d', dayAndMonth: 'm-d', monthAndYear: 'm-y' };

const patternsOf = (setting: string | undefined) => patterns.get(setting) ?? yearFirst;

function writeDate(pattern: string, day: string, month: string, year: string): string {
  const parts: Record<string, string> = { d: day, m: month, y: year };
  return pattern.replace(/[dmy]/g, (part) => parts[part] ?? '');
}

type Writer = (reading: Reading, patterns: Patterns) => string;

const date: Writer = ({ day, month, year }, { date }) => writeDate(date, day, month, year);
const shortDate: Writer = ({ day, month, year }, { date }) =>
  writeDate(date, day, month, year.slice(2));
const time: Writer = ({ time }) => time;
const shortTime: Writer = ({ time }) => time.slice(0, 5);
const both =
  (first: Writer, second: Writer, separator = ' '): Writer =>
  (reading, patterns) =>
    first(reading, patterns) + separator + second(reading, patterns);

const writers: ReadonlyMap<string, Writer> = new Map([
  ['date', date],
  ['time', time],
  ['datetime', both(date, time)],
  ['shortdate', shortDate],
  ['shorttime', shortTime],
  ['shorterdate', ({ day, month }, { dayAndMonth }) => writeDate(dayAndMonth, day, month, '')],
  [
    'shortdatemonth',
    ({ month, year }, { monthAndYear }) => writeDate(monthAndYear, '', month, year),
  ],
  ['shortdateshorttime', both(shortDate, shortTime)],
  ['shortdateshorttime_comma', both(shortDate, shortTime, ', ')],
  ['dateshorttime', both(date, shortTime)],
  ['shortdatetime', both(shortDate, time)],
  ['datecompressed', ({ day, month, year }) => `${year}-${month}-${day}`],
]);

/**
 * Some machines send the seconds of their wall clock as if they were UTC. A name that ends in
 * "_local_utc" reads such a time. The offset is that of the reference, where one is given.
 */
export function writeTime(
  seconds: number,
  name: string,
  setting: string | undefined,
  zone: string,
  reference = seconds,
): string | number | false {
  if (timeOf(seconds) === undefined) return false;
  if (name === 'timestamputc') return seconds - utcOffset(reference, zone);
  if (name === 'timestamp_local_utc') return seconds + utcOffset(reference, zone);
  if (name === 'timeutc') return read(seconds, 'UTC').time;
  if (name === 'timeshortutc') return read(seconds, 'UTC').time.slice(0, 5);

  const [, plainName = name, wallClock] = /^(.*)(_local_utc)$/.exec(name) ?? [];
  const write = writers.get(plainName);
  if (!write) return false;
  const reading = wallClock
    ? read(seconds - utcOffset(reference, zone), 'UTC')
    : read(seconds, zone);
  return write(reading, patternsOf(setting));
}

/** The date of an ISO text in the farm's format, its digits as they stand. */
export function writeIsoDate(setting: string | undefined, iso = ''): string {
  const [date = ''] = iso.split('T');
  if (!date) return '';
  const [year = '', month = '', day = ''] = date.split('-');
  return writeDate(patternsOf(setting).date, day, month, year);
}

/** Hours, minutes and seconds; the short form leaves the hours out. */
export function writeDuration(seconds: number, short = false): string {
  const total = Math.max(0, Math.floor(seconds));
  const parts = [Math.floor(total / 3600), Math.floor(total / 60) % 60, total % 60];
  return parts
    .slice(short ? 1 : 0)
    .map((part) => String(part).padStart(2, '0'))
    .join(':');
}
