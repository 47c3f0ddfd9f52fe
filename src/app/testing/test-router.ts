/** A router without pages: every known path opens, and the address is a text. */
import type { PageParams, PageRouter, Replaced } from '../core/window/page-router';

export class TestRouter implements PageRouter {
  /** Paths that a guard refuses. */
  readonly refused = new Set<string>();
  private readonly listeners: ((address: string, isStep: boolean) => void)[] = [];
  private entries: string[];

  constructor(private readonly start = '/') {
    this.entries = [start];
  }

  address = () => this.entries.at(-1) ?? '';
  startAddress = () => `http://farm.local${this.start}`;
  knows = (path: string) => /^\/?(app-|sop$|product_dsgvo$)/.test(path);
  onNavigated = (callback: (address: string, isStep: boolean) => void) =>
    void this.listeners.push(callback);
  reload = () => undefined;

  open(
    segments: readonly string[],
    params: PageParams = {},
    replaces?: Replaced,
  ): Promise<boolean> {
    const path = segments.join('/').replace(/^\/?/, '/');
    if (this.refused.has(path)) return Promise.resolve(false);
    const query = new URLSearchParams(params).toString();
    const address = query ? `${path}?${query}` : path;
    if (address !== this.address() || replaces) {
      const kept = { page: this.entries.slice(0, -1), all: [] };
      this.entries = [...(replaces ? kept[replaces] : this.entries), address];
    }
    return this.tell(false);
  }

  back(): Promise<unknown> {
    const [before = ''] = this.entries.slice(-2, -1);
    if (this.refused.has(before.split('?')[0] ?? '')) return Promise.resolve();
    this.entries = this.entries.slice(0, -1);
    return this.tell(true);
  }

  private async tell(isStep: boolean): Promise<boolean> {
    await Promise.resolve();
    this.listeners.forEach((listener) => listener(this.address(), isStep));
    return true;
  }

  dropParam(name: string): void {
    const url = new URL(this.address(), 'http://farm.local');
    url.searchParams.delete(name);
    this.entries = [...this.entries.slice(0, -1), url.pathname + url.search];
  }
}
