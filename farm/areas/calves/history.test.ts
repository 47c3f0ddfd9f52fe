import { expect, onTestFinished, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { logIn } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';
import { isFirstGeneration } from '../feeders/feeders.ts';

// At nine in the evening, on the day on which the clocks were put forward.
test.each([
  ['America/Los_Angeles', '2026-03-09T04:00Z', '2026-03-08T21:00Z'],
  ['Pacific/Auckland', '2026-09-27T08:00Z', '2026-09-27T21:00Z'],
])('the first feeders tell visits by their wall clock in %s', async (timezone, now, wall) => {
  const farm = new Farm({ now: () => Date.parse(now), timezone });
  onTestFinished(() => farm.stop());
  const app = await logIn(farm);
  const calves = [...farm.home.calves.values()].filter(({ feeder }) => isFirstGeneration(feeder));
  const evening = Date.parse(wall) / 1000;
  const begins = [0, 1, 2, 3].map((day) => evening - 21 * 3600 - day * 86_400);
  const hours = new Set<number>();
  for (const { CALF_iso, feeder } of calves) {
    const reply = await app.ask({ cmd: 'GET_CALF_history', CALF_iso, ...feeder.address });
    const history = recordOf(recordOf(reply?.['data'])['history']);
    for (const [day, begin] of begins.entries()) {
      const visits = Object.values(recordOf(recordOf(history[day])['visits'])) as Message[];
      for (const { time_end } of visits) {
        hours.add(Math.floor((Number(time_end) - begin) / 3600));
        if (day === 0) expect(time_end).toBeLessThanOrEqual(evening);
      }
    }
  }
  expect([...hours].sort((a, b) => a - b)).toEqual(Array.from({ length: 24 }, (_, hour) => hour));
});
