import type { Config } from '../../core/app/config';
import type { Converters } from '../../core/format/converters';
import type { LifeIdService } from '../../core/format/life-id-service';
import type { DataHandler } from '../../core/store/data-handler';
import type { DevicesService } from '../../core/store/devices-service';
import type { FilterService } from '../../widgets/filters/filter-service';
import type { PvnSettingsService } from '../settings/pvn-settings-service';

/** The calf boxes served by the milk taxis. */
export class BoxesListService {
  protected config?: Config;
  protected dataHandler?: DataHandler;
  protected devicesService?: DevicesService;
  protected converters?: Converters;
  protected pvnSettingsService?: PvnSettingsService;
  protected filterService?: FilterService;
  protected lifeIdService?: LifeIdService;

  initClasses(
    config: Config,
    dataHandler: DataHandler,
    devicesService: DevicesService,
    converters: Converters,
    pvnSettingsService: PvnSettingsService,
    filterService: FilterService,
    lifeIdService: LifeIdService,
  ): void {
    this.config = config;
    this.dataHandler = dataHandler;
    this.devicesService = devicesService;
    this.converters = converters;
    this.pvnSettingsService = pvnSettingsService;
    this.filterService = filterService;
    this.lifeIdService = lifeIdService;
  }
}
