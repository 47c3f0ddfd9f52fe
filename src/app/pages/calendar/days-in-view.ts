import {
  afterRenderEffect,
  DestroyRef,
  ElementRef,
  inject,
  linkedSignal,
  type Signal,
} from '@angular/core';

/**
 * The ids of days whose entries are to be drawn: those in view, and what one scrolls to next. Ten milk
 * taxis fill a month with thousands of entries. Each other day has a `.later` of their height.
 */
export function injectDaysInView(month: () => unknown, days: () => unknown): Signal<Set<string>> {
  const element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  const seen = linkedSignal({ source: month, computation: () => new Set<string>() });
  let observer: IntersectionObserver | undefined;
  const take = (changes: readonly IntersectionObserverEntry[]) => {
    const ids = changes
      .filter(({ isIntersecting, target }) => isIntersecting && target.querySelector('.later'))
      .map(({ target }) => target.id);
    if (ids.length > 0) seen.update((seen) => new Set([...seen, ...ids]));
  };
  afterRenderEffect({
    read: () => {
      // Their heights may be others now.
      days();
      observer?.disconnect();
      const options = { root: element.closest('main'), rootMargin: '100% 0px' };
      observer = new IntersectionObserver(take, options);
      for (const day of element.querySelectorAll('.days > li')) observer.observe(day);
    },
  });
  inject(DestroyRef).onDestroy(() => observer?.disconnect());
  return seen;
}
