import { filter, firstValueFrom } from 'rxjs';
import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { leaveFeeders } from '../../../testing/leave-feeders';
import { openScreen } from '../../../testing/open-screen';
import { CalfSelectionComponent } from './calf-selection.component';

test('a technician who turns to another farm finds its calves', async () => {
  const { element, services, settle } = await openScreen(
    CalfSelectionComponent,
    {},
    { environment: 'VELMORA.NET' },
  );
  const { config, dataHandler, login, wsHandler } = services;
  const user = { user_name: 'technician', password: 'technician' };
  const version = config.getAppVersion();
  wsHandler.sendWithResponse(
    { cmd: 'LOGIN', farm_name: 'Sonnenhof', version, ...user },
    () => undefined,
  );
  await settle(() => login.getUserLoggedIn());
  // The storage says later than the farm that nothing is left of the one before.
  const isCleared = firstValueFrom(
    dataHandler.getMessage().pipe(filter(({ state }) => String(state) === 'GET_GROUP_options')),
  );
  wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: 2 }, () => undefined);
  await isCleared;
  await settle(() => element.querySelectorAll('[role=row]').length > 5);
});

test('a calf that was taken off goes from the list, and its number is the next one’s alone', async () => {
  const { element, farm, settle } = await openScreen(
    CalfSelectionComponent,
    {},
    { user: 'farmer' },
  );
  const numbers = () =>
    [...element.querySelectorAll('[role=rowheader]')].map(({ textContent }) => Number(textContent));
  await settle(() => numbers().length > 5);
  const [first, second] = numbers();
  const calfWith = (number?: number) =>
    [...farm.home.calves.values()].find(({ CALF_number }) => CALF_number === number) ??
    expect.unreachable('No such calf');
  const { CALF_iso, feeder } = calfWith(first);
  const next = calfWith(second);
  const other = await logIn(farm);
  await other.ask({ cmd: 'CALF_chancel', ...feeder.address, data: { CALF_iso } });
  const data = { CALF_number: first };
  const { address } = next.feeder;
  await other.ask({ cmd: 'SET_CALF_values', ...address, CALF_iso: next.CALF_iso, data });
  await settle(() => !numbers().includes(second ?? 0));
  await settle(() => numbers().filter((number) => number === first).length === 1);
});

test('calves whose numbers are missing are no farm without calves', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_ALL_CALVES', refuse: true }];
  const { element, settle, tap, text } = await openScreen(
    CalfSelectionComponent,
    {},
    { user: 'farmer', farm },
  );
  expect(text()).not.toContain('no data');
  await expect.poll(text, { timeout: 4000 }).toContain('has refused this');
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => element.querySelectorAll('[role=row]').length > 5);
});

test('a farm without feeders has no calves to wait for, and one that is switched off is named', async () => {
  const { services, settle, text } = await openScreen(
    CalfSelectionComponent,
    {},
    { user: 'farmer' },
  );
  leaveFeeders(services);
  await settle(() => text().includes('There are no data available yet.'));
  leaveFeeders(services, { state: 'OFFLINE' });
  await expect.poll(text, { timeout: 4000 }).toContain('is not connected');
});
