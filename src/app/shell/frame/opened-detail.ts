import { inject, Injectable, signal } from '@angular/core';
import { DataHandler } from '../../core/store/data-handler';

/**
 * What a page has opened inside itself, such as a calf's panel: the next step back closes it and
 * stays on the page. The page gives the header a callback or posts it on the bus; the last one counts.
 */
@Injectable({ providedIn: 'root' })
export class OpenedDetail {
  private readonly callback = signal<(() => void) | undefined>(undefined);

  constructor() {
    inject(DataHandler)
      .getMessage()
      .subscribe((message) => {
        if (message.state === 'SET_HEADER_BACK_BUTTON_CALLBACK') this.set(message.data);
      });
  }

  set(callback: (() => void) | null | undefined): void {
    this.callback.set(callback ?? undefined);
  }

  isOpen(): boolean {
    return this.callback() !== undefined;
  }

  /** False when nothing is open. */
  close(): boolean {
    const callback = this.callback();
    callback?.();
    // Also one that was set while it ran.
    this.callback.set(undefined);
    return callback !== undefined;
  }
}
