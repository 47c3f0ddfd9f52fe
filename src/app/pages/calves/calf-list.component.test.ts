/*
 * Checks that the menu's message leads back to the list from an open calf and from the archive,
 * and that the filter button's label tells when a hidden bar leaves rows out.
 */
import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { CalfListComponent } from './calf-list.component';

test('whoever chooses the page in the menu comes from a calf, or from the archive, to the list', async () => {
  const { element, find, services, settle, tap } = await openScreen(
    CalfListComponent,
    {},
    { user: 'farmer' },
  );
  const choosePage = () =>
    services.dataHandler.sendMessageCallback('EVENT_ENTERING_CURRENT_OPEN_PAGE');
  // Gives a function, so that settle can repeat the check; a single check calls it at once, as
  // shows(list)() does.
  const shows = (selector: string) => () => element.querySelector(selector) !== null;
  // The list may be in the page and yet hidden, so finding the element alone would prove nothing.
  const list = 'app-calf-list-table:not([hidden])';
  await settle(shows('[aria-label="Show details"]'));

  find('[aria-label="Show details"]').click();
  await settle(shows('app-calf-details'));
  expect(shows(list)()).toBe(false);
  choosePage();
  await settle(shows(list));

  await tap('Archive');
  await settle(shows('app-calf-archive-component'));
  choosePage();
  await settle(shows(list));
});

test('the button of a hidden filter bar tells that calves are left out', async () => {
  const { element, find, settle, tap } = await openScreen(
    CalfListComponent,
    {},
    { user: 'farmer' },
  );
  const filter = find('app-header [aria-pressed]');
  await settle(() => element.querySelector('[aria-label="Show details"]') !== null);
  find('[title="Filter by alarms"] input').click();
  await settle();
  // The filter is already set, but its bar is still in sight. Only hiding the bar changes the
  // label.
  expect(filter.ariaLabel).toBe('Filter');
  await tap('Filter');
  expect(filter.ariaLabel).toBe('Filter: some rows are hidden');
  // It has filters of its own.
  await tap('Archive');
  await settle(() => filter.ariaLabel === 'Filter');
});
