/**
 * Hands every service its collaborators. A service uses none of them before its own turn; the login,
 * which starts everything else, waits for the storage and so runs after all are wired.
 */
import type { Services } from '../../services';

export function wireServices(services: Services): void {
  const { config, storage, permissionsService, dataHandler, devicesService, login } = services;
  const { wsHandler, notifications, converters, electronService, lifeIdService, enums } = services;
  const { filterService, pvnSettingsService, pvnBoxesArchiveService } = services;

  storage.initClasses(config, permissionsService, dataHandler, electronService);
  permissionsService.initClasses(config, dataHandler, devicesService, login);
  wsHandler.initClasses(
    config,
    dataHandler,
    notifications,
    converters,
    devicesService,
    permissionsService,
    storage,
    login,
    pvnBoxesArchiveService,
  );
  notifications.initClasses(converters, dataHandler, config, wsHandler, login);
  dataHandler.initClasses(
    notifications,
    wsHandler,
    converters,
    devicesService,
    storage,
    lifeIdService,
    config,
    login,
  );
  devicesService.initClasses(config, dataHandler, converters, wsHandler, storage, login);
  services.accordionService.initClasses(config, dataHandler, converters, wsHandler);
  converters.initClasses(config, dataHandler, enums, permissionsService, electronService);
  electronService.initClasses(config, permissionsService, storage);
  login.initClasses(
    config,
    wsHandler,
    dataHandler,
    devicesService,
    storage,
    permissionsService,
    converters,
  );
  services.boxesListService.initClasses(
    config,
    dataHandler,
    devicesService,
    converters,
    pvnSettingsService,
    filterService,
    lifeIdService,
  );
  pvnBoxesArchiveService.initClasses(dataHandler, converters);
  services.pvnProcessService.initClasses(config, dataHandler, devicesService, converters);
  services.calendarService.initClasses(
    config,
    dataHandler,
    devicesService,
    converters,
    wsHandler,
    permissionsService,
  );
  services.scaloraService.initClasses(
    config,
    devicesService,
    converters,
    dataHandler,
    wsHandler,
    login,
  );
  services.pvnSyncStateService.initClasses(config, converters, dataHandler);
  lifeIdService.initClasses(dataHandler, wsHandler, config, converters);
  pvnSettingsService.initClasses(config, dataHandler, devicesService);
  services.velmoraSettingsService.initClasses(config, dataHandler, devicesService);
  services.calfArchiveService.initClasses(dataHandler, converters);
  services.calfListService.initClasses(config, converters, devicesService, wsHandler, dataHandler);
  filterService.initClasses(config, wsHandler, converters, dataHandler);
  services.lumoraSettingsService.initClasses(config, dataHandler, devicesService);
  services.lumoraProcessService.initClasses(config, dataHandler, devicesService, converters);
}
