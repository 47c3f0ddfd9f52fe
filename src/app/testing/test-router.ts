/** A router without pages: every known path opens, and the address is a text. */
import type { PageParams, PageRouter } from '../core/app/page-router';

export class TestRouter implements PageRouter {
  /** Paths that a guard refuses. */
  readonly refused = new Set<string>();
  private readonly listeners: ((address: string) => void)[] = [];

  private current: string;

  constructor(private readonly start = '/') {
    this.current = start;
  }

  address = () => this.current;
  startAddress = () => `http://farm.local${this.start}`;
  knows = (path: string) => /^\/?(app-|sop$|product_dsgvo$)/.test(path);
  onNavigated = (callback: (address: string) => void) => void this.listeners.push(callback);
  reload = () => undefined;

  open(segments: readonly string[], params: PageParams = {}): Promise<boolean> {
    const path = segments.join('/').replace(/^\/?/, '/');
    if (this.refused.has(path)) return Promise.resolve(false);
    const query = new URLSearchParams(params).toString();
    this.current = query ? `${path}?${query}` : path;
    return Promise.resolve().then(() => {
      this.listeners.forEach((listener) => listener(this.current));
      return true;
    });
  }

  dropParam(name: string): void {
    const url = new URL(this.current, 'http://farm.local');
    url.searchParams.delete(name);
    this.current = url.pathname + url.search;
  }
}
