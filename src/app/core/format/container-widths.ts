/** Tells tables and selections how wide their container is whenever the layout has changed. */

interface Listener {
  callback: (width: number) => void;
  document: Document;
  container_id: string;
}

const interval = 50;
const runs = 20;

export class ContainerWidths {
  private readonly listeners = new Map<string, Listener>();
  private nextId = 1;
  private remaining = 0;

  register(listener: Listener): string {
    const id = String(this.nextId++);
    this.listeners.set(id, listener);
    return id;
  }

  unregister(id: string): void {
    this.listeners.delete(id);
  }

  measure(id: string): void {
    const listener = this.listeners.get(id);
    const width = listener?.document.getElementById(listener.container_id)?.offsetWidth;
    if (width) listener?.callback(width);
  }

  measureAll(): void {
    for (const id of this.listeners.keys()) this.measure(id);
  }

  /** Menus and filters take a while to settle, so the widths are followed for a second. */
  follow(): void {
    const isRunning = this.remaining > 0;
    this.remaining = runs;
    if (isRunning) return;
    const timer = setInterval(() => {
      if (--this.remaining === 0) clearInterval(timer);
      this.measureAll();
    }, interval);
  }
}
