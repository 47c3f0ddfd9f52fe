/** What the services need of the page address and the router; the shell supplies it. */

export type PageParams = Record<string, string>;

export interface PageRouter {
  /** Path and query of the page shown, such as "/app-calf-list?feeder=3". */
  address(): string;
  /** The whole address that the app was opened with, before any navigation. */
  startAddress(): string;
  /** True for a path of the route table. */
  knows(path: string): boolean;
  /** Replaces the browser's entry; true when the page was opened, false when a guard refused. */
  open(segments: readonly string[], params?: PageParams): Promise<boolean>;
  /** Called with path and query after every completed navigation, the browser's own included. */
  onNavigated(callback: (address: string) => void): void;
  /** Takes a parameter out of the address without navigating. */
  dropParam(name: string): void;
  /** Loads the whole page anew. */
  reload(): void;
}
