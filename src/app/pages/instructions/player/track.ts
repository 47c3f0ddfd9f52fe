/** Cards one after the other, of which one is in view: where somebody is, and the way to another. */
import {
  afterRenderEffect,
  contentChildren,
  DestroyRef,
  Directive,
  ElementRef,
  inject,
  input,
  linkedSignal,
  signal,
} from '@angular/core';

/** So much of a card, or of the room for it, must be in view. */
const share = 0.75;
/** Whoever stays less has not read it. */
const readingTime = 1000;
/** So long a wheel is still before it counts as let go. */
const wheelPause = 150;
/** Px. Less are fingers that rest on a touchpad. */
const push = 24;
/** So long what was too little counts for the next turn of a slow wheel. */
const memory = 1000;

/** Whatever scrolls through the cards: `<div appSopTrack #track="track">`, with `track.css`. */
@Directive({ selector: '[appSopTrack]', exportAs: 'track' })
export class SopTrackDirective {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly cards = contentChildren(SopCardDirective, { descendants: true });
  private readonly goal = signal<{ key: string; options: GoTo } | undefined>(undefined);
  private readonly observer = new IntersectionObserver(
    (entries) => {
      for (const entry of entries) this.see(this.watched.get(entry.target), isInView(entry));
    },
    // A card may be much higher than the window.
    { root: this.element, threshold: Array.from({ length: 21 }, (_, at) => at / 20) },
  );
  private readonly watched = new WeakMap<Element, SopCardDirective>();

  /** Of the card in view. On the way to another it is that one already. */
  readonly position = linkedSignal<number, number>({
    source: () => {
      const goal = this.goal()?.key;
      const aimed = this.cards().findIndex((card) => card.key() === goal);
      return aimed >= 0 ? aimed : this.cards().findLastIndex((card) => card.visible());
    },
    computation: (at, before) => (at >= 0 ? at : (before?.value ?? 0)),
  });

  constructor() {
    // Whoever scrolls by himself goes his own way.
    for (const type of ['pointerdown', 'wheel', 'keydown']) {
      this.element.addEventListener(type, () => this.goal.set(undefined), { passive: true });
    }
    this.followWheel();
    afterRenderEffect({
      read: () => {
        const goal = this.goal();
        const card = this.cards().find((card) => card.key() === goal?.key);
        this.scrollTo(card, goal?.options);
      },
    });
    inject(DestroyRef).onDestroy(() => this.observer.disconnect());
  }

  /** Also to one that is only about to be drawn. */
  goTo(key: string | undefined, options: GoTo = {}): void {
    if (key !== undefined) this.goal.set({ key, options });
  }

  watch(element: Element, card: SopCardDirective): void {
    this.watched.set(element, card);
    this.observer.observe(element);
  }

  private see(card: SopCardDirective | undefined, isInView: boolean): void {
    card?.see(isInView);
    if (isInView && card?.key() === this.goal()?.key) this.goal.set(undefined);
  }

