/** The records through which pages raise dialogs and the loading screen. */
import type { OutputRef, Signal } from '@angular/core';
import type { LabelKey } from '../format/label-keys';
import type { Markup } from '../format/markup';
import type { Missing, Silence } from '../transport/missing-server';
import type { CommandMessage, Token } from '../transport/protocol';
import type { Config } from '../app/config';
// Brings the dialogs that are declared beside their components, also where few tests are compiled.
import type {} from '../../shell/dialogs/dialog-types';

export interface Dialog<Takes = object, Gives = never> {
  takes: Takes;
  /** Nothing always means cancelled. */
  gives: Gives;
}

/** What every dialog may be told to say. */
export interface Words {
  header?: LabelKey;
  content?: LabelKey;
  ok_button?: LabelKey;
  cancel_button?: LabelKey;
}

/** Dialogs that may also say what no label holds. */
export interface FreeWords extends Words {
  header_no_label?: string;
  /** A text, or what `markup` makes where a list or a word in bold is wanted. */
  content_no_label?: string | Markup;
}

/** What was asked, which names the machine that refused it, and the word with which it did. */
export interface Refusal {
  readonly message: CommandMessage;
  readonly word: string;
}

/**
 * Every type of dialog with what its opener says and gets back. Here are questions and messages, which
 * have no component of their own; each other one is declared beside its component. All have a row in
 * shell/dialogs/dialog-types.ts.
 */
export interface DialogTypes {
  /** With `destroys` the way on is red, and its text names what is lost. */
  text_dialog: Dialog<FreeWords & { destroys?: boolean }, { text_dialog: true }>;
  info_dialog: Dialog<FreeWords & { refusal?: Refusal }, { info_dialog: true }>;
  delete_dialog: Dialog<
    FreeWords & {
      /** Given back, so that the opener knows what it asked about. */
      delete_object?: unknown;
      /** The way on stands before the way back. */
      switch_delete_buttons?: boolean;
    },
    { delete_object: unknown; delete_dialog: true }
  >;
  /** Of a page of table columns; the text holds its number. */
  delete_page_dialog: Dialog<{ content?: LabelKey; page: number }, number>;
  save_curve_dialog: Dialog<FreeWords, true>;
}

export type DialogName = keyof DialogTypes;

/** A dialog request: its `type` selects the body, and what else it says. */
export type ModalRequest<Name extends DialogName> = DialogTypes[Name]['takes'] & {
  type: Name;
  /** Given by `openModal`; unique among the open dialogs. */
  modal_token?: number;
  /** Asks for the wide card. */
  max_screen_size?: boolean;
  /** A method, as openers of selects get their own entries back, with more fields than these. */
  callback?(result?: DialogTypes[Name]['gives']): void;
};

/** A dialog of any type, as the frame around it sees it. */
export interface OpenDialog extends Omit<FreeWords, 'content'> {
  type: DialogName;
  modal_token?: number;
  max_screen_size?: boolean;
  content?: unknown;
  refusal?: Refusal;
  callback?(result?: unknown): void;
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
  /** Only the pressed button tells of the wait. */
  | 'IN_VIEW'
  | 'PROGRESS_BAR'
  | 'PROGRESS_BAR_NO_CANCEL'
  | `REGISTRATION_${string}`;

/** One record for the whole app; what each word shows is the loading screen's. */
export interface LoadingScreenState {
  state: LoadingWord;
  /** The request that the abort button cancels. */
  token?: Token;
  /** Who did not answer, beside "TIMEOUT" and "OFFLINE". */
  missing?: Missing;
  /** And what was asked of him. */
  unanswered?: Silence;
  /** Called once when the loading screen is closed. */
  closeModal?: () => void;
  progress_bar_current: number;
  progress_bar_max: number;
  registration_id?: string;
  /** How long the code can still be entered. */
  timer?: string;
}

/** One entry of every select of the app; pages add fields of their own and get them back. */
export interface SelectItem {
  key: string | number;
  /** Shown as it is. */
  value: string;
  /** Facts in small below the text, and how it stands, at the end of the row. */
  detail?: string;
  remark?: string;
  /** By which a list of numbered things is searched. */
  number?: number;
  /** Icon classes drawn before the text. */
  icon?: string;
  /** Address of a picture drawn after the text. */
  img?: string;
  active?: boolean;
  disabled?: boolean;
  /** Something is lost with it: the row stands apart from the others. */
  destroys?: boolean;
}

/**
 * The contract of a component that fills a dialog: it gets the opener's own request and the height
 * its scrolling area may take, and ends the dialog by emitting one value; none means cancelled.
 */
export interface ModalBody<Name extends DialogName> {
  readonly settings: Signal<ModalRequest<Name>>;
  readonly content_height?: Signal<number>;
  readonly close: OutputRef<DialogTypes[Name]['gives'] | undefined>;
}

/** Opens a dialog and waits for what it gives; nothing means cancelled. */
export function answerOf<Name extends DialogName>(
  config: Pick<Config, 'openModal'>,
  request: ModalRequest<Name> & { callback?: never },
): Promise<DialogTypes[Name]['gives'] | undefined> {
  return new Promise((callback) => config.openModal<Name>({ ...request, callback }));
}
