/** The two ways to turn away from a farm: logging out, and a technician's choice of another one. */
import { inject } from '@angular/core';
import { Config } from '../core/app/config';
import type { SelectItem } from '../core/app/dialogs';
import { selectFarm } from '../core/app/login-commands';
import { LoginService } from '../core/app/login-service';
import { PermissionsService } from '../core/app/permissions-service';
import { StorageService } from '../core/app/storage-service';
import { Converters } from '../core/format/converters';
import { DataHandler } from '../core/store/data-handler';
import { injectAsk } from '../core/transport/ask';
import { WsHandler } from '../core/transport/ws-handler';

export function injectLeaveFarm() {
  const ask = injectAsk();
  const config = inject(Config);
  const converters = inject(Converters);
  const dataHandler = inject(DataHandler);
  const login = inject(LoginService);
  const permissions = inject(PermissionsService);
  const storage = inject(StorageService);
  const wsHandler = inject(WsHandler);

  /** Changes that have not reached the farm yet would be lost, or reach the next one. */
  function leave(go: () => void): void {
    if (!wsHandler.getOfflineMessagesInQueue()) return go();
    config.openModal({
      type: 'text_dialog',
      header: 'caution',
      content: 'offline_data',
      cancel_button: 'cancel',
      ok_button: 'discard_changes',
      destroys: true,
      callback: (confirmed?: object) => {
        if (!confirmed) return;
        wsHandler.setOfflineBuffer();
        storage.saveData('OFFLINE_MESSAGE', { token: 0, buffer: {} });
        go();
      },
    });
  }

  function showFarms(): void {
    const farms = Object.values(dataHandler.getTechnicianFarms() || {}).map(
      ({ farm_id, farm_name, last_usage = 0 }) => ({
        key: Number(farm_id),
        value: farm_name,
        last_usage,
      }),
    );
    if (farms.length === 0) return;
    config.openModal({
      type: 'select_mobile',
      header: 'select_farm',
      content: { obj_array: converters.orderArray(farms, 'last_usage', false), input_search: true },
      callback: (farm?: SelectItem) => farm && void select(farm),
    });
  }

  async function select({ key, value }: SelectItem): Promise<void> {
    const answer = await ask(selectFarm(key), { tellRefusal: true });
    if (answer.state !== 'done') return;
    dataHandler.updateTechnicianFarmLastUsage(key);
    login.clearFarm();
    void config.setTechnicianFarm({ farm_id: key, farm_name: value });
    dataHandler.sendMessageCallback('SELECT_FARM');
  }

  return {
    logOut: () => leave(() => login.sendLogout()),
    /** Only technicians who work through the cloud look after several farms. */
    hasChoice: () => login.getUserIsTechnician() && permissions.isCloud(),
    chooseFarm: () => leave(showFarms),
  };
}
