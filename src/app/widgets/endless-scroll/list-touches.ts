/** Lets a finger anywhere on the page move a list, as long as the list can be seen. */
import type { DataHandler } from '../../core/store/data-handler';
import { fingerOf, Swipe } from '../gestures/swipe';
import type { EndlessList } from './endless-list';
import type { ScrollSettings } from './scroll-settings';
import { TouchScroll } from './touch-scroll';

/** Whether something else, such as a dialog or a panel, lies over the middle of the list. */
function isCovered(area: HTMLElement): boolean {
  const { left, right, top, bottom } = area.getBoundingClientRect();
  const middle = (from: number, to: number, end: number) =>
    (Math.max(from, 0) + Math.min(to, end)) / 2;
  const seen = document.elementFromPoint(
    middle(left, right, innerWidth),
    middle(top, bottom, innerHeight),
  );
  return !area.contains(seen);
}

/** Whether the finger is on something beside the list that scrolls in itself, such as many filters. */
function scrollsOther(area: HTMLElement, target: EventTarget | null): boolean {
  let element = target instanceof Element && !area.contains(target) ? target : null;
  while (element && !element.contains(area)) {
    const isHigher = element.scrollHeight > element.clientHeight;
    if (isHigher && /auto|scroll/.test(getComputedStyle(element).overflowY)) return true;
    element = element.parentElement;
  }
  return false;
}

export class ListTouches<Row> {
  private readonly scroll: TouchScroll;
  private readonly subscriptions;
  private swipe?: Swipe;
  /** The present touch only stopped the list: what lies under the finger is not meant. */
  private isStop = false;

  constructor(
    private readonly list: EndlessList<Row>,
    private readonly settings: ScrollSettings<Row>,
    dataHandler: DataHandler,
  ) {
    this.scroll = new TouchScroll(settings.scrollHeight, (direction) => list.step(direction));
    this.subscriptions = [
      dataHandler.onTouchStart().subscribe((event) => this.begin(event)),
      dataHandler.onTouchMove().subscribe((event) => this.follow(event)),
      dataHandler.onTouchEnd().subscribe(() => this.release()),
    ];
    list.jumped = () => this.scroll.stop();
    list.area.addEventListener('click', this.ignoreStop, { capture: true });
  }

  private readonly ignoreStop = (event: Event) => {
    if (this.isStop) event.stopPropagation();
    this.isStop = false;
  };

  private begin(event: TouchEvent): void {
    const finger = fingerOf(event);
    const { area } = this.list;
    const isMeant = this.settings.enableTouchMoveGlobal || area.contains(event.target as Node);
    if (!finger || !isMeant || isCovered(area) || scrollsOther(area, event.target)) return;
    this.isStop = this.scroll.begin(finger);
    this.swipe = new Swipe(finger);
  }

  private follow(event: TouchEvent): void {
    const finger = fingerOf(event);
    if (!finger || !this.swipe) return;
    const direction = this.swipe.follow(finger, this.list.area.clientWidth);
    if (direction === 'right') this.settings.swipeRightCallback?.();
    if (direction === 'left') this.settings.swipeLeftCallback?.();
    this.scroll.follow(finger);
  }

  private release(): void {
    this.swipe = undefined;
    this.scroll.end();
  }

  end(): void {
    this.scroll.stop();
    this.list.area.removeEventListener('click', this.ignoreStop, { capture: true });
    for (const subscription of this.subscriptions) subscription.unsubscribe();
  }
}
