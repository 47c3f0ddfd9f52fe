/** What the services need of the page address and the router; the shell supplies it. */

export type PageParams = Record<string, string>;

export type Replaced = 'page' | 'all';

export interface PageRouter {
  /** Path and query of the page shown, such as "/app-calf-list?feeder=3". */
  address(): string;
  /** The whole address that the app was opened with, before any navigation. */
  startAddress(): string;
  /** True for a path of the route table. */
  knows(path: string): boolean;
  /**
   * True when the page was opened, false when a guard refused. The pages before stay in the browser's
   * history, which its back button walks through, unless the new one replaces the last or all of them.
   */
  open(segments: readonly string[], params?: PageParams, replaces?: Replaced): Promise<boolean>;
  /** Like the browser's back button; settles when the page before is shown, or the user was kept. */
  back(): Promise<unknown>;
  /**
   * Called with path and query after every completed navigation, and whether it was a step through
   * the browser's history.
   */
  onNavigated(callback: (address: string, isStep: boolean) => void): void;
  /** Takes a parameter out of the address without navigating. */
  dropParam(name: string): void;
  /** Loads the whole page anew. */
  reload(): void;
}
