/**
 * The entries that the app has in the browser's history. Each page knows its place there. While
 * something lies over a page one more entry stands above the page's own, so that the browser's back
 * button ends that and leads neither to another page nor out of the app.
 */
interface Entry {
  place: number;
  isAbove: boolean;
}

/** Milliseconds. A browser refuses to move for a page that moves too often. */
const patience = 1000;

export class BrowserEntries {
  /** Told when the user steps back onto the page that is shown. */
  steppedBack?: () => void;
  /** Whether something lies over the page; nothing while another page is on its way. */
  isHeld?: () => boolean | undefined;

  /** Where the browser stood when it last moved. */
  private last = this.here();
  /** The app itself moves to the entry of a page. */
  private movement?: { place: number; arrived: () => void; end: Promise<void> };

  /** Before the router is there: it must not hear of every movement. */
  constructor() {
    addEventListener('popstate', (event) => {
      const { last, movement } = this;
      const here = this.here();
      this.last = here;
      const isSamePage = last.isAbove && !here.isAbove && last.place === here.place;
      // Meanwhile the user may have stepped further back.
      if (movement?.place === here.place && !here.isAbove) event.stopImmediatePropagation();
      else if (isSamePage) this.steppedBack?.();
      movement?.arrived();
      this.adjustSoon();
    });
  }

  here(): Entry {
    return { place: 0, isAbove: false, ...(history.state as Partial<Entry> | null) };
  }

  /** Moves to the entry of a page, while the router goes on showing its own. */
  async moveTo(place: number): Promise<void> {
    await this.movement?.end;
    const here = this.here();
    const steps = place - here.place - (here.isAbove ? 1 : 0);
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

  /** Whoever has waited for a movement opens his page first. */
  private adjustSoon(): void {
    setTimeout(() => this.adjust());
  }

  /** To be called whenever `isHeld` changes. */
  adjust(): void {
    const isHeld = this.isHeld?.();
    const { place, isAbove } = this.here();
    if (this.movement || isHeld === undefined || isHeld === isAbove) return;
    if (!isHeld) return void this.moveTo(place);
    history.pushState({ ...history.state, isAbove: true }, '');
    this.last = this.here();
  }
}
