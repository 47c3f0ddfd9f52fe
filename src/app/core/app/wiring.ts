/**
 * Hands every service its collaborators. A service uses none of them before its own turn; the login,
 * which starts everything else, waits for the storage and so runs after all are wired.
 */
import type { Services } from '../../services';

const order = [
  'canDeactive',
  'storage',
  'permissionsService',
  'wsHandler',
  'notifications',
  'dataHandler',
  'devicesService',
  'converters',
  'electronService',
  'login',
  'boxesListService',
  'pvnBoxesArchiveService',
  'pvnProcessService',
  'pvnSyncStateService',
  'lifeIdService',
  'velmoraSettingsService',
  'filterService',
  'scaloraService',
] as const satisfies (keyof Services)[];

export function wireServices(services: Services): void {
  for (const name of order) services[name].initClasses(services);
}
