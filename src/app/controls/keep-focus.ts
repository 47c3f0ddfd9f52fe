import { afterRenderEffect, effect, ElementRef, inject } from '@angular/core';

/**
 * For lists whose rows change: the keyboard stays with its entry. What changes its place is taken out for a
 * moment, and loses the focus. When its button has gone, it goes on at the first one of that row, and without
 * the row at what `instead` finds.
 */
export function keepFocus(rows: () => unknown, instead = 'li button'): void {
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  let focused: HTMLElement | undefined;
  let row: Element | null = null;
  // It runs before the rows are drawn anew.
  effect(() => {
    rows();
    const active = document.activeElement;
    focused = active instanceof HTMLElement && element.contains(active) ? active : undefined;
    row = active?.closest('li') ?? null;
  });
  afterRenderEffect({
    write: () => {
      rows();
      if (!focused || focused === document.activeElement) return;
      [focused, row?.querySelector('button'), element.querySelector<HTMLElement>(instead)]
        .find((target) => target?.isConnected)
        ?.focus({ preventScroll: true });
    },
  });
}
