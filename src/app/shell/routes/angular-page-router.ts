import { NavigationEnd, type Router } from '@angular/router';
import type { PageParams, PageRouter } from '../../core/app/page-router';
import { pages } from './pages';

/** The page router of the services, over Angular's, which exists only after them. */
export class AngularPageRouter implements PageRouter {
  private readonly start = location.href;
  private readonly listeners: ((address: string) => void)[] = [];
  private router?: Router;

  connect(router: Router): void {
    this.router = router;
    router.events.subscribe((event) => {
      if (!(event instanceof NavigationEnd)) return;
      this.listeners.forEach((listener) => listener(event.urlAfterRedirects));
    });
  }

  address(): string {
    return `/${location.href.slice(document.baseURI.length).split('#')[0]}`;
  }

  startAddress(): string {
    return this.start;
  }

  knows(path: string): boolean {
    const name = path.replace(/^\//, '');
    return pages.some((page) => page.path === name);
  }

  async open(segments: readonly string[], params?: PageParams): Promise<boolean> {
    const opened = await this.router?.navigate([...segments], {
      queryParams: params,
      replaceUrl: true,
    });
    // Null: the page is shown already.
    return opened !== false;
  }

  onNavigated(callback: (address: string) => void): void {
    this.listeners.push(callback);
  }

  dropParam(name: string): void {
    const url = new URL(location.href);
    url.searchParams.delete(name);
    history.replaceState(history.state, '', url);
  }

  reload(): void {
    location.reload();
  }
}
