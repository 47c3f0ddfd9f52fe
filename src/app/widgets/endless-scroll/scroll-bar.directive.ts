import { computed, DestroyRef, Directive, effect, ElementRef, inject, input } from '@angular/core';
import { cursorHeight, progressOf, rowAt } from './scroll-bar';
import type { ScrollSettings } from './scroll-settings';

/** A drag asks for a new place this often at most, in ms. */
const dragInterval = 50;

/** The scroll bar of a long list, at the right inside the element that shows it. */
@Directive({ selector: '[scrollBar]' })
export class ScrollBarDirective {
  readonly scrollSettings = input.required<ScrollSettings<never>>();
  readonly scrollCursorColor = input('#3C85C9');
  readonly scrollCursorColorHover = input('#003977');
  readonly scrollBarColor = input('#E7EAEC');

  private readonly track = document.createElement('div');
  private readonly cursor = document.createElement('div');
  private readonly position = computed(() => {
    const settings = this.scrollSettings();
    return {
      rows: settings.maxScrollIndex(),
      capacity: settings.visibleElementsCount(),
      first: settings.currentScrollMinIndex(),
      last: settings.currentScrollMaxIndex(),
    };
  });
  private readonly height = computed(() =>
    cursorHeight(this.scrollSettings().areaHeight(), this.position()),
  );
  /** Px between the top of the cursor and the pointer that holds it. */
  private grip?: number;
  private wanted?: number;
  private pause?: ReturnType<typeof setTimeout>;

  constructor() {
    const { track, cursor } = this;
    track.className = 'scroll-track';
    cursor.className = 'scroll-cursor';
    track.ariaHidden = 'true';
    track.append(cursor);
    const area = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    area.append(track);
    // The rows keep clear of it.
    area.style.setProperty('--scroll-bar', '20px');
    track.addEventListener('pointerdown', (event) => this.press(event));
    track.addEventListener('pointermove', (event) => this.drag(event));
    for (const end of ['pointerup', 'pointercancel'] as const) {
      track.addEventListener(end, () => (this.grip = undefined));
    }
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.pause);
      track.remove();
    });
    effect(() => this.paint());
    effect(() => {
      track.style.setProperty('--track', this.scrollBarColor());
      track.style.setProperty('--cursor', this.scrollCursorColor());
      track.style.setProperty('--cursor-hover', this.scrollCursorColorHover());
    });
  }

  /** The cursor follows the list, also while it is held. */
  private paint(): void {
    const settings = this.scrollSettings();
    const free = settings.areaHeight() - this.height();
    this.track.hidden = !settings.isScrollable();
    this.cursor.style.height = `${this.height()}px`;
    this.cursor.style.transform = `translateY(${free * progressOf(this.position())}px)`;
  }

  /** Beside the cursor, a press leads to the place that it points at. */
  private press(event: PointerEvent): void {
    event.preventDefault();
    this.track.setPointerCapture(event.pointerId);
    const isHeld = event.target === this.cursor;
    const { top } = this.cursor.getBoundingClientRect();
    this.grip = isHeld ? event.clientY - top : this.height();
    if (!isHeld) this.drag(event);
    if (!isHeld) this.grip = undefined;
  }

  private drag({ clientY }: PointerEvent): void {
    if (this.grip === undefined) return;
    const { top, height } = this.track.getBoundingClientRect();
    this.wanted = rowAt(clientY - top - this.grip, height, this.height(), this.position().rows);
    if (this.pause === undefined) this.follow();
  }

  /** Goes where the cursor was last drawn to, and looks again after a while. */
  private follow(): void {
    if (this.wanted === undefined) {
      this.pause = undefined;
      return;
    }
    this.scrollSettings().scrollToIndex(this.wanted);
    this.wanted = undefined;
    this.pause = setTimeout(() => this.follow(), dragInterval);
  }
}
