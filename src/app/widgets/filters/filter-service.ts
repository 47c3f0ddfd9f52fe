import type { Services } from '../../services';

/** The named filters of the list pages, kept on the farm server. */
export class FilterService {
  /** As the server sent them; nothing until the first reply. */
  saved_filters: unknown;

  initClasses({ config, wsHandler }: Pick<Services, 'config' | 'wsHandler'>): void {
    const token = wsHandler.sendWithResponse({ cmd: 'GET_FILTER_SETTINGS' }, (reply) => {
      if (reply?.data !== undefined) this.saved_filters = reply.data;
    });
    config.setLoadingScreen({ token });
  }
}
