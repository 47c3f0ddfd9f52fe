import type { DataHandler } from '../core/store/data-handler';

/**
 * Hands every touch in an element on to the touch streams. A gesture is followed on the element
 * where it began: that one hears of it to the end, even when a list is redrawn under the finger.
 */
export function forwardTouches(element: HTMLElement, dataHandler: DataHandler): void {
  let gesture = new AbortController();
  const begin = (start: TouchEvent) => {
    gesture.abort();
    gesture = new AbortController();
    dataHandler.touched('start', start);

    const options = { passive: true, signal: gesture.signal };
    const end = (event: TouchEvent) => {
      gesture.abort();
      dataHandler.touched('end', event);
    };
    const touched = start.target as HTMLElement;
    touched.addEventListener('touchmove', (event) => dataHandler.touched('move', event), options);
    touched.addEventListener('touchend', end, options);
    touched.addEventListener('touchcancel', end, options);
  };
  element.addEventListener('touchstart', begin, { passive: true });
}
