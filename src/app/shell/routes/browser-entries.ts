/**
 * The entries that the app has in the browser's history. Each page knows its place there. As soon as
 * something lies over a page one more entry stands above the page's own, so that the browser's back
 * button ends that and leads neither to another page nor out of the app.
 */
interface Entry {
  place: number;
  isAbove: boolean;
}

/** Milliseconds. A browser refuses to move for a page that moves too often. */
export const patience = 1000;

export const entryHere = (): Entry => ({
  place: 0,
  isAbove: false,
  ...(history.state as Partial<Entry> | null),
});

/** The end of a movement that has begun. */
export const arrival = () =>
  new Promise<unknown>((resolve) => {
    addEventListener('popstate', resolve, { once: true });
    setTimeout(resolve, patience);
  });

/** How many steps lead from here to the entry of a page. */
export function stepsTo(place: number): number {
  const here = entryHere();
  return place - here.place - (here.isAbove ? 1 : 0);
}

export class BrowserEntries {
  /** Something lies over the page, and no other one is on its way. */
  isHeld?: () => boolean;
  /** Ends it. False when there is nothing to end. */
  stepBack?: () => boolean;

  /** Where the browser stood when it last moved. */
  private last = entryHere();
  /** The app itself moves to the entry of a page. */
  private movement?: { place: number; arrived: () => void; end: Promise<void> };

  /** Before the router is there: it must not hear of every movement. */
  constructor() {
    addEventListener('popstate', (event) => {
      const { last, movement } = this;
      const here = entryHere();
      this.last = here;
      const isSamePage = last.isAbove && !here.isAbove && last.place === here.place;
      // Meanwhile the user may have stepped further back.
      if (movement?.place === here.place && !here.isAbove) event.stopImmediatePropagation();
      // What the entry was for has ended by itself. The router would take this step for the next one.
      else if (isSamePage && this.stepBack?.() === false) {
        event.stopImmediatePropagation();
        history.back();
      }
      // Perhaps only the first of several things has ended, or it must be answered.
      else setTimeout(() => this.adjust());
      movement?.arrived();
    });
  }

  /** The entry stays until the user steps back or turns to another page. */
  adjust(): void {
    if (!this.isHeld?.() || this.movement || entryHere().isAbove) return;
    history.pushState({ ...history.state, isAbove: true }, '');
    this.last = entryHere();
  }

  /** Moves to the entry of a page, while the router goes on showing its own. */
  async moveTo(place: number): Promise<void> {
    await this.movement?.end;
    const steps = stepsTo(place);
    if (steps === 0) return;
    let arrived = () => undefined as void;
    const end = new Promise<void>((resolve) => (arrived = resolve));
    this.movement = { place, arrived, end };
    history.go(steps);
    const timer = setTimeout(arrived, patience);
    await end;
    clearTimeout(timer);
    this.movement = undefined;
  }
}
