/** The focus goes along with the user: from a row to the title of what it opens, and back. */
import { afterNextRender, ApplicationRef, ElementRef, inject } from '@angular/core';

/** For the constructor of a panel. */
export function focusTitle(): void {
  const panel = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  afterNextRender({ read: () => panel.querySelector('h2')?.focus({ preventScroll: true }) });
}

/** For who opens a panel, and closes it again. */
export function injectWayBack() {
  const { injector } = inject(ApplicationRef);
  let start: Element | null = null;
  return {
    begin: () => void (start = document.activeElement),
    end: () => {
      const target = start;
      start = null;
      if (!(target instanceof HTMLElement)) return;
      afterNextRender({ read: () => target.focus({ preventScroll: true }) }, { injector });
    },
  };
}
