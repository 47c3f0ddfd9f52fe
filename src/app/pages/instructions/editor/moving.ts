import { afterNextRender, inject, Injector } from '@angular/core';

const slide = { duration: 250, easing: 'ease-out' };

const topOf = (element: Element) => element.getBoundingClientRect().top;

/**
 * Gives what changes the places of cards in a list that scrolls. The card that somebody moves stays where
 * it is on the screen, under the finger that moves it on, and keeps the focus. The others slide past.
 */
export function injectMoving() {
  const injector = inject(Injector);
  return (card: HTMLElement, room: HTMLElement, move: () => void): void => {
    const focused = document.activeElement as HTMLElement | null;
    const before = [...(card.parentElement?.children ?? [])].map(
      (element) => [element, topOf(element)] as const,
    );
    const place = topOf(card);
    move();

    function settle(): void {
      room.scrollTop += topOf(card) - place;
      // Whatever changes its place in the document loses the focus.
      if (card.contains(focused)) focused?.focus({ preventScroll: true });
      if (matchMedia('(prefers-reduced-motion: reduce)').matches) return;
      const ways = before.map(([element, top]) => [element, top - topOf(element)] as const);
      for (const [element, way] of ways) {
        if (way !== 0) element.animate({ translate: [`0 ${way}px`, '0 0'] }, slide);
      }
      card.animate({ zIndex: [1, 1], boxShadow: ['var(--shadow-high)', 'var(--shadow)'] }, slide);
    }
    afterNextRender({ mixedReadWrite: settle }, { injector });
  };
}
