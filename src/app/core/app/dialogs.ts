/** The records through which pages raise dialogs and the loading screen. */
import type { OutputRef, Signal } from '@angular/core';
import type { Token } from '../transport/protocol';

/** A dialog request: its `type` selects the body, the other fields are the body's own. */
export interface ModalRequest {
  type: string;
  /** Given by `openModal`; unique among the open dialogs. */
  modal_token?: number;
  /** Receives the dialog's result; nothing means cancelled. */
  // eslint-disable-next-line @typescript-eslint/no-explicit-any -- each dialog type has a result of its own, and its opener names it
  callback?: (result: any) => void;
  /** Asks for the wide card. */
  max_screen_size?: boolean;
  /** Label keys. */
  header?: string;
  ok_button?: string;
  cancel_button?: string;
  content?: unknown;
  [field: string]: unknown;
}

export type LoadingWord =
  | ''
  | 'LOADING'
  | 'LOADING_NO_CANCEL'
  | 'SUCCESS'
  | 'TIMEOUT'
  | 'OFFLINE'
  | 'SAVE'
  | 'WAIT_WIFI'
  | 'LOGIN'
  | 'PROGRESS_BAR'
  | 'PROGRESS_BAR_NO_CANCEL'
  | `REGISTRATION_${string}`;

/** One record for the whole app; what each word shows is the loading screen's. */
export interface LoadingScreenState {
  state: LoadingWord;
  /** The request that the abort button cancels. */
  token?: Token;
  /** Called once when the loading screen is closed. */
  closeModal?: () => void;
  progress_bar_current: number;
  progress_bar_max: number;
  registration_id?: string;
}

/** One entry of every select of the app; pages add fields of their own and get them back. */
export interface SelectItem {
  key: string | number;
  /** Shown as it is. */
  value: string;
  /** Icon classes drawn before the text. */
  icon?: string;
  /** Address of a picture drawn after the text. */
  img?: string;
  active?: boolean;
  disabled?: boolean;
  [field: string]: unknown;
}

/**
 * The contract of a component that fills a dialog: it gets the opener's own request and the height
 * its scrolling area may take, and ends the dialog by emitting one value; none means cancelled.
 */
export interface ModalBody {
  readonly settings: Signal<ModalRequest>;
  readonly content_height?: Signal<number>;
  readonly close: OutputRef<unknown>;
}
