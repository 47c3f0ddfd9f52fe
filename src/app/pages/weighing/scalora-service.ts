import type { Config } from '../../core/app/config';
import type { LoginService } from '../../core/app/login-service';
import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';
import type { DevicesService } from '../../core/store/devices-service';
import type { WsHandler } from '../../core/transport/ws-handler';

/** The weighings of the scales. */
export class ScaloraService {
  protected config?: Config;
  protected devicesService?: DevicesService;
  protected converters?: Converters;
  protected dataHandler?: DataHandler;
  protected wsHandler?: WsHandler;
  protected login?: LoginService;

  initClasses(
    config: Config,
    devicesService: DevicesService,
    converters: Converters,
    dataHandler: DataHandler,
    wsHandler: WsHandler,
    login: LoginService,
  ): void {
    this.config = config;
    this.devicesService = devicesService;
    this.converters = converters;
    this.dataHandler = dataHandler;
    this.wsHandler = wsHandler;
    this.login = login;
  }
}
