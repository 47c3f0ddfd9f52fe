import type { Config } from '../../core/app/config';
import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';

/** Whether the milk taxis and the farm server hold the same data. */
export class PvnSyncStateService {
  protected config?: Config;
  protected converters?: Converters;
  protected dataHandler?: DataHandler;

  initClasses(config: Config, converters: Converters, dataHandler: DataHandler): void {
    this.config = config;
    this.converters = converters;
    this.dataHandler = dataHandler;
  }
}
