/** The size of the window and of the app's area in it, and who wants to know when it changes. */
import { computed, signal } from '@angular/core';
import type { Device } from '../../platform/platform';

export type SizeClass = 'xs' | 'sm' | 'md' | 'lg' | 'xl';
export type SizeListener = (width: number, height: number, sizeClass: SizeClass) => void;

const pollInterval = 200;
const listenerDelay = 300;

export function sizeClassOf(width: number): SizeClass {
  if (width >= 1200) return 'xl';
  if (width >= 992) return 'lg';
  if (width >= 768) return 'md';
  return width >= 576 ? 'sm' : 'xs';
}

export class WindowSize {
  readonly inner_width = signal(0);
  readonly inner_height = signal(0);
  readonly window_size = computed(() => sizeClassOf(this.inner_width()));
  readonly header_height = computed(() => (this.window_size() === 'xs' ? 58 : 76));
  /** A phone on its side has little height, and room beside what it shows. */
  readonly isOnSide = computed(() => this.inner_width() >= 576 && this.inner_height() < 480);
  readonly isMobile = computed(() => ['xs', 'sm'].includes(this.window_size()));

  readonly orientation_width = signal(0);
  readonly orientation_height = signal(0);
  readonly custom_orientation = computed(() =>
    this.orientation_width() > this.orientation_height() ? 'landscape' : 'portrait',
  );
  readonly top_ion_content = computed(() => (this.orientation_width() <= 576 ? 58 : 76));

  private readonly window_size_callbacks = new Set<SizeListener>();
  private window_size_timeout?: ReturnType<typeof setTimeout>;
  private poll?: ReturnType<typeof setInterval>;
  private looks = 0;

  /** Phones turn, split their screen and open keyboards without always telling. */
  watch(device: Device, ios: boolean, changed: () => void): void {
    const look = () => {
      const { width, height } = device.windowSize();
      // After a turn iOS gives the app's area its old size for a while.
      const isDue = ios ? this.looks % 10 === 0 : this.looks === 0;
      if (isDue) this.set(width, height);
      this.looks += 1;
      if (width === this.orientation_width() && height === this.orientation_height()) return;
      this.orientation_width.set(width);
      this.orientation_height.set(height);
      setTimeout(changed);
    };
    look();
    this.poll = setInterval(look, pollInterval);
  }

  stop(): void {
    clearInterval(this.poll);
    clearTimeout(this.window_size_timeout);
  }

  /** Listeners hear of a burst of changes once, with the last values. */
  set(width: number, height: number): void {
    this.inner_width.set(width);
    this.inner_height.set(height);
    this.window_size_timeout ??= setTimeout(() => {
      this.window_size_timeout = undefined;
      for (const listener of this.window_size_callbacks) {
        listener(this.inner_width(), this.inner_height(), this.window_size());
      }
    }, listenerDelay);
  }

  addListener(listener: SizeListener): void {
    this.window_size_callbacks.add(listener);
  }

  removeListener(listener: SizeListener): void {
    this.window_size_callbacks.delete(listener);
  }
}
