// Prints how soon the list of 2,000 calves is there and what its use costs, beside the limits that
// were set for it.
import type { Page } from '@playwright/test';
import { launchChromium } from '../chromium.ts';
import { startFarm, wish } from '../farm.ts';
import { ended, start } from '../tools.ts';
import { median, round } from './figures.ts';
import { openPage } from './open-page.ts';

const rounds = 3;
const steps = 40;

/** Notes when the last feeder has told its calves, and when the list counts all of them. */
function watchRows(calves: number): void {
  const { WebSocket: Socket } = globalThis;
  globalThis.WebSocket = class extends Socket {
    constructor(url: string | URL) {
      super(url);
      this.addEventListener('message', ({ data }) => {
        if (String(data).includes('"GET_ALL_CALVES"')) performance.mark('told');
      });
    }
  };
  const look = () => {
    const grid = document.querySelector(`[role=grid][aria-rowcount="${calves + 1}"]`);
    if (grid?.querySelector('[aria-rowindex="2"]')) performance.mark('listed');
    else requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

/** Milliseconds between the two; less than 0 for a list that was there before the last reply. */
const rowsAfterReply = (page: Page) =>
  page.evaluate(() => {
    const last = (name: string) => performance.getEntriesByName(name).at(-1)?.startTime ?? 0;
    return last('listed') - last('told');
  });

async function openList(page: Page, address: string): Promise<void> {
  await page.addInitScript(watchRows, 2000);
  await openPage(page, address, 'farmer', '/app-calf-list');
  await page.waitForFunction(() => performance.getEntriesByName('listed').length > 0);
}

/** Lets the feeders tell that one calf after the other has drunk, from everywhere in the list. */
async function startVisits(address: string) {
  const { calves = {} } = await wish(address, { names: true });
  return (visit: number) => {
    const calf = calves[1 + ((visit * 53) % 2000)];
    const data = { CALF_day_consumed: 1000 + visit };
    const event = { event_type: 'EVENT_CALF_data', ...calf, data };
    return wish(address, { say: JSON.stringify(event) });
  };
}

async function measure(address: string) {
  const browser = await launchChromium();
  const page = await browser.newPage({ viewport: { width: 1366, height: 768 } });
  await openList(page, address);
  const rows = await rowsAfterReply(page);
  // The feeders have more to tell than their calves.
  await page.waitForTimeout(5000);

  const tools = await page.context().newCDPSession(page);
  await tools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const script = async () => {
    const { metrics } = await tools.send('Performance.getMetrics');
    return (metrics.find(({ name }) => name === 'ScriptDuration')?.value ?? 0) * 1000;
  };
  /** Of many, because now and then a feeder speaks meanwhile. */
  const costOf = async (act: (step: number) => Promise<unknown>) => {
    const costs: number[] = [];
    while (costs.length < steps) {
      const before = await script();
      await act(costs.length);
      await page.waitForTimeout(30);
      costs.push((await script()) - before);
    }
    return median(costs);
  };
  await page.locator('[aria-rowindex="5"]').hover();
  const result = {
    rows,
    visit: await costOf(await startVisits(address)),
    wheel: await costOf(() => page.mouse.wheel(0, 100)),
    sort: await costOf(() => page.getByRole('button', { name: 'Age in days' }).click()),
    filter: await costOf(() => page.getByTitle('Filter by alarms').getByRole('checkbox').click()),
  };
  await browser.close();
  return result;
}

if ((await ended(start('scripts/build.ts', [], { stdio: 'ignore' }))) !== 0) {
  throw new Error('The app does not build.');
}
const farm = await startFarm('dist', ['--size', 'large']);
const runs = [await measure(farm.address)];
while (runs.length < rounds) runs.push(await measure(farm.address));
farm.stop();

const line = (name: keyof (typeof runs)[0], limit: number) => ({
  ms: round(median(runs.map((run) => run[name]))),
  limit,
});
console.log('The list of 2,000 calves on 12 feeders, in milliseconds of script:');
console.table({
  'from the last reply to the rows': line('rows', 1000),
  'a visit of one calf': line('visit', 3),
  'a step of the wheel': line('wheel', 8),
  'another order': line('sort', 50),
  'another filter': line('filter', 50),
});
