/** The state of the one loading screen, which every page writes while it waits. */
import { signal } from '@angular/core';
import type { WsHandler } from '../transport/ws-handler';
import type { LoadingScreenState } from './dialogs';

export class LoadingScreen {
  readonly state = signal<LoadingScreenState>({
    state: '',
    progress_bar_current: 0,
    progress_bar_max: 0,
  });

  change(change: Partial<LoadingScreenState>): void {
    this.state.update((state) => ({ ...state, ...change }));
  }

  /** With a token its request is given up: the callback is never called. */
  close(wsHandler: WsHandler, token?: string): void {
    if (token) wsHandler.clearResponseQueue(token);
    const { closeModal } = this.state();
    this.change({ state: '', closeModal: undefined });
    closeModal?.();
    wsHandler.cancelSendPackets();
  }
}
