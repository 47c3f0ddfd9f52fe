import { expect, test } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
import { SystemStatusComponent } from './system-status.component';

test('shows a feeder that feeds nobody at once, with the reason, and its parts on a press', async () => {
  const { element, farm, find, settle, text } = await openScreen(
    SystemStatusComponent,
    {},
    { user: 'farmer' },
  );
  const [feeder] = farm.home.feeders;
  if (!feeder) throw new Error('The farm has no feeder');
  const problem = { source: 'MIXER', identifier: 2, label: 'powder_lid', icon: 'lid_open' };
  const data = {
    status: '5',
    // Its parts may be worse than the feeder itself.
    status_by_source: { FEEDER: '1' },
    problems: { 5: [problem], 2: [{ source: 'FEEDER', identifier: 1, label: 'ok' }] },
  };
  const tell = () =>
    farm.say(JSON.stringify({ event_type: 'EVENT_SYSTEM_STATUS', ...feeder.address, data }));
  tell();
  await settle(() => text().includes('powder_lid'));

  const row = () => find('li > .row');
  expect(row().textContent).toContain(`${feeder.KRV_number}`);
  expect(row().textContent).toContain('Mixer 2: powder_lid');
  expect(row().className).toContain('urgent');
  expect(element.querySelector('.fold .fold.open')).toBeNull();
  row().click();
  await settle(() => element.querySelector('.fold .fold.open') !== null);
  expect(find('.fold .fold.open').textContent).toContain('powder_lid');

  // Told again, it stays; changed, it closes.
  tell();
  await settle();
  expect(element.querySelector('.fold .fold.open')).not.toBeNull();
  data.status = '4';
  tell();
  await settle(() => element.querySelector('.fold .fold.open') === null);
});