  /**
   * A wheel scrolls a little at a time, and the browser would bring back each little that reaches no
   * other card. So where there is a mouse it brings none; once the wheel rests, the card comes to which
   * it has turned. One notch of a slow wheel may be 4 px, so what was too little for a card still counts
   * for a moment.
   */
  private followWheel(): void {
    const { element } = this;
    const snap = (isOn: boolean) => {
      const isVertical = element.scrollHeight > element.clientHeight;
      element.style.scrollSnapType = isOn || !isVertical ? '' : 'none';
    };
    const point = ({ pointerType }: PointerEvent) => snap(pointerType !== 'mouse');
    element.addEventListener('pointermove', point, { passive: true });
    element.addEventListener('pointerdown', point, { passive: true });
    element.addEventListener('keydown', () => snap(true));

    let pause: ReturnType<typeof setTimeout> | undefined;
    let [way, sideways, last] = [0, 0, 0];
    const rest = () => {
      // Nobody swipes quite straight to the side.
      const isDownOrUp = Math.abs(way) > Math.abs(sideways);
      const isPush = isDownOrUp && Math.abs(way) >= push;
      // Otherwise back to the card that was there.
      this.settle(isPush ? way > 0 : way < 0);
      if (isPush || !isDownOrUp) way = 0;
      sideways = 0;
    };
    const turn = ({ ctrlKey, deltaX, deltaY, timeStamp }: WheelEvent) => {
      // With Ctrl it magnifies the page.
      if (ctrlKey || deltaY === 0) return;
      if (timeStamp - last > memory) way = 0;
      last = timeStamp;
      way += deltaY;
      sideways += deltaX;
      snap(false);
      clearTimeout(pause);
      pause = setTimeout(rest, wheelPause);
    };
    element.addEventListener('wheel', turn, { passive: true });

    let height = 0;
    const sizes = new ResizeObserver(() => {
      const isOther = height > 0 && height !== element.clientHeight;
      height = element.clientHeight;
      if (!isOther || !element.style.scrollSnapType) return;
      this.goTo(this.cards()[this.position()]?.key(), { isQuick: true });
    });
    sizes.observe(element);
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(pause);
      sizes.disconnect();
    });
  }

  private settle(isDown: boolean): void {
    const room = this.element.getBoundingClientRect();
    const cards = this.cards();
    const cut = cards.findIndex((card) => {
      const { top, bottom } = card.element.getBoundingClientRect();
      const head = room.top + card.headHeight() * this.scale();
      return top < head - 1 && bottom > head && bottom < room.bottom - 1;
    });
    const next = cards[cut + 1];
    if (cut < 0) return;
    if (isDown && next) this.goTo(next.key());
    else {
      const end = cards[cut]?.element.getBoundingClientRect().bottom ?? 0;
      this.element.scrollBy({ top: (end - room.bottom) / this.scale(), behavior: 'smooth' });
    }
  }

  /** A preview draws it smaller than it is. */
  private scale(): number {
    return this.element.getBoundingClientRect().width / this.element.offsetWidth || 1;
  }

  private scrollTo(card?: SopCardDirective, { isQuick, takesFocus }: GoTo = {}): void {
    if (!card) return;
    const room = this.element.getBoundingClientRect();
    const place = card.element.getBoundingClientRect();
    const scale = this.scale();
    const isCalm = isQuick || matchMedia('(prefers-reduced-motion: reduce)').matches;
    // The browser's scrollIntoView would move the page around it, too.
    this.element.scrollTo({
      left: this.element.scrollLeft + (place.left - room.left) / scale,
      top: this.element.scrollTop + (place.top - room.top) / scale - card.headHeight(),
      behavior: isCalm ? 'instant' : 'smooth',
    });
    if (takesFocus) card.element.focus({ preventScroll: true });
  }
}

interface GoTo {
  /** A finger leads there, and the cards keep up with it. */
  readonly isQuick?: boolean;
  readonly takesFocus?: boolean;
}

/** One card, with its key. */
@Directive({ selector: '[appSopCard]', exportAs: 'card', host: { tabindex: '-1' } })
export class SopCardDirective {
  readonly key = input('', { alias: 'appSopCard' });
  readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  readonly visible = signal(false);
  /** Somebody has stayed with it, and gone on. */
  readonly visited = signal(false);
  private since = 0;

  constructor() {
    inject(SopTrackDirective).watch(this.element, this);
  }

  see(isInView: boolean): void {
    if (isInView === this.visible()) return;
    const now = performance.now();
    if (isInView) this.since = now;
    else if (now - this.since >= readingTime) this.visited.set(true);
    this.visible.set(isInView);
  }

  /** What stays above it while it scrolls. */
  headHeight(): number {
    return parseFloat(getComputedStyle(this.element).scrollMarginTop) || 0;
  }
}

function isInView({ intersectionRatio, intersectionRect, rootBounds }: IntersectionObserverEntry) {
  if (intersectionRatio === 0 || intersectionRatio >= share) return intersectionRatio > 0;
  const area = (rect: DOMRectReadOnly | null) => (rect ? rect.width * rect.height : 0);
  return area(intersectionRect) >= share * area(rootBounds);
}
