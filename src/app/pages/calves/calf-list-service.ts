/*
 * Holds five services for use by the class and its subclasses. They come through initClasses and
 * not through a constructor, so each field is undefined until that call, and code that reads them
 * has to allow for it.
 */
import type { Config } from '../../core/app/config';
import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';
import type { DevicesService } from '../../core/store/devices-service';
import type { WsHandler } from '../../core/transport/ws-handler';

/** The calf list: its columns by the equipment of the feeders. */
export class CalfListService {
  protected config?: Config;
  protected converters?: Converters;
  protected devicesService?: DevicesService;
  protected wsHandler?: WsHandler;
  protected dataHandler?: DataHandler;

  /**
   * Calling it again replaces all five references.
   */
  initClasses(
    config: Config,
    converters: Converters,
    devicesService: DevicesService,
    wsHandler: WsHandler,
    dataHandler: DataHandler,
  ): void {
    this.config = config;
    this.converters = converters;
    this.devicesService = devicesService;
    this.wsHandler = wsHandler;
    this.dataHandler = dataHandler;
  }
}
