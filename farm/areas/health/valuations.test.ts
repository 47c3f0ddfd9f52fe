// The store of ear tags keeps health checks by their moment, and refuses what it could not find again.
import { expect, onTestFinished, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn } from '../../test-app.ts';
import type { Message } from '../../wire.ts';
import { healthChecks } from './scores.ts';

test('a check is kept beside those of before, and listed by its day', async () => {
  const farm = new Farm({ now: () => Date.UTC(2026, 0, 15, 23, 30), timezone: 'Europe/Berlin' });
  onTestFinished(() => farm.stop());
  const app = await logIn(farm);
  const list = async (LastActionByDayStart: number, LastActionByDayEnd = LastActionByDayStart) =>
    (
      await app.ask({
        cmd: 'GET_LIFE_ID_OVERVIEW',
        data: { LastActionByDayStart, LastActionByDayEnd },
      })
    )?.['data'] as { LifeId: string; HealthScores: Message }[];
  const [known] = await list(20251201, 20260114);
  const LifeId = known?.LifeId ?? '';
  const timestamp = Date.UTC(2026, 0, 15, 23, 10) / 1000;
  const overview = { state: 'lvl1', points: 6, max_points: 47, diseases: [], timestamp };
  const sync = (key: string) =>
    app.ask({
      cmd: 'SYNC_LIFE_IDS',
      data: {
        LifeId,
        HealthScoreOverviews: { [key]: overview },
        HealthScoreDetails: { [key]: { timestamp } },
      },
    });
  expect(await sync('first')).toMatchObject({ answer: 'ERROR' });
  expect(await sync(`${timestamp}`)).toMatchObject({ answer: 'SUCCESS' });
  // Half past eleven in UTC is past midnight on the farm.
  expect((await list(20260115)).map((calf) => calf.LifeId)).not.toContain(LifeId);
  expect(await list(20260116)).toEqual([
    { LifeId, HealthScores: { ...known?.HealthScores, [timestamp]: overview } },
  ]);
});

test.each(['Pacific/Auckland', 'America/Los_Angeles'])(
  'calves were judged, and taxis backed up, in the working hours of %s and never ahead of them',
  async (timezone) => {
    // Half an hour past midnight in Auckland.
    const now = Date.UTC(2026, 5, 9, 12, 30);
    const farm = new Farm({ now: () => now, timezone });
    onTestFinished(() => farm.stop());
    const app = await logIn(farm);
    const listOf = async (cmd: string, data?: Message) =>
      (await app.ask({ cmd, data }))?.['data'] as Message[];
    const days = { LastActionByDayStart: 20250101, LastActionByDayEnd: 20270101 };
    const judged = await listOf('GET_LIFE_ID_OVERVIEW', days);
    const moments = [
      ...judged.flatMap(({ HealthScores }) => Object.keys(HealthScores as Message).map(Number)),
      ...[...farm.home.calves.values()].flatMap((calf) =>
        healthChecks(farm.home, calf).map(({ time }) => Number(time)),
      ),
      ...(await listOf('GET_pvn4_backups')).map(({ timestamp }) => Number(timestamp)),
    ];
    const hourOf = (moment: number) =>
      Number(new Date(moment * 1000).toLocaleTimeString('sv', { timeZone: timezone }).slice(0, 2));
    expect(Math.max(...moments)).toBeLessThan(now / 1000);
    expect(moments.filter((moment) => hourOf(moment) < 6 || hourOf(moment) > 18)).toEqual([]);
  },
);
