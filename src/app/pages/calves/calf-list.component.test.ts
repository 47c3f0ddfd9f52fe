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
  const shows = (selector: string) => () => element.querySelector(selector) !== null;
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
