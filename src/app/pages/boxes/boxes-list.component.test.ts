import { expect, test } from 'vitest';
import { boxesOf } from '../../../../farm/areas/taxis/taxis';
import { logIn } from '../../../../farm/test-app';
import { openScreen } from '../../testing/open-screen';
import { BoxesListComponent } from './boxes-list.component';

test('the panel of a box follows what is dosed, changed and noted while it is open', async () => {
  const { element, farm, find, settle, text } = await openScreen(
    BoxesListComponent,
    {},
    { user: 'farmer' },
  );
  const row = '[aria-label="1, Taxi 1"]';
  await settle(() => element.querySelector(row) !== null);
  find(row).click();
  await settle(() => text().includes('Statistics box 1 (Taxi 1)'));
  const title = () => find('app-box-detail h2').textContent;
  const before = title();
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_pvn4_box').length;
  farm.repeat();
  await settle();
  expect(asked()).toBe(1);

  const [{ box, taxi } = {}] = boxesOf(farm.home);
  const data = { ...box, age: 40 };
  const app = await logIn(farm);
  await app.ask({ cmd: 'SET_pvn4_box', pvn4_taxi_id: taxi?.mac, velmora: taxi?.velmora, data });
  await settle(() => title() !== before);
  expect(asked()).toBe(2);

  find('app-box-detail app-fold:last-of-type summary').click();
  const event = { box_id: box?.box_id, event_id: 1 };
  await app.ask({ cmd: 'SET_pvn4_box_event', velmora: taxi?.velmora, data: event });
  await settle(() => text().includes('Milk refused'));
});

test('whoever chooses the page in the menu comes from the archive to the list', async () => {
  const { element, services, settle, tap } = await openScreen(
    BoxesListComponent,
    {},
    { user: 'farmer' },
  );
  const shows = (selector: string) => () => element.querySelector(selector) !== null;
  await tap('Archive');
  await settle(() => !shows('app-boxes-list-table')());
  services.dataHandler.sendMessageCallback('EVENT_ENTERING_CURRENT_OPEN_PAGE');
  await settle(shows('app-boxes-list-table'));
});
