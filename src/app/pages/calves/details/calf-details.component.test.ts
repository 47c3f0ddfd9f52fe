import { By } from '@angular/platform-browser';
import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import type { CalfRow } from '../rows/calf-row';
import { CalfChartComponent } from './calf-chart.component';
import { CalfDetailsComponent } from './calf-details.component';

afterEach(() => vi.useRealTimers());

/** The panel of a farm's first calf, as the list has opened it. */
async function open(ofVorda = false) {
  const farm = new Farm();
  const calf = [...farm.home.calves.values()].find(
    ({ feeder }) => 'vorda_api' in feeder.address === ofVorda,
  );
  if (!calf) throw new Error('The farm has no such calf.');
  const { CALF_iso, feeder } = calf;
  const row = {
    CALF_iso,
    CALF_impossible_amount: 0,
    local_time: Date.now() / 1000,
  } as CalfRow;
  const screen = await openScreen(CalfDetailsComponent, { calf: row }, { user: 'farmer', farm });
  await screen.settle(() => CALF_iso in screen.services.dataHandler.getCalvesListIso());
  return { ...screen, address: { ...feeder.address, CALF_iso } };
}

test('a birth that somebody corrects is also that of the sums, and the days are counted from it', async () => {
  const { address, element, farm, services, settle } = await open();
  const sums = () => element.querySelector<HTMLElement>('app-fold + app-fold summary');
  await settle(() => sums()?.textContent.includes('Statistics') === true);
  sums()?.click();
  const born = () => element.querySelector('app-statistic dd')?.textContent;
  await settle(() => born() !== undefined);
  const before = born();

  const device = await logIn(farm);
  const age = Number(services.dataHandler.getCalvesListIso()[address.CALF_iso]?.CALF_age);
  await device.ask({ cmd: 'SET_CALF_values', ...address, data: { CALF_age: age + 3 } });
  await settle(() => born() !== before);
});

test('over night the panel goes on with the new day, and with what the calf drinks then', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 30, 23, 30) });
  const { farm, fixture, settle, sleepUntil } = await open();
  const chart = () =>
    fixture.debugElement.query(By.directive(CalfChartComponent))?.componentInstance as
      CalfChartComponent | undefined;
  const today = () => chart()?.days().at(-1);
  await settle(() => today() !== undefined);
  const age = Number(today()?.age);

  await sleepUntil(new Date(2026, 4, 31, 0, 5));
  farm.live();
  await settle(() => today()?.age === age + 1);
  expect(chart()?.is_yellow()).toBe(true);
  await sleepUntil(new Date(2026, 4, 31, 12));
  farm.live();
  await settle(() => Number(today()?.drunk) > 0);
});

test('the panel says when somebody else has archived its calf', async () => {
  const { address, farm, settle, text } = await open(true);
  expect(text()).not.toContain('feeds nowhere');
  const device = await logIn(farm);
  await device.ask({ cmd: 'SET_ARCHIVE_CALF', ...address });
  await settle(() => text().includes('feeds nowhere'));
});
