import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import type { CalfRow } from '../rows/calf-row';
import { CalfDetailsComponent } from './calf-details.component';

test('a birth that somebody corrects is also that of the sums, and the days are counted from it', async () => {
  const farm = new Farm();
  const [calf] = farm.home.calves.values();
  if (!calf) throw new Error('The farm has no calves.');
  const { CALF_iso, feeder } = calf;
  const inputs = { calf: { CALF_iso } as CalfRow };
  const { element, services, settle } = await openScreen(CalfDetailsComponent, inputs, {
    user: 'farmer',
    farm,
  });
  const sums = () => element.querySelector<HTMLElement>('app-fold + app-fold summary');
  await settle(() => sums()?.textContent.includes('Statistics') === true);
  sums()?.click();
  const born = () => element.querySelector('app-statistic dd')?.textContent;
  await settle(() => born() !== undefined);
  const before = born();

  const device = await logIn(farm);
  const age = Number(services.dataHandler.getCalvesListIso()[CALF_iso]?.CALF_age);
  const data = { CALF_age: age + 3 };
  await device.ask({ cmd: 'SET_CALF_values', ...feeder.address, CALF_iso, data });
  await settle(() => born() !== before);
  const asked = farm.heard().filter(({ cmd }) => cmd === 'GET_CALF_detail');
  expect(asked).toHaveLength(2);
});
