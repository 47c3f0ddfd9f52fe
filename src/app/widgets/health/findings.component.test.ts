import { expect, test } from 'vitest';
import type { HealthScoreOverview } from '../../areas/health/valuation-records';
import { openScreen } from '../../testing/open-screen';
import { FindingsComponent } from './findings.component';

const nothing = 'No action is laid down for this result.';
const noFinding = 'That does not mean that the calf is healthy.';
const open = 'Level 2 is still open: the calf must be examined more closely.';

test.each<[Partial<HealthScoreOverview>, string[]]>([
  [{ state: 'lvl2', points: 3 }, []],
  [{ state: 'lvl2', points: 4 }, [noFinding]],
  [{ state: 'lvl1', points: 4 }, [open]],
  [
    {
      state: 'lvl2',
      points: 9,
      diseases: [{ simple_label: 'temperature_low', ext_label: 'temperature_low' }],
    },
    [],
  ],
])('%j without an action says %j', async (overview, told) => {
  const { text } = await openScreen(FindingsComponent, {
    overview: { diseases: [], timestamp: 1, points: 0, max_points: 47, ...overview },
  });
  expect(text()).toContain(nothing);
  expect([noFinding, open].filter((words) => text().includes(words))).toEqual(told);
});
