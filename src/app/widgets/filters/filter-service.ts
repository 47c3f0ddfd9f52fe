import type { Config } from '../../core/app/config';
import type { Converters } from '../../core/format/converters';
import type { DataHandler } from '../../core/store/data-handler';
import type { WsHandler } from '../../core/transport/ws-handler';

/** The named filters of the list pages, kept on the farm server. */
export class FilterService {
  protected dataHandler?: DataHandler;
  protected converters?: Converters;
  /** As the server sent them; nothing until the first reply. */
  saved_filters: unknown;

  initClasses(
    config: Config,
    wsHandler: WsHandler,
    converters: Converters,
    dataHandler: DataHandler,
  ): void {
    this.converters = converters;
    this.dataHandler = dataHandler;
    const token = wsHandler.sendWithResponse({ cmd: 'GET_FILTER_SETTINGS' }, (reply) => {
      if (reply?.data !== undefined) this.saved_filters = reply.data;
    });
    config.setLoadingScreen({ token });
  }
}
