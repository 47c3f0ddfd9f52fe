/**
 * Stands in for the browser's layout, which tests lack: every element is as large as a page on a
 * laptop, and the rows of long lists have their least height.
 */
import { onTestFinished, vi } from 'vitest';

const page = { inlineSize: 1000, blockSize: 600 };

class FakeResizeObserver implements ResizeObserver {
  constructor(private readonly callback: ResizeObserverCallback) {}

  observe(target: Element): void {
    const isRow = target instanceof HTMLElement && target.style.position === 'absolute';
    const size = isRow ? { ...page, blockSize: 50 } : page;
    const entry = { target, borderBoxSize: [size] } as unknown as ResizeObserverEntry;
    queueMicrotask(() => this.callback([entry], this));
  }

  unobserve = () => undefined;
  disconnect = () => undefined;
}

const observers = new Set<FakeIntersectionObserver>();

/** Everything touches the view. How much of it is seen tells `lookAt`. */
class FakeIntersectionObserver {
  private readonly targets = new Set<Element>();

  constructor(private readonly callback: IntersectionObserverCallback) {
    observers.add(this);
  }

  observe(target: Element): void {
    this.targets.add(target);
    queueMicrotask(() => this.tell([target], 0));
  }

  disconnect(): void {
    observers.delete(this);
  }

  lookAt(target: Element): void {
    if (!this.targets.has(target)) return;
    const others = [...this.targets].filter((other) => other !== target);
    this.tell(others, 0);
    this.tell([target], 1);
  }

  private tell(targets: readonly Element[], intersectionRatio: number): void {
    const entries = targets.map((target) => ({ target, isIntersecting: true, intersectionRatio }));
    this.callback(entries as IntersectionObserverEntry[], this as unknown as IntersectionObserver);
  }
}

/** Of all that is watched together with this element, it alone is seen whole. */
export function lookAt(target: Element): void {
  for (const observer of observers) observer.lookAt(target);
}

export function fakeLayout(): void {
  // The document of tests opens no dialogs: their content is there as soon as it is drawn.
  Object.assign(HTMLDialogElement.prototype, {
    showModal: () => undefined,
    close(this: HTMLDialogElement) {
      this.dispatchEvent(new Event('close'));
    },
  });
  // Nothing is higher than its room.
  HTMLElement.prototype.scrollTo = () => undefined;
  HTMLElement.prototype.scrollIntoView = () => undefined;
  HTMLElement.prototype.animate = () => undefined as never;
  vi.stubGlobal('ResizeObserver', FakeResizeObserver);
  vi.stubGlobal('IntersectionObserver', FakeIntersectionObserver);
  // Whoever draws or measures on one does without.
  const canvas = vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  const width = vi
    .spyOn(HTMLElement.prototype, 'offsetWidth', 'get')
    .mockReturnValue(page.inlineSize);
  onTestFinished(() => {
    vi.unstubAllGlobals();
    width.mockRestore();
    canvas.mockRestore();
  });
}
