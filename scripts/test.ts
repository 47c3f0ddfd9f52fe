// Runs every check of the project and ends with their sum. `npm test lint unit` runs only those two,
// `npm test unit calves` only tests with "calves" in their path. What stands behind `--` reaches the
// runner of the tests: `npm test journeys calves -- --repeat-each=10`.
import type { ChildProcess, SpawnOptions } from 'node:child_process';
import { existsSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { cpus, tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { stripVTControlCharacters } from 'node:util';
import { findChromium, installChromium } from './chromium.ts';
import { ended, start } from './tools.ts';

const runners = ['unit', 'components', 'journeys'];
const all = ['labels', 'format', 'lint', 'types', 'unit', 'components', 'build', 'journeys'];
const words = process.argv.slice(2);
// npm takes the first `--` for itself: what was behind it begins with the first option.
const end = words.findIndex((word) => word.startsWith('-'));
const extra = (end < 0 ? [] : words.splice(end)).filter((word) => word !== '--');
const names = words.filter((word) => all.includes(word));
const paths = words.filter((word) => !all.includes(word));
const [stray] = [...paths, ...extra];
if (stray && !names.some((name) => runners.includes(name))) {
  console.error(`There is no step "${stray}", only ${all.join(', ')}.`);
  console.error(`Tests are chosen behind their step: npm test unit ${stray}`);
  process.exit(1);
}

interface Result {
  passed: number;
  failed: number;
  output: string;
}

const reports = mkdtempSync(join(tmpdir(), 'velmora-test-'));
const report = (name: string) => join(reports, `${name}.json`);

const piped: SpawnOptions = {
  stdio: ['ignore', 'pipe', 'pipe'],
  env: {
    ...process.env,
    FORCE_COLOR: process.stdout.isTTY ? '1' : '0',
    PLAYWRIGHT_JSON_OUTPUT_FILE: report('journeys'),
  },
};

/** A check that fails as a whole. Passing adds nothing to the sum, which counts tests. */
async function check(child: ChildProcess): Promise<Result> {
  let output = '';
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (text: string) => (output += text));
  }
  const status = await ended(child);
  return { passed: 0, failed: status === 0 ? 0 : 1, output };
}

/** A test runner, which counts in its report. One that crashes or runs no test has failed. */
async function tests(name: string, child: ChildProcess): Promise<Result> {
  const { failed: crashed, output } = await check(child);
  const { passed, failed } = readReport(report(name));
  return { passed, failed: failed || (passed === 0 ? 1 : crashed), output };
}

function readReport(file: string): { passed: number; failed: number } {
  if (!existsSync(file)) return { passed: 0, failed: 0 };
  const { numPassedTests, numFailedTests, stats } = JSON.parse(readFileSync(file, 'utf8')) as {
    numPassedTests?: number;
    numFailedTests?: number;
    stats?: { expected: number; unexpected: number; flaky: number };
  };
  return stats
    ? { passed: stats.expected, failed: stats.unexpected + stats.flaky }
    : { passed: numPassedTests ?? 0, failed: numFailedTests ?? 0 };
}

/** Journeys in a real browser, which has the machine for itself: a busy linter makes none late. */
async function journeys(others: Promise<unknown>): Promise<Result> {
  const preparations = [start('ng', ['build', '--configuration=journey'], piped)];
  if (!findChromium()) preparations.push(installChromium(piped));
  const prepared = await Promise.all(preparations.map(check));
  const broken = prepared.find(({ failed }) => failed > 0);
  if (broken) return broken;
  await others;
  const options = ['--reporter=dot,json', `--workers=${Math.max(4, await idleProcessors())}`];
  return tests('journeys', start('playwright', ['test', ...paths, ...options, ...extra], piped));
}

/** How many processors had nothing to do for half a second: other programs keep theirs. */
async function idleProcessors(): Promise<number> {
  const idle = () => cpus().reduce((sum, { times }) => sum + times.idle, 0);
  const [before, began] = [idle(), performance.now()];
  await pause(500);
  return Math.round((idle() - before) / (performance.now() - began));
}

const steps: Record<string, () => Promise<Result>> = {
  format: () => {
    const options = ['--check', '--cache', '--cache-strategy=content', '.'];
    return check(start('prettier', options, piped));
  },
  lint: () => check(start('eslint', ['--max-warnings=0', '.'], piped)),
  types: () => check(start('ngc', ['--project', 'tsconfig.json'], piped)),
  unit: () => {
    const options = ['--reporter=minimal', '--reporter=json', `--outputFile=${report('unit')}`];
    return tests('unit', start('vitest', ['run', ...paths, ...options, ...extra], piped));
  },
  components: () => {
    const options = ['--reporters=minimal', '--reporters=json'];
    const file = `--output-file=${report('components')}`;
    const only = paths.flatMap((path) => [
      `--include=**/*${path}*/**/*.component.test.ts`,
      `--include=**/*${path}*.component.test.ts`,
    ]);
    return tests('components', start('ng', ['test', ...only, ...options, file, ...extra], piped));
  },
  build: () => check(start('scripts/build.ts', [], piped)),
};

const results: Result[] = [];

/** Prints what a failed step said as a whole, as several run at the same time. */
async function step(name: string, run: () => Promise<Result>): Promise<Result> {
  const began = performance.now();
  const result = await run().catch((error: unknown) => ({
    passed: 0,
    failed: 1,
    output: String(error),
  }));
  const seconds = ((performance.now() - began) / 1000).toFixed(1);
  const { passed, failed, output } = result;
  const count = passed ? `, ${passed} tests` : '';
  console.log(
    `${failed ? '\n=== ' : ''}${name} ${failed ? 'FAILED' : 'passed'} (${seconds} s${count})`,
  );
  if (failed) console.log(process.stdout.isTTY ? output : stripVTControlCharacters(output));
  results.push(result);
  return result;
}

const wanted = (name: string) => names.length === 0 || names.includes(name);

// Every build and test below reads the merged labels.
const labels = await step('labels', () => check(start('scripts/labels.ts', [], piped)));
const others = Promise.all(
  Object.entries(steps)
    .filter(([name]) => wanted(name))
    .map(([name, run]) => step(name, run)),
);
if (wanted('journeys')) await step('journeys', () => journeys(others));
await others;
rmSync(reports, { recursive: true });
// What waits for its translation; a failed step has printed it already.
if (!labels.failed && labels.output) console.log(`\n${labels.output.trimEnd()}`);

const sum = (of: 'passed' | 'failed') => results.reduce((total, result) => total + result[of], 0);
console.log(`\n${sum('passed')} passed, ${sum('failed')} failed`);
process.exitCode = sum('failed') > 0 ? 1 : 0;
