/** Opens pages by name and remembers the way back. Both follow only when a page was really opened. */
import { signal } from '@angular/core';
import type { BusData, BusState } from '../store/bus-messages';
import type { PageParams, PageRouter } from './page-router';

const longestHistory = 20;

export class PageHistory {
  /** Names of the pages opened, oldest first. */
  readonly pages = signal<readonly string[]>([]);
  /** Path segments of the address shown. */
  readonly current_page = signal<string[]>([]);
  readonly current_params = signal<PageParams>({});

  constructor(
    private readonly router: PageRouter,
    private readonly post: <State extends BusState>(state: State, ...data: BusData<State>) => void,
  ) {
    this.readAddress(router.address());
    router.onNavigated((address) => this.readAddress(address));
  }

  readAddress(address: string): void {
    const { pathname, searchParams } = new URL(address, 'http://app');
    this.current_page.set(pathname.split('/').slice(1));
    this.current_params.set(Object.fromEntries(searchParams));
  }

  /** Settles with false when the page shown kept the user. */
  navigate(page: string | string[], noHistory: boolean, params: PageParams): Promise<boolean> {
    const name = [page].flat().join('/');
    return this.open(page, params, (pages) =>
      noHistory ? pages : [...pages, name].slice(-longestHistory),
    );
  }

  previousPage(): void {
    const remaining = this.pages().slice(0, -1);
    const page = remaining.at(-1);
    // Two quick steps back both lead to this page, and leave the same pages behind.
    if (page !== undefined) void this.open(page, {}, () => remaining);
  }

  private async open(
    page: string | string[],
    params: PageParams,
    remember: (pages: readonly string[]) => readonly string[],
  ): Promise<boolean> {
    const segments = [page].flat();
    if (segments.join('/').replace(/^\//, '') === this.current_page().join('/')) {
      this.post('EVENT_ENTERING_CURRENT_OPEN_PAGE');
    }
    if (!(await this.router.open(segments, params))) return false;
    this.pages.update(remember);
    this.post('NAVIGATE_TO_PAGE', page);
    return true;
  }
}
