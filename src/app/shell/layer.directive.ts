import { afterRenderEffect, Directive, ElementRef, inject, input } from '@angular/core';

/**
 * One layer of the window. While another lies over it nothing in it can be reached, by pointer,
 * keyboard or screen reader; once it is on top again it gets its focus back.
 */
@Directive({ selector: '[appLayer]', host: { class: 'layer' } })
export class LayerDirective {
  readonly covered = input.required<boolean>({ alias: 'appLayer' });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private focused?: HTMLElement;

  constructor() {
    afterRenderEffect({
      // All layers do this before the topmost takes the focus.
      write: () => {
        const covered = this.covered();
        if (covered && !this.element.inert) {
          const active = document.activeElement;
          this.focused =
            active instanceof HTMLElement && this.element.contains(active) ? active : undefined;
        }
        this.element.inert = covered;
      },
      mixedReadWrite: () => {
        if (this.covered()) return;
        const dialog = this.element.querySelector<HTMLElement>('[role=dialog]');
        (this.focused ?? dialog)?.focus({ preventScroll: true });
      },
    });
  }

  /** Gives the focus to something in this layer, as soon as nothing covers it. */
  takeFocus(element: HTMLElement): void {
    this.focused = element;
    element.focus({ preventScroll: true });
  }
}
