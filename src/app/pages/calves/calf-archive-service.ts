import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';

/** The archive of calves: its columns and rows. */
export class CalfArchiveService {
  protected dataHandler?: DataHandler;
  protected converters?: Converters;

  initClasses(dataHandler: DataHandler, converters: Converters): void {
    this.dataHandler = dataHandler;
    this.converters = converters;
  }
}
