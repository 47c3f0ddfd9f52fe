/** Writes a large record for the next start once for all its changes, when the most urgent is due. */
export class LazyWrite {
  private timer?: ReturnType<typeof setTimeout>;
  private due = Infinity;

  constructor(private readonly write: () => void) {}

  /** `delay`: how many milliseconds of changes a crash may cost. */
  within(delay: number): void {
    const due = Date.now() + delay;
    if (due >= this.due) return;
    this.cancel();
    this.due = due;
    this.timer = setTimeout(() => this.now(), delay);
  }

  now(): void {
    this.cancel();
    this.write();
  }

  /** Writes what still waits, if anything does. */
  flush(): void {
    if (this.timer) this.now();
  }

  cancel(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
    this.due = Infinity;
  }
}
