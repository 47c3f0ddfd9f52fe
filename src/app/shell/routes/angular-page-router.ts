import { effect } from '@angular/core';
import {
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationSkipped,
  NavigationStart,
  type Router,
} from '@angular/router';
import { filter, firstValueFrom } from 'rxjs';
import { inTime } from '../../core/in-time';
import type { PageParams, PageRouter, Replaced } from '../../core/window/page-router';
import type { StepBack } from '../step-back';
import { BrowserEntries, entryHere, patience } from './browser-entries';
import { pages } from './pages';

/** The page router of the services, over Angular's, which exists only after them. */
export class AngularPageRouter implements PageRouter {
  private readonly start = location.href;
  private readonly listeners: ((address: string, isStep: boolean) => void)[] = [];
  private readonly entries = new BrowserEntries();
  private router?: Router;

  /** Called where Angular injects. */
  connect(router: Router, stepBack: StepBack): void {
    const { entries } = this;
    entries.stepBack = () => stepBack.end();
    entries.isHeld = () => router.currentNavigation() === null && stepBack.isHeld();
    effect(() => entries.adjust());
    this.router = router;
    let isStep = false;
    router.events.subscribe((event) => {
      if (event instanceof NavigationStart) isStep = event.navigationTrigger === 'popstate';
      if (!(event instanceof NavigationEnd)) return;
      this.listeners.forEach((listener) => listener(event.urlAfterRedirects, isStep));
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

  async open(
    segments: readonly string[],
    params?: PageParams,
    replaces?: Replaced,
  ): Promise<boolean> {
    const before = replaces === 'all' ? 0 : entryHere().place;
    await this.entries.moveTo(before);
    const opened = await this.router?.navigate([...segments], {
      queryParams: params,
      replaceUrl: replaces !== undefined,
      state: { place: replaces ? before : before + 1 },
    });
    // Null: the page is shown already.
    return opened !== false;
  }

  async back(): Promise<unknown> {
    await this.entries.moveTo(entryHere().place);
    const ends = [NavigationEnd, NavigationCancel, NavigationError, NavigationSkipped];
    const hasEnded = (event: unknown) => ends.some((end) => event instanceof end);
    const settled = this.router && firstValueFrom(this.router.events.pipe(filter(hasEnded)));
    // Whoever turns the pages of a manual has entries of its frame before those of the app. Newer browsers
    // step over them, the others back in the frame: then the router has nothing to tell.
    const { navigation } = globalThis;
    if (navigation?.canGoBack) navigation.back();
    else history.back();
    return settled && inTime(settled, patience);
  }

  onNavigated(callback: (address: string, isStep: boolean) => void): void {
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
