/** Builds every service that the start-up wires; all others are provided where they are needed. */
import { AccordionService } from './core/window/accordion-service';
import { CanDeactiveService } from './core/editing/can-deactive-service';
import { Config } from './core/app/config';
import { ElectronService } from './core/window/electron-service';
import { LoginService } from './core/session/login-service';
import type { PageRouter } from './core/window/page-router';
import { PermissionsService } from './core/session/permissions-service';
import { StorageService } from './core/storage/storage-service';
import { VelmoraSettingsService } from './core/store/velmora-settings-service';
import { Converters } from './core/format/converters';
import { Enums } from './core/format/enums';
import { LifeIdService } from './core/format/life-id-service';
import { DataHandler } from './core/store/data-handler';
import { DevicesService } from './core/store/devices-service';
import { NotificationService } from './core/store/notification-service';
import { WebsocketService } from './core/transport/websocket-service';
import { WsHandler } from './core/transport/ws-handler';
import { PvnBoxesArchiveService } from './areas/boxes/boxes-archive-service';
import { BoxesListService } from './areas/boxes/boxes-list-service';
import { PvnProcessService } from './areas/taxis/process-service';
import { PvnSyncStateService } from './areas/taxis/sync-state-service';
import { ScaloraService } from './areas/weighing/scalora-service';
import type { BuildSettings } from './platform/build-settings';
import type { Platform } from './platform/platform';
import { FilterService } from './widgets/filters/filter-service';

export interface Services {
  readonly settings: BuildSettings;
  readonly platform: Platform;
  readonly canDeactive: CanDeactiveService;
  readonly dataHandler: DataHandler;
  readonly config: Config;
  readonly storage: StorageService;
  readonly permissionsService: PermissionsService;
  readonly websocket: WebsocketService;
  readonly wsHandler: WsHandler;
  readonly notifications: NotificationService;
  readonly devicesService: DevicesService;
  readonly accordionService: AccordionService;
  readonly converters: Converters;
  readonly enums: Enums;
  readonly electronService: ElectronService;
  readonly login: LoginService;
  readonly lifeIdService: LifeIdService;
  readonly velmoraSettingsService: VelmoraSettingsService;
  readonly boxesListService: BoxesListService;
  readonly pvnBoxesArchiveService: PvnBoxesArchiveService;
  readonly pvnProcessService: PvnProcessService;
  readonly pvnSyncStateService: PvnSyncStateService;
  readonly scaloraService: ScaloraService;
  readonly filterService: FilterService;
}

/** Every service is built once, without its collaborators; `Config` then wires them all. */
export function buildServices(
  platform: Platform,
  settings: BuildSettings,
  router: PageRouter,
): Services {
  const canDeactive = new CanDeactiveService();
  const websocket = new WebsocketService(platform, settings);
  const services: Services = {
    settings,
    platform,
    canDeactive,
    dataHandler: new DataHandler(platform),
    config: new Config(platform, settings, router, () => services),
    storage: new StorageService(platform, settings),
    permissionsService: new PermissionsService(settings),
    websocket,
    wsHandler: new WsHandler(websocket, settings),
    notifications: new NotificationService(),
    devicesService: new DevicesService(),
    accordionService: new AccordionService(),
    converters: new Converters(platform),
    enums: new Enums(),
    electronService: new ElectronService(platform),
    login: new LoginService(platform, router, canDeactive),
    lifeIdService: new LifeIdService(),
    velmoraSettingsService: new VelmoraSettingsService(),
    boxesListService: new BoxesListService(),
    pvnBoxesArchiveService: new PvnBoxesArchiveService(),
    pvnProcessService: new PvnProcessService(),
    pvnSyncStateService: new PvnSyncStateService(),
    scaloraService: new ScaloraService(),
    filterService: new FilterService(),
  };
  return services;
}
