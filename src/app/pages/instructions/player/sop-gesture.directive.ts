import { Directive, ElementRef, inject, input, output } from '@angular/core';

const patience = 250;
/** Less is a hand that trembles. */
const push = 24;

interface Spot {
  readonly clientX: number;
  readonly clientY: number;
}

/**
 * Tells that somebody pushes on at the right end of what scrolls: with one touch, or one drag of the
 * mouse, that goes on for a moment after it has come to the end.
 */
@Directive({ selector: '[SopGesture]' })
export class SopGestureDirective {
  readonly active = input.required<boolean>({ alias: 'SopGesture' });
  readonly close = output<true>();

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private isHeld = false;
  /** Where and since when this touch is at the end. */
  private end?: Spot & { readonly time: number };

  constructor() {
    const on = <Name extends keyof HTMLElementEventMap>(
      names: readonly Name[],
      act: (event: HTMLElementEventMap[Name]) => void,
    ) => {
      // Scrolling waits for nobody.
      for (const name of names) this.element.addEventListener(name, act, { passive: true });
    };
    on(['touchstart', 'mousedown'], () => this.hold(true));
    on(['touchend', 'touchcancel', 'mouseup', 'mouseleave'], () => this.hold(false));
    on(['touchmove'], ({ touches }) => touches[0] && this.move(touches[0]));
    on(['mousemove'], (event) => this.move(event));
  }

  private hold(isHeld: boolean): void {
    this.isHeld = isHeld;
    this.end = undefined;
  }

  private move({ clientX, clientY }: Spot): void {
    const { scrollWidth, clientWidth, scrollLeft } = this.element;
    const isAtEnd = scrollWidth - clientWidth - scrollLeft <= 1;
    if (!this.active() || !this.isHeld || !isAtEnd) {
      this.end = undefined;
      return;
    }
    this.end ??= { clientX, clientY, time: performance.now() };
    const way = this.end.clientX - clientX;
    const isPush = way >= push && way > Math.abs(this.end.clientY - clientY);
    if (!isPush || performance.now() - this.end.time < patience) return;
    this.hold(false);
    this.close.emit(true);
  }
}
