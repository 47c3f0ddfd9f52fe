/** What the bench does to each list that it measures; the list's page puts it onto the window. */
export interface Lever {
  /** Goes one row further. */
  step(): void;
  /** By age, in turn ascending and descending. */
  sort(): void;
  /** Keeps the calves that are older than so many days. */
  filter(age: number): void;
}

declare global {
  interface Window {
    lever?: Lever;
  }
}
