/**
 * Turns a swipe anywhere on the page into one of two callbacks, for panels that show a wide table
 * page by page. Each panel makes its own and deletes it when the width changes or the panel ends.
 */
import type { DataHandler } from '../../core/store/data-handler';
import { fingerOf, Swipe } from './swipe';

export class GestureService {
  private swipe?: Swipe;
  private readonly subscriptions;

  constructor(
    dataHandler: DataHandler,
    private readonly swipe_width: number,
    private readonly swipeRightCallback: () => void,
    private readonly swipeLeftCallback: () => void,
  ) {
    this.subscriptions = [
      dataHandler.onTouchStart().subscribe((event) => this.begin(event)),
      dataHandler.onTouchMove().subscribe((event) => this.follow(event)),
      dataHandler.onTouchEnd().subscribe(() => (this.swipe = undefined)),
    ];
  }

  private begin(event: TouchEvent): void {
    const finger = fingerOf(event);
    if (finger) this.swipe = new Swipe(finger);
  }

  private follow(event: TouchEvent): void {
    const finger = fingerOf(event);
    const direction = finger && this.swipe?.follow(finger, this.swipe_width);
    if (direction === 'right') this.swipeRightCallback();
    if (direction === 'left') this.swipeLeftCallback();
  }

  deleteGestureService(): void {
    for (const subscription of this.subscriptions) subscription.unsubscribe();
  }
}
