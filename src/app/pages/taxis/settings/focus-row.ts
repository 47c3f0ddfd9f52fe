import { afterNextRender, ElementRef, inject, Injector } from '@angular/core';

/** The keyboard goes on where an edit has ended: at the first of these that is there by then. */
export function injectFocus(): (...selectors: readonly string[]) => void {
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const injector = inject(Injector);
  return (...selectors) => {
    const read = () =>
      selectors
        .map((selector) => element.querySelector<HTMLElement>(selector))
        .find((target) => target !== null)
        ?.focus({ preventScroll: true });
    afterNextRender({ read }, { injector });
  };
}

/** For tables: it goes on in the row at this place, whatever stands there by then. */
export function injectRowFocus(): (place: number) => void {
  const focus = injectFocus();
  return (place) =>
    focus(`tbody tr:nth-child(${place + 1}) button`, 'tbody tr:last-child button', '.add button');
}
