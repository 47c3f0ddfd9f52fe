// Prints what one step, one sort and one filter of a table of 10,000 calves take. With --compare also
// what they take in the virtual scroll of Angular's CDK and in a well-known data grid, which are
// installed for that in a folder of their own.
import { spawn } from 'node:child_process';
import { join } from 'node:path';
import type { Browser } from '@playwright/test';
import { launchChromium } from '../chromium.ts';
import { writeLabels } from '../labels.ts';
import { ended, start } from '../tools.ts';
import { round } from './figures.ts';
import type {} from './lists/lever.ts';

const folder = 'dist-bench';
const address = 'http://bench.localhost/';
const viewport = { width: 1366, height: 900 };

/** Builds the page in one of the folders beside this file. */
async function build(name: 'lists' | 'rivals'): Promise<void> {
  const options = [
    'build',
    `--browser=scripts/bench/${name}/page.ts`,
    `--ts-config=scripts/bench/${name}/tsconfig.json`,
    `--output-path=${folder}/${name}`,
  ];
  if ((await ended(start('ng', options, { stdio: ['ignore', 'ignore', 'inherit'] }))) !== 0) {
    throw new Error('The lists do not build.');
  }
}

/** They bring no Angular with them, but use the project's own. */
async function installRivals(): Promise<void> {
  const options = ['install', '--legacy-peer-deps', '--no-package-lock', '--no-audit'];
  const npm = spawn('npm', options, {
    cwd: 'scripts/bench/rivals',
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if ((await ended(npm)) !== 0) throw new Error('The other lists cannot be installed.');
}

/** Milliseconds of script, and of all work on the page's thread, for one call of each kind. */
async function measure(browser: Browser, name: string, hash = '') {
  const page = await browser.newPage({ viewport });
  await page.route(`${address}**`, (route) => {
    const { pathname } = new URL(route.request().url());
    return route.fulfill({
      path: join(folder, name, 'browser', pathname === '/' ? 'index.html' : pathname),
    });
  });
  await page.goto(address + hash);
  await page.waitForFunction(() => window.lever !== undefined);
  await page.waitForTimeout(1000);
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Performance.enable', { timeDomain: 'threadTicks' });
  const spent = async () => {
    const { metrics } = await devtools.send('Performance.getMetrics');
    const of = (wanted: string) => metrics.find((metric) => metric.name === wanted)?.value ?? 0;
    return { script: of('ScriptDuration'), all: of('TaskDuration') };
  };
  const each = async (count: number, kind: 'step' | 'sort' | 'filter') => {
    const before = await spent();
    await page.evaluate(
      async ([count, kind]) => {
        for (let at = 0; at < count; at++) {
          window.lever?.[kind](at % 100);
          await new Promise(requestAnimationFrame);
          await new Promise((resolve) => setTimeout(resolve));
        }
      },
      [count, kind] as const,
    );
    const after = await spent();
    const ms = (from: number, to: number) => round(((to - from) * 1000) / count);
    return [ms(before.script, after.script), ms(before.all, after.all)];
  };
  await each(100, 'step');
  const [step, wholeStep] = await each(500, 'step');
  const [sort, wholeSort] = await each(40, 'sort');
  const [filter, wholeFilter] = await each(40, 'filter');
  await page.close();
  return {
    'step: script ms': step,
    'all ms': wholeStep,
    'sort: script ms': sort,
    'all ms ': wholeSort,
    'filter: script ms': filter,
    'all ms  ': wholeFilter,
  };
}

writeLabels();
const isCompared = process.argv.includes('--compare');
await build('lists');
if (isCompared) {
  await installRivals();
  await build('rivals');
}
const browser = await launchChromium();
console.log('\nA table of 10,000 calves');
console.table({
  'our own': await measure(browser, 'lists'),
  ...(isCompared && {
    'CDK virtual scroll': await measure(browser, 'rivals'),
    'AG Grid': await measure(browser, 'rivals', '#grid'),
  }),
});
await browser.close();
