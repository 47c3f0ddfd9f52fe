type Timer = ReturnType<typeof setTimeout>;

/** Runs a task once for all requests within a delay. The first request starts the clock. */
export class Coalescer {
  private readonly running = new Map<string, Timer>();

  request(name: string, delay: number, task: () => void): void {
    if (this.running.has(name)) return;
    const timer = setTimeout(() => {
      if (this.running.get(name) === timer) this.running.delete(name);
      task();
    }, delay);
    this.running.set(name, timer);
  }

  /** What was asked for still comes; the next request starts a clock of its own. */
  forget(): void {
    this.running.clear();
  }

  /** What was asked for does not come any more. */
  cancel(): void {
    this.running.forEach((timer) => clearTimeout(timer));
    this.running.clear();
  }
}
