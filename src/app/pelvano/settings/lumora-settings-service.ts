import type { Config } from '../../core/app/config';
import type { DataHandler } from '../../core/store/data-handler';
import type { DevicesService } from '../../core/store/devices-service';

/** The settings of the hub. */
export class LumoraSettingsService {
  protected config?: Config;
  protected dataHandler?: DataHandler;
  protected devicesService?: DevicesService;

  initClasses(config: Config, dataHandler: DataHandler, devicesService: DevicesService): void {
    this.config = config;
    this.dataHandler = dataHandler;
    this.devicesService = devicesService;
  }
}
