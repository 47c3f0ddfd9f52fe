import { expect, test } from 'vitest';
import { taxisOf } from '../../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { BoxesArchiveComponent } from './boxes-archive.component';

test.each([
  ['refuses', { refuse: { answer: 'BUSY' } }, 'has refused this'],
  ['has no rows', { refuse: { answer: 'SUCCESS' } }, 'There are no data available yet'],
])('a server that %s is told apart, and can be asked again', async (_, mishap, words) => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_archive_boxes', ...mishap }];
  const screen = await openScreen(BoxesArchiveComponent, {}, { user: 'farmer', farm });
  const { element, settle, tap, text } = screen;
  await expect.poll(text, { timeout: 4000 }).toContain(words);
  if (!text().includes('Try again')) return;
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => element.querySelectorAll('.area [role=row]').length > 5);
});

test('an archived box that is refused opens nothing, and the next one does', async () => {
  const farm = new Farm();
  const screen = await openScreen(BoxesArchiveComponent, {}, { user: 'farmer', farm });
  const { element, services, settle, tap, told, text } = screen;
  const row = () => element.querySelector<HTMLElement>('.area [role=row]');
  await settle(() => row() !== null);
  farm.disturbance.mishaps = [{ cmd: 'GET_archive_box', refuse: { answer: 'ERROR' } }];
  row()?.click();
  await settle(() => services.config.isModalOpen());
  expect(told.hide_tabs).toEqual([]);

  farm.disturbance.mishaps = [];
  row()?.click();
  await settle(() => /Statistics box \d+ \(Taxi \d\) \[.+ - .+\]/.test(text()));
  await tap('Back');
  expect(told.hide_tabs).toEqual([true, false]);
});

test('a click on their heads sorts by the names of taxis and by ear tags', async () => {
  const { element, settle, tap } = await openScreen(BoxesArchiveComponent, {}, { user: 'farmer' });
  const rows = () =>
    [...element.querySelectorAll('.area [role=row]')].sort(
      (a, b) => Number(a.ariaRowIndex) - Number(b.ariaRowIndex),
    );
  const taxis = () => rows().map(({ ariaLabel }) => ariaLabel?.split(', ')[1]);
  const tags = () => rows().map((row) => row.querySelector('.tag')?.textContent ?? '');
  await settle(() => new Set(taxis()).size > 1);
  // Calves of boxes with the same number, born on the same day.
  expect(taxis().slice(0, 2)).toEqual(['Taxi 1', 'Taxi 2']);
  await tap('Pelvano');
  expect(taxis()).toEqual(taxis().toSorted());
  await tap('Pelvano');
  expect(taxis()).toEqual(taxis().toSorted().toReversed());
  await tap('Ear tags');
  expect(tags()).toEqual(tags().toSorted());
});

test('an archive that stays open names the boxes that others take out of use', async () => {
  const { farm, find, settle } = await openScreen(BoxesArchiveComponent, {}, { user: 'farmer' });
  const count = () => Number(find('[aria-rowcount]').getAttribute('aria-rowcount'));
  await settle(() => count() > 5);
  const before = count();
  const other = await logIn(farm);
  const [taxi] = taxisOf(farm.home);
  const data = { taxi_id: taxi?.mac, box_number: 1 };
  await other.ask({ cmd: 'SET_deactivate_pvn4_box', velmora: taxi?.velmora, data });
  await settle(() => count() === before + 1);
});
