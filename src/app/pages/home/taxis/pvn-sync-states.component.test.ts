import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen, type Surroundings } from '../../../testing/open-screen';
import { PvnSyncStatesComponent } from './pvn-sync-states.component';

const all = 'SET_pvn4_all_sync_state_seen_by_user';

afterEach(() => vi.useRealTimers());

async function openStates(surroundings: Surroundings = {}) {
  const { farm = new Farm() } = surroundings;
  farm.disturbance.still = true;
  const screen = await openScreen(
    PvnSyncStatesComponent,
    {},
    { user: 'farmer', farm, ...surroundings },
  );
  const failures = () => screen.element.querySelectorAll<HTMLElement>('button.row');
  await screen.settle(() => failures().length > 0);
  return { ...screen, failures };
}

test('a failure stands out until somebody has seen it', async () => {
  const { failures, farm, settle, text } = await openStates();
  expect(text()).toContain('The taxi could not be reached');
  const before = failures().length;
  failures()[0]?.click();
  await settle(() => failures().length === before - 1);
  expect(farm.heard().filter(({ cmd }) => cmd === all)).toEqual([]);
});

test('when one of two servers refuses, the success of the other does not hide it', async () => {
  const farm = new Farm();
  for (const { settings } of Object.values(farm.home.devices))
    settings['hostadapter_available'] = 1;
  farm.disturbance.mishaps = [{ cmd: all, nth: 1, refuse: true }];
  const { services, settle, tap } = await openStates({ farm, environment: 'VELMORA.NET' });
  await tap('Mark all failures as seen');
  await settle(() => services.config.open_modals().length > 0);
  expect(services.config.open_modals()).toMatchObject([{ refusal: { message: { cmd: all } } }]);
  expect(farm.heard().filter(({ cmd }) => cmd === all)).toHaveLength(2);
  expect(services.config.loadingscreen().state).toBe('SUCCESS');
});

test('where no server can be told that its failures were seen, nothing offers it', async () => {
  const farm = new Farm();
  for (const { settings } of Object.values(farm.home.devices))
    settings['hostadapter_available'] = 0;
  const { element } = await openStates({ farm, environment: 'VELMORA.NET' });
  expect(element.querySelector('.head button')).toBeNull();
  expect(element.querySelector('.head .failed')).not.toBeNull();
});

test('a farm without taxis has nothing to keep in step', async () => {
  const surroundings = { user: 'farmer', environment: 'VELMORA.NET' } as const;
  const farm = new Farm();
  for (const { settings, devices = {} } of Object.values(farm.home.devices)) {
    settings['hostadapter_available'] = 0;
    for (const { type, device_mac } of Object.values(devices)) {
      if (type === 'PVN4') delete devices[device_mac];
    }
  }
  const { settle, text } = await openScreen(PvnSyncStatesComponent, {}, { ...surroundings, farm });
  await settle(() => text().includes('There are no data available yet.'));
});

test('what was kept in step before midnight has its date half an hour later', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.UTC(2026, 4, 30, 22, 30) });
  const { element, farm, services, settle } = await openStates();
  services.config.automatic_timezone = 'Europe/Berlin';
  const [velmora] = Object.keys(farm.home.devices);
  const data = [0, 2.25].map((hours, id) => ({
    sync_state_id: id,
    sync_timestamp: Date.UTC(2026, 4, 30, 20) / 1000 + hours * 3600,
    sync_state: { state: 'success' },
  }));
  farm.say(JSON.stringify({ cmd: 'GET_pvn4_sync_states', message: 'SUCCESS', velmora, data }));
  const times = () =>
    [...element.querySelectorAll('.times')].map(({ textContent }) => textContent.trim());
  await settle(() => times().length === 2);
  expect(times()).toEqual(['00:15', expect.stringMatching(/^\S*30\S* 22:00$/)]);
});

test('of thousands only those in view are drawn, and the next ones when they are scrolled to', async () => {
  const { element, farm, find, settle } = await openStates();
  const [velmora] = Object.keys(farm.home.devices);
  const data = Array.from({ length: 120 }, (_, id) => ({
    sync_state_id: id,
    sync_timestamp: id || undefined,
    sync_state: { state: 'success' },
  }));
  farm.say(JSON.stringify({ cmd: 'GET_pvn4_sync_states', message: 'SUCCESS', velmora, data }));
  const count = () => element.querySelectorAll('li').length;
  await settle(() => count() === 50);
  for (const drawn of [100, 120]) {
    find('.list').dispatchEvent(new Event('scroll'));
    await settle(() => count() === drawn);
  }
  expect(find('li:last-child .times').textContent.trim()).toBe('');
});
