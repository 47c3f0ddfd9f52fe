/** Brings the farm back that was on screen when the app was closed, before the server answers. */
import type { DataHandler } from '../store/data-handler';
import type { DevicesService } from '../store/devices-service';
import type { Notification, Settings, UserAccess, UserLogin } from '../store/records';
import type { OfflineBuffer } from '../transport/protocol';
import type { WsHandler } from '../transport/ws-handler';
import { intOf, recordOf, type UnknownRecord } from '../values';
import type { Config, TechnicianFarmChoice } from '../app/config';
import { farmKeys } from './farm-keys';
import type { StorageService } from '../storage/storage-service';

const otherKeys = [
  'OFFLINE_MESSAGE',
  'GET_USER_ACCESS',
  'GET_PRODUCTS',
  'GET_SETTINGS',
  'GET_NOTIFICATIONS',
  'GET_FILTER_NOTIFICATIONS',
] as const;

type Cache = Record<(typeof farmKeys)[number] | (typeof otherKeys)[number], unknown>;

/** Each window of a technician keeps its own farm. A new one begins with the farm chosen last. */
export async function chooseFarm(
  { technician, farm_ids = {} }: UserLogin,
  { config, storage }: { config: Config; storage: StorageService },
): Promise<void> {
  if (!technician) return;
  const chosenLast = () => storage.getStorage('GET_TECHNICIAN_FARM', {}).catch(() => ({}));
  const farm: TechnicianFarmChoice = config.getOwnFarm() ?? recordOf(await chosenLast());
  config.setSelectedTechnicianFarm(farm);
  const recent = Object.values(farm_ids)
    .sort((a, b) => (b.last_usage ?? 0) - (a.last_usage ?? 0))
    .slice(0, 5);
  const kept = [farm, ...recent].map(({ farm_id }) => farm_id);
  void storage.keepFarms(kept).catch(() => undefined);
}

/** All keys are read at once; one that cannot be read counts as empty and costs no other. */
export async function readFarmCache(storage: StorageService): Promise<Cache> {
  const keys = [...farmKeys, ...otherKeys];
  const values = await Promise.all(
    keys.map((key) => storage.getStorage(key, undefined).catch(() => undefined)),
  );
  return Object.fromEntries(keys.map((key, index) => [key, values[index]])) as Cache;
}

/** `isStillIn`: whether its user has not logged out meanwhile. */
export async function restoreFarm(
  login: UserLogin,
  cache: Cache,
  isStillIn: () => boolean,
  services: {
    dataHandler: DataHandler;
    devicesService: DevicesService;
    wsHandler: WsHandler;
  },
): Promise<void> {
  const { dataHandler, devicesService, wsHandler } = services;
  // What this app stored itself has the form in which it was stored.
  const stored = <T>(key: keyof Cache) => recordOf(cache[key]) as T;

  // First of all: notifications are written in the texts of its language.
  const settings = stored<Settings>('GET_SETTINGS');
  if (cache.GET_SETTINGS)
    await dataHandler.restoreSettings({ language: login.language, ...settings });
  // Closed right after the login, before the texts of its language had come.
  else void dataHandler.setLoginSettings(login);
  if (!isStillIn()) return;
  // Before the machines: nobody has heard them now.
  devicesService.setStatesAsOf(intOf(cache.STATES_AS_OF));
  devicesService.setDevices(recordOf(cache.GET_DEVICES), false);
  wsHandler.setOfflineBuffer(stored<OfflineBuffer>('OFFLINE_MESSAGE'));
  handOverLogin(login, dataHandler);
  dataHandler.setUserAccess(stored<UserAccess>('GET_USER_ACCESS'));
  dataHandler.setProducts(stored<UnknownRecord>('GET_PRODUCTS'));
  dataHandler.setLocalVelmoraVersion(login.local_velmora_version);
  dataHandler.setFeederDevices(cache.GET_FEEDER_DEVICES);
  dataHandler.setFeederGroups(cache.GET_FEEDER_GROUPS);
  dataHandler.setCalvesListIso(cache.GET_CALVES_LISTS_ISO);
  dataHandler.setFeedingGroups(cache.GET_FEEDING_GROUPS);
  dataHandler.setGroupOptions(cache.GET_GROUP_options);
  dataHandler.setNotificationSettings();
  const notifications = Array.isArray(cache.GET_NOTIFICATIONS)
    ? (cache.GET_NOTIFICATIONS as Notification[])
    : [];
  dataHandler.setNotificationData(notifications);
  dataHandler.setNotificationsFromWsHandler(notifications);
  // Else the login has told it.
  if (cache.GET_FILTER_NOTIFICATIONS) {
    dataHandler.setFilterNotifications(stored<Record<string, boolean>>('GET_FILTER_NOTIFICATIONS'));
  }
}

/** The names, units and farms that the store keeps from every login record. */
export function handOverLogin(login: UserLogin, dataHandler: DataHandler): void {
  dataHandler.setUserId(login.user_id);
  dataHandler.setUserName(login.user_name);
  dataHandler.setFarmName(login.farm_name);
  dataHandler.setUnits(login.units ?? {});
  dataHandler.setTechnicianFarms(login.farm_ids);
}
