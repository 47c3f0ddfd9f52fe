import { expect, test } from 'vitest';
import { taxisOf } from '../../../../farm/areas/taxis/taxis';
import { Farm } from '../../../../farm/farm';
import { openScreen } from '../../testing/open-screen';
import { HomeComponent } from './home.component';

async function openHome(farm?: Farm) {
  const screen = await openScreen(HomeComponent, {}, { user: 'farmer', farm });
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

test('messages follow the state of the feeders, before all that taxis tell', async () => {
  const { element, tile } = await openHome();
  const cards = [...element.querySelectorAll('.tiles .card')];
  const at = (name: string) => cards.findIndex((card) => card.contains(tile(name)));
  expect([at('app-system-status'), at('app-notifications-template')]).toEqual([0, 1]);
  expect(cards.length).toBeGreaterThan(2);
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

test('each event names its taxi, and a taxi that was silent from the first is named beside the one on show', async () => {
  const farm = new Farm();
  farm.disturbance.off = taxisOf(farm.home)
    .slice(0, 1)
    .map(({ mac }) => mac);
  farm.advance(1);
  const { settle, text } = await openHome(farm);
  await settle(() => text().includes('Electrolytes given'));
  expect(text()).toMatch(/\d+ Taxi 1\d\d\.\d\d\.\d\d/);
  expect(text()).toContain('Taxi 1 is not connected');
});
