import { expect, test } from 'vitest';
import { openScreen } from '../../testing/open-screen';
import { HomeComponent } from './home.component';

async function openHome() {
  const screen = await openScreen(HomeComponent, {}, { user: 'farmer' });
  const tile = (name: string) => screen.element.querySelector(name);
  await screen.settle(() => tile('app-system-status') !== null);
  return { ...screen, tile };
}

test('the tiles of another farm begin anew', async () => {
  const { services, settle, tile } = await openHome();
  const before = tile('app-notifications-template');
  services.dataHandler.sendMessageCallback('SELECT_FARM');
  await settle(() => tile('app-notifications-template') === null);
  await settle(() => tile('app-notifications-template') !== null);
  expect(tile('app-notifications-template')).not.toBe(before);
});

test.each([
  { rights: ['pvn'], hasStatus: false },
  { rights: ['pvn', 'feeder'], hasStatus: true },
  { rights: [], hasStatus: true },
])('whoever may see $rights sees the feeders: $hasStatus', async ({ rights, hasStatus }) => {
  const { services, settle, tile } = await openHome();
  services.dataHandler.setUserAccess(
    Object.fromEntries(rights.map((area) => [area, { access: 'granted' }])),
  );
  await settle(() => (tile('app-system-status') !== null) === hasStatus);
  expect(tile('app-notifications-template')).not.toBeNull();
});
