// The server makes files of feeder data, tells how far it is, and can be stopped.
import { strFromU8, unzipSync } from 'fflate';
import { expect, onTestFinished, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn, quiet } from '../../test-app.ts';
import { recordOf, sentText } from '../../wire.ts';

const now = Date.UTC(2026, 5, 10, 10);
const settings = {
  dateformat: 'd.m.y',
  weight: 1,
  volume: 9,
  export_type: 'XLSX',
  export_csv_separator: ';',
  export_decimal_separator: ',',
  timestamp_start: now / 1000 - 7 * 86400,
  timestamp_end: now / 1000,
  user_id: 1,
};

async function open() {
  const farm = new Farm({ now: () => now, timezone: 'Europe/Berlin' });
  onTestFinished(() => farm.stop());
  const app = await logIn(farm);
  const device = farm.home.feeders[0]?.address ?? {};
  const export_device = { ...device, export_type: 'day_summaries' };
  const start = (changes = {}) =>
    app.ask({
      cmd: 'EXPORT_DAY_SUMMARIES',
      export_device: device,
      data: { ...settings, ...changes },
    });
  const state = async () => {
    await quiet();
    return recordOf(app.said.findLast(({ cmd }) => cmd === 'GET_EXPORT_STATE')?.['data']);
  };
  const fetchFile = async (filename: unknown) =>
    recordOf(
      (await app.ask({ cmd: 'GET_EXPORT_FILE', export_device, data: { filename } }))?.['data'],
    );
  return { farm, app, device, export_device, start, state, fetchFile };
}

test('an export ends as a file, and a stopped one leaves the last file alone', async () => {
  const { farm, app, export_device, start, state, fetchFile } = await open();
  expect(await start()).toMatchObject({ message: 'SUCCESS' });
  farm.advance(3);
  expect(await state()).toEqual({ state: 'EXPORTING', percentage: 50 });
  expect(await start()).toMatchObject({ message: 'ERROR' });
  farm.advance(3);
  const { file_name } = await state();
  const files = unzipSync(
    Buffer.from(sentText((await fetchFile(file_name))['base64_file']), 'base64'),
  );
  const sheet = strFromU8(files['xl/worksheets/sheet1.xml'] ?? new Uint8Array());
  expect(sheet.match(/<row>/g)).toHaveLength(1 + 8);
  expect(sheet).toContain('10.06.2026');

  await start();
  await app.ask({ cmd: 'CANCEL_EXPORT_DATA', export_device });
  farm.advance(10);
  expect(await state()).toMatchObject({ state: 'CANCELED', file_name });
  expect(await fetchFile('../secret')).toEqual({});
});

test('a file for other tables has their separators', async () => {
  const { farm, start, state, fetchFile } = await open();
  await start({ export_type: 'CSV', dateformat: 'y-m-d', export_csv_separator: '|' });
  farm.advance(6);
  const { base64_file } = await fetchFile((await state())['file_name']);
  const text = Buffer.from(sentText(base64_file), 'base64').toString();
  expect(text).toMatch(/\r\n2026-06-09\|\d+\|\d+,\d\r\n/);
});

test('files hold whole days, each named by its noon, and say which', async () => {
  const { farm, app, device } = await open();
  const noon = (day: string) => Date.parse(`${day}T12:00+02:00`) / 1000;
  const rowsOf = async (kind: 'pj' | 'feeder', first: string, last = first) => {
    const [cmd, fetch, export_type, source] =
      kind === 'pj'
        ? (['EXPORT_PJ_WEIGHINGS', 'GET_PJ_EXPORT', 'weighings', { pj: 'CLOUD' }] as const)
        : (['EXPORT_CALVES_SUMMARIES', 'GET_EXPORT', 'calves_summaries', device] as const);
    const range = { timestamp_start: noon(first), timestamp_end: noon(last) };
    const data = { ...settings, ...range, export_type: 'CSV', export_decimal_separator: '.' };
    await app.ask({ cmd, export_device: source, data });
    farm.advance(6);
    const export_device = { ...source, export_type };
    const days = [...new Set([first, last])].join('_');
    const filename = `${export_type}_${days}.csv`;
    const reply = await app.ask({ cmd: `${fetch}_FILE`, export_device, data: { filename } });
    const file = sentText(recordOf(reply?.['data'])['base64_file']);
    const [, ...rows] = Buffer.from(file, 'base64').toString().trim().split('\r\n');
    return rows.map((row) => row.split(';'));
  };
  const both = await rowsOf('pj', '2026-06-08', '2026-06-09');
  const one = await rowsOf('pj', '2026-06-08');
  expect(one.length).toBeGreaterThan(0);
  expect(one).toEqual(both.filter(([day]) => day === '08.06.2026'));

  const drunk = async (first: string, last?: string) =>
    (await rowsOf('feeder', first, last)).reduce((sum, row) => sum + Number(row[4]), 0);
  const [monday, tuesday] = [await drunk('2026-06-08'), await drunk('2026-06-09')];
  expect(monday).toBeGreaterThan(0);
  expect(await drunk('2026-06-08', '2026-06-09')).toBeCloseTo(monday + tuesday, 0);
});
