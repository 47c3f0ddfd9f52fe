/** The two ways to turn away from a farm: logging out, and a technician's choice of another one. */
import { inject } from '@angular/core';
import { CanDeactiveService } from '../core/editing/can-deactive-service';
import { Config } from '../core/app/config';
import { answerOf, type SelectItem } from '../core/window/dialogs';
import { keptChecks } from '../areas/health/kept-checks';
import { selectFarm } from '../areas/login/login-commands';
import { injectKept } from '../core/storage/kept-for-user';
import { LoginService } from '../core/session/login-service';
import { PermissionsService } from '../core/session/permissions-service';
import { Converters } from '../core/format/converters';
import { DataHandler } from '../core/store/data-handler';
import { injectAsk } from '../core/transport/ask';
import { WsHandler } from '../core/transport/ws-handler';

export function injectLeaveFarm() {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const leaving = inject(CanDeactiveService);
  const kept = injectKept();
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);
  const wsHandler = inject(WsHandler);

  /** Changes that have not reached the farm yet are lost. */
  async function mayLose(isUnsent: boolean): Promise<boolean> {
    if (!isUnsent) return true;
    const confirmed = await answerOf(config, {
      type: 'text_dialog',
      header: 'caution',
      content: 'offline_data',
      cancel_button: 'cancel',
      ok_button: 'discard_changes',
      destroys: true,
    });
    return confirmed !== undefined;
  }

  /** They are not lost, but the farm gets them only when he comes back. */
  async function mayLeaveChecks(): Promise<boolean> {
    const checks = await kept.read(keptChecks).catch(() => new Map());
    if (checks.size === 0) return true;
    const confirmed = await answerOf(config, {
      type: 'text_dialog',
      header: 'caution',
      content: 'checks_wait',
      cancel_button: 'cancel',
      ok_button: 'log_out',
    });
    return confirmed !== undefined;
  }

  /** The app turns to the farm as soon as the server has. */
  async function turnTo(farm: SelectItem): Promise<void> {
    if (!(await leaving.canDeactivate())) return;
    const settle = wsHandler.setOfflineMessagesAside();
    const { state } = await ask(selectFarm(farm.key), { tellRefusal: true });
    settle(state === 'done');
  }

  async function chooseFarm(): Promise<void> {
    if (!(await mayLose(wsHandler.getOfflineMessagesInQueue()))) return;
    const farms = Object.values(dataHandler.getTechnicianFarms() || {}).map(
      ({ farm_id, farm_name, last_usage = 0 }) => ({
        key: Number(farm_id),
        value: farm_name,
        last_usage,
      }),
    );
    if (farms.length === 0) return;
    const farm = await answerOf(config, {
      type: 'select_mobile',
      header: 'select_farm',
      content: { obj_array: converters.orderArray(farms, 'last_usage', false), input_search: true },
    });
    // Whoever picks the farm on screen leaves nothing behind.
    const isOnScreen = farm?.key === Number(config.getTechnicianFarmId());
    if (farm && !isOnScreen) await turnTo(farm);
  }

  /** Only technicians who work through the cloud look after several farms. */
  const hasChoice = () => login.getUserIsTechnician() && permissions.isCloud();

  return {
    async logOut(): Promise<void> {
      // He logs out in all windows, and each may show another farm.
      const isUnsent = wsHandler.getOfflineMessagesInQueue(true);
      if (!(await mayLose(isUnsent)) || !(await mayLeaveChecks())) return;
      if (await leaving.canLogOut()) login.sendLogout();
    },
    hasChoice,
    /** A technician who has just logged in has not said yet which farm he looks after. */
    hasFarm: () =>
      !hasChoice() ||
      Boolean(config.getTechnicianFarmId() || config.getSelectedTechnicianFarmName()),
    chooseFarm,
  };
}
