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

/** Everything is in view. */
class FakeIntersectionObserver {
  constructor(private readonly callback: IntersectionObserverCallback) {}

  observe(target: Element): void {
    const entry = { target, isIntersecting: true } as IntersectionObserverEntry;
    queueMicrotask(() => this.callback([entry], this as unknown as IntersectionObserver));
  }

  disconnect = () => undefined;
}

export function fakeLayout(): void {
  // Nothing is higher than its room.
  HTMLElement.prototype.scrollTo = () => undefined;
  HTMLElement.prototype.scrollIntoView = () => undefined;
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
