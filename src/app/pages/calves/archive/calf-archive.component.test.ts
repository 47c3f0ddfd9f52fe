/*
 * Drives the archive page against a test farm and checks which rows, messages and requests follow
 * when feeders refuse, answer with nothing, lose the connection or lose calves. A test steers the
 * farm through farm.disturbance.mishaps: a list set before openScreen meets the first requests,
 * and an empty one lets later requests through. settle then waits until the page, or the list of
 * commands the farm has heard, reaches the expected state.
 */
import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { logIn } from '../../../../../farm/test-app';
import { openScreen } from '../../../testing/open-screen';
import { CalfArchiveComponent } from './calf-archive.component';

test('an archive that is refused is no empty one, and can be asked for again', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_ARCHIVE_CALVES', refuse: { data: 'BUSY' } }];
  const { element, settle, tap, text } = await openScreen(
    CalfArchiveComponent,
    {},
    { user: 'farmer', farm },
  );
  await settle(() => text().includes('has refused this'));
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => element.querySelectorAll('.area [role=row]').length > 5);
});

// Runs twice: once with an empty list as data, once with no data field at all. Both have to end in
// the message for an empty archive.
test.each([{ data: [] }, {}])('feeders without archived calves may answer %j', async (refuse) => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_ARCHIVE_CALVES', refuse }];
  const { settle, text } = await openScreen(CalfArchiveComponent, {}, { user: 'farmer', farm });
  await settle(() => text().includes('There are no data available yet.'));
});

test('an archive that one of several feeders refuses says whose calves are missing', async () => {
  const farm = new Farm();
  // Takes the fourth feeder. Its device_mac limits the mishap to one controller, so the others
  // still answer.
  const [, , , other] = farm.home.feeders;
  farm.disturbance.mishaps = [
    { cmd: 'GET_ARCHIVE_CALVES', only: { api: other?.controller.device_mac }, refuse: true },
  ];
  const { element, settle, tap, text } = await openScreen(
    CalfArchiveComponent,
    {},
    { user: 'farmer', farm },
  );
  const rows = () => element.querySelectorAll('.area [role=row]').length;
  // Both must hold at the same moment: the refusal of one feeder may not push out the rows of the
  // others.
  await settle(() => text().includes('has refused this') && rows() > 5);
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => !text().includes('has refused this'));
  expect(rows()).toBeGreaterThan(5);
});

test('a technician who comes back to a farm finds its archive again', async () => {
  const { element, services, settle } = await openScreen(
    CalfArchiveComponent,
    {},
    { environment: 'VELMORA.NET' },
  );
  const { config, login, wsHandler } = services;
  const user = { user_name: 'technician', password: 'technician', version: config.getAppVersion() };
  // openScreen was given no user here, so the test logs in by itself and waits for that before it
  // selects a farm.
  wsHandler.sendWithResponse({ cmd: 'LOGIN', farm_name: 'Sonnenhof', ...user }, () => undefined);
  await settle(() => login.getUserLoggedIn());
  const rows = () => element.querySelectorAll('.area [role=row]').length;
  // The third round is the return to farm 1 that this test is about.
  for (const data of [1, 2, 1]) {
    wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data }, () => undefined);
    // Waiting for the farm first matters: rows still drawn for the last farm could otherwise meet
    // the row check at once.
    await settle(() => config.getTechnicianFarmId() === data);
    await settle(() => rows() > 5);
  }
});

test('after an interruption the archive is asked for what was added to it', async () => {
  const screen = await openScreen(CalfArchiveComponent, {}, { user: 'farmer' });
  const { element, farm, services, settle } = screen;
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_ARCHIVE_CALVES').length;
  await settle(() => element.querySelectorAll('.area [role=row]').length > 5);
  // Measured, not written as a number, as it depends on how many controllers are asked. If it is
  // 4, the count has to reach 8 after the hang-up and 12 after the change of network.
  const before = asked();
  farm.hangUp();
  await settle(() => asked() === 2 * before);
  // It may be over before the page is drawn.
  services.wsHandler.networkChanged(false);
  services.wsHandler.networkChanged(true);
  await settle(() => asked() === 3 * before);
});

test('an archive that stays open names the calves that others take off their feeder', async () => {
  const { farm, find, settle } = await openScreen(CalfArchiveComponent, {}, { user: 'farmer' });
  // Reads the row count that the table declares, which does not depend on how many rows are drawn.
  const count = () => Number(find('[aria-rowcount]').getAttribute('aria-rowcount'));
  await settle(() => count() > 5);
  const before = count();
  const other = await logIn(farm);
  // A second session removes the calves, so the open page can learn of it only from the farm.
  // Spreading the values into an array first keeps the loop independent of changes to the map.
  for (const { CALF_iso, feeder } of [...farm.home.calves.values()].slice(0, 2)) {
    await other.ask({ cmd: 'CALF_remove', ...feeder.address, data: { CALF_iso } });
  }
  await settle(() => count() === before + 2);
});

test('feeders that are still telling their archives are not asked again with each calf that leaves', async () => {
  const screen = await openScreen(CalfArchiveComponent, {}, { user: 'farmer' });
  const { element, farm, services, settle } = screen;
  const asked = () => farm.heard().filter(({ cmd }) => cmd === 'GET_ARCHIVE_CALVES').length;
  await settle(() => element.querySelectorAll('.area [role=row]').length > 5);
  const before = asked();
  // From here on archive requests stay unanswered, so the round begun by the first calf is still
  // running when the next two leave.
  farm.disturbance.mishaps = [{ cmd: 'GET_ARCHIVE_CALVES', drop: true }];
  const other = await logIn(farm);
  for (const { CALF_iso, feeder } of [...farm.home.calves.values()].slice(0, 3)) {
    await other.ask({ cmd: 'CALF_remove', ...feeder.address, data: { CALF_iso } });
    // The removal has to reach this page's own store before the next calf goes. Otherwise the
    // final count could be taken too early.
    await settle(() => !(CALF_iso in services.dataHandler.getCalvesListIso()));
    await settle(() => asked() > before);
  }
  // Three calves have left, but one further round is allowed. With 4 requests before, that makes
  // 8, not 16.
  expect(asked()).toBe(2 * before);
});
