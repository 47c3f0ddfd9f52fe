import {
  DestroyRef,
  Directive,
  effect,
  ElementRef,
  inject,
  input,
  type OnInit,
} from '@angular/core';
import { cursorHeight, progressOf, rowAt, type ScrollPosition } from './scroll-bar';
import type { ScrollSettings } from './scroll-settings';

/** A drag asks for a new place this often at most, in ms. */
const dragInterval = 50;

/** The scroll bar of a long list, at the right inside the element that shows it. */
@Directive({ selector: '[scrollBar]' })
export class ScrollBarDirective implements OnInit {
  readonly scrollSettings = input.required<ScrollSettings<never>>();
  readonly scrollCursorColor = input('#3C85C9');
  readonly scrollCursorColorHover = input('#003977');
  readonly scrollBarColor = input('#E7EAEC');

  private readonly track = document.createElement('div');
  private readonly cursor = document.createElement('div');
  private position?: ScrollPosition;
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
    effect(() => {
      track.style.setProperty('--track', this.scrollBarColor());
      track.style.setProperty('--cursor', this.scrollCursorColor());
      track.style.setProperty('--cursor-hover', this.scrollCursorColorHover());
    });
  }

  ngOnInit(): void {
    this.scrollSettings().updateScrollbar = (position) => this.updateScrollbar(position);
  }

  /** The cursor follows the list, also while it is held. */
  private updateScrollbar(position?: ScrollPosition): void {
    this.position = position;
    this.track.toggleAttribute('hidden', !position);
    if (!position) return;
    const height = cursorHeight(position);
    // In whole px it stands still for most of the steps through a long list.
    const top = Math.round((position.area - height) * progressOf(position));
    const { style } = this.cursor;
    style.height = `${height}px`;
    style.transform = `translateY(${top}px)`;
  }

  /** Beside the cursor, the mouse leads to the place that it points at; a finger moves the rows. */
  private press(event: PointerEvent): void {
    const isHeld = event.target === this.cursor;
    if (!isHeld && event.pointerType !== 'mouse') return;
    event.preventDefault();
    this.track.setPointerCapture(event.pointerId);
    const { top, height } = this.cursor.getBoundingClientRect();
    this.grip = isHeld ? event.clientY - top : height;
    if (!isHeld) this.drag(event);
    if (!isHeld) this.grip = undefined;
  }

  private drag({ clientY }: PointerEvent): void {
    if (this.grip === undefined || !this.position) return;
    const { top } = this.track.getBoundingClientRect();
    this.wanted = rowAt(clientY - top - this.grip, this.position);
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
