import type { Config } from '../../core/app/config';
import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';
import type { DevicesService } from '../../core/store/devices-service';

/** The processes of the hub. */
export class LumoraProcessService {
  protected config?: Config;
  protected dataHandler?: DataHandler;
  protected devicesService?: DevicesService;
  protected converters?: Converters;

  initClasses(
    config: Config,
    dataHandler: DataHandler,
    devicesService: DevicesService,
    converters: Converters,
  ): void {
    this.config = config;
    this.dataHandler = dataHandler;
    this.devicesService = devicesService;
    this.converters = converters;
  }
}
