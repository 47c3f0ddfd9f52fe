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

  private isGoingBack = false;

  constructor(
    private readonly router: PageRouter,
    private readonly post: <State extends BusState>(state: State, ...data: BusData<State>) => void,
  ) {
    this.readAddress(router.address());
    router.onNavigated((address, isStep) => {
      this.readAddress(address);
      if (isStep) this.follow();
    });
  }

  readAddress(address: string): void {
    const { pathname, searchParams } = new URL(address, 'http://app');
    this.current_page.set(pathname.split('/').slice(1));
    this.current_params.set(Object.fromEntries(searchParams));
  }

  /**
   * Settles with false when the page shown kept the user. From a `newStart` nobody steps back: the
   * time before a login is over.
   */
  async navigate(
    page: string | string[],
    noHistory: boolean,
    params: PageParams,
    newStart = false,
  ): Promise<boolean> {
    const segments = [page].flat();
    const before = this.current_page().join('/');
    const isSamePage = nameOf(segments) === before;
    const isShown = isSamePage && !newStart && areEqual(params, this.current_params());
    if (isSamePage) this.post('EVENT_ENTERING_CURRENT_OPEN_PAGE');
    const replaced = newStart ? 'all' : noHistory ? 'page' : undefined;
    if (!(await this.router.open(segments, params, replaced))) return false;
    if (!noHistory && !isShown) {
      this.pages.update((pages) => {
        // The first page was opened by its address.
        const way = newStart ? [] : pages.length > 0 || !before ? pages : [before];
        return [...way, segments.join('/')].slice(-longestHistory);
      });
    }
    this.post('NAVIGATE_TO_PAGE', page);
    return true;
  }

  previousPage(): void {
    if (this.isGoingBack || this.pages().length < 2) return;
    this.isGoingBack = true;
    void this.router.back().then(() => (this.isGoingBack = false));
  }

  /** The browser went back or forward by itself: the way is as long as up to that page. */
  private follow(): void {
    const name = this.current_page().join('/');
    this.pages.update((pages) => {
      const index = pages.slice(0, -1).findLastIndex((page) => nameOf([page]) === name);
      return index < 0 ? [...pages, name] : pages.slice(0, index + 1);
    });
    this.post('NAVIGATE_TO_PAGE', this.pages().at(-1) ?? name);
  }
}

function nameOf(segments: readonly string[]): string {
  return segments.join('/').replace(/^\//, '');
}

function areEqual(one: PageParams, other: PageParams): boolean {
  const text = (params: PageParams) => new URLSearchParams(params).toString();
  return text(one) === text(other);
}
