import type { Config } from '../../core/app/config';
import type { PermissionsService } from '../../core/app/permissions-service';
import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';
import type { DevicesService } from '../../core/store/devices-service';
import type { WsHandler } from '../../core/transport/ws-handler';

/** The calendar of taxi processes and notes. */
export class CalendarService {
  protected config?: Config;
  protected dataHandler?: DataHandler;
  protected devicesService?: DevicesService;
  protected converters?: Converters;
  protected wsHandler?: WsHandler;
  protected permissionsService?: PermissionsService;

  initClasses(
    config: Config,
    dataHandler: DataHandler,
    devicesService: DevicesService,
    converters: Converters,
    wsHandler: WsHandler,
    permissionsService: PermissionsService,
  ): void {
    this.config = config;
    this.dataHandler = dataHandler;
    this.devicesService = devicesService;
    this.converters = converters;
    this.wsHandler = wsHandler;
    this.permissionsService = permissionsService;
  }
}
