/** The open dialogs, oldest first; the root screen draws each of them. */
import { signal } from '@angular/core';
import type { OpenDialog } from './dialogs';

const highestToken = 1_000_000;

export class DialogStack {
  readonly open_modals = signal<readonly OpenDialog[]>([]);
  private modal_token = 0;

  open(request?: OpenDialog): number {
    if (!request) return -1;
    this.modal_token = this.modal_token < highestToken ? this.modal_token + 1 : 0;
    request.modal_token = this.modal_token;
    this.open_modals.update((modals) => [...modals, request]);
    return this.modal_token;
  }

  /** The opener acts on the result while its dialog still counts as open. */
  close(result: unknown, request: OpenDialog): void {
    try {
      request.callback?.(result);
    } finally {
      const { modal_token } = request;
      this.open_modals.update((modals) =>
        modals.filter((modal) => modal_token === undefined || modal.modal_token !== modal_token),
      );
    }
  }

  closeLatest(): void {
    this.open_modals.update((modals) => modals.slice(0, -1));
  }
}
