import { expect, test } from 'vitest';
import { openScreen } from '../testing/open-screen';
import { SideMenuComponent } from './menu/side-menu.component';

test('a technician who picks the farm on screen once more stays there, and loses nothing unsent', async () => {
  const { farm, services, settle, tap } = await openScreen(
    SideMenuComponent,
    {},
    { environment: 'VELMORA.NET' },
  );
  const { config, login, wsHandler } = services;
  const user = { user_name: 'technician', password: 'technician', version: config.getAppVersion() };
  wsHandler.sendWithResponse({ cmd: 'LOGIN', farm_name: 'Sonnenhof', ...user }, () => undefined);
  await settle(() => login.getUserLoggedIn());
  const chosen = () => farm.heard().flatMap(({ cmd, data }) => (cmd === 'SELECT_FARM' ? data : []));
  const pick = async (farm_id: number) => {
    await tap('Farm');
    await settle(() => config.isModalOpen());
    // What has not reached the farm is asked about first.
    const [warning] = config.open_modals();
    if (warning?.type === 'text_dialog') config.closeModal({}, warning);
    await settle(() => config.open_modals()[0]?.type === 'select_mobile');
    const [list] = config.open_modals();
    if (list) config.closeModal({ key: farm_id, value: '' }, list);
    await settle();
  };
  await pick(2);
  await settle(() => config.getTechnicianFarmId() === 2);

  farm.disturbance.mishaps = [{ cmd: 'SET_HEALTHSCORE', drop: true }];
  await wsHandler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  await pick(2);
  expect(wsHandler.getOfflineMessages()).toHaveLength(1);
  await pick(1);
  await settle(() => config.getTechnicianFarmId() === 1);
  expect(chosen()).toEqual([2, 1]);
});
