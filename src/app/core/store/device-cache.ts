/** Writes the device tree for the next start: a burst of changes once, not after each message. */
export class DeviceCache {
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly write: () => void) {}

  soon(): void {
    this.timer ??= setTimeout(() => this.now(), 1000);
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
  }
}
