/** The records through which pages raise dialogs and the loading screen. */
import type { OutputRef, Signal } from '@angular/core';
import type { UploadFile, UploadOptions, UploadResult } from '../../controls/files/upload';
import type { TimeSelection } from '../../controls/pickers/ov-timepicker-mobile.component';
import type { EditCalf } from '../../pages/calves/edit/edit-calf';
import type {
  CalfRequestState,
  ChosenCalf,
  MultiEditMode,
} from '../../pages/calves/edit/multi-edit';
import type { SaveFilterContent } from '../../widgets/filters/filters';
import type { AssignableLifeId } from '../format/assignable-life-ids';
import type { LabelKey } from '../format/label-keys';
import type { Markup } from '../format/markup';
import type { Missing } from '../transport/missing-server';
import type { Token } from '../transport/protocol';
import type { SavedPart } from './save-report';

interface Dialog<Takes = object, Gives = never> {
  takes: Takes;
  /** Nothing always means cancelled. */
  gives: Gives;
}

/** What every dialog may be told to say. */
interface Words {
  header?: LabelKey;
  content?: LabelKey;
  ok_button?: LabelKey;
  cancel_button?: LabelKey;
}

/** Dialogs that may also say what no label holds. */
interface FreeWords extends Words {
  header_no_label?: string;
  /** A text, or what `markup` makes where a list or a word in bold is wanted. */
  content_no_label?: string | Markup;
}

interface Choices<Item, Choice> extends Omit<Words, 'content'> {
  header_no_label?: string;
  content: {
    obj_array?: readonly Item[] | null;
    selected_object?: Choice | null;
    /** The list can be searched by typing. */
    input_search?: boolean;
  };
  /** A pick only marks; a button ends the dialog. */
  select_with_ok_button?: boolean;
}

/** Every type of dialog with what its opener says and gets back. Each has a row in shell/dialogs/dialog-types.ts. */
export interface DialogTypes {
  /** With `destroys` the way on is red, and its text names what is lost. */
  text_dialog: Dialog<Words & { destroys?: boolean }, { text_dialog: true }>;
  info_dialog: Dialog<Words, { info_dialog: true }>;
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
  text_input: Dialog<
    Omit<Words, 'content'> & {
      text_input: string;
      /** Stands above the field, perhaps with a value in it. */
      text_input_description?: LabelKey | '';
      text_input_value?: string | number;
      /** Enter begins a new line. */
      has_lines?: boolean;
      text_input_min_length?: number;
    },
    { text_input: string }
  >;
  /** Colours are written as "#CCE5FF". */
  color_picker: Dialog<
    Omit<Words, 'content'> & { selected_color?: string },
    { selected_color?: string }
  >;
  privacy_dialog: Dialog<Words, { text_dialog: true }>;
  update_browser: Dialog;
  /** A newer version of the installed app is in its store. Every way out gives `update` back. */
  update_dialog: Dialog<Words & { update?: unknown }, unknown>;
  'app-local-update-dialog': Dialog<object, true>;
  /** The help of the screen, as `HelpService` knows it. */
  'app-help-component': Dialog;
  /** Opened by `reportSave`. */
  save_report: Dialog<{ header: LabelKey; parts: readonly SavedPart[] }>;

  select_mobile: Dialog<Choices<SelectItem, Partial<SelectItem>>, SelectItem>;
  select_mobile_array: Dialog<Choices<string | number, string | number>, string | number>;
  multi_select: Dialog<
    Omit<Words, 'content'> & {
      content: {
        multi_select_list: readonly SelectItem[];
        objs_are_labels?: boolean;
        max_selected_objects?: number;
      };
    },
    Pick<SelectItem, 'key' | 'value'>[]
  >;
  ov_select_dialog: Dialog<SearchedTexts, SearchedTexts>;
  ov_timepicker_mobile: Dialog<Partial<TimeSelection>, TimeSelection>;
  /** Keeps a table's filters under a name, or changes those that are kept. */
  'app-list-search-modal': Dialog<{ content: SaveFilterContent }>;
  /** Gives the calf with what was entered, and sends nothing. */
  'app-edit-calf-modal': Dialog<{ calf: EditCalf }, EditCalf>;
  /** Changes all of the calves, and gives what came of it for each, by its `CALF_iso`. */
  'app-multi-edit-calves-modal': Dialog<
    {
      /** What is done to the calves. */
      header: LabelKey;
      mode: MultiEditMode;
      calves: readonly ChosenCalf[];
      /** With "DELETE": the feeder is to keep the calves' records. */
      detach?: boolean;
    },
    ReadonlyMap<string, CalfRequestState>
  >;
  /** Gives the 15 digits of an ear tag: one that was typed is registered first, a picked one is already. */
  'app-lom-dialog': Dialog<
    {
      /** Ear tags to begin a new one from; the last is offered first. */
      life_id_array: readonly string[];
      /** Free ones to pick from. */
      selectable_life_ids?: readonly string[];
      /** Warns of an ear tag that another calf or box bears than the one of this number. */
      selection_type?: 'CALVES' | 'BOXES';
      selection_calf_number?: number;
      selection_box_number?: number;
      save_button_type?: 'SAVE' | 'OK';
    },
    string
  >;
  /** Give an ear tag to a calf without one, or put it into a box of a milk taxi. */
  life_id_to_calf_modal: Dialog<{ life_id_object: Pick<AssignableLifeId, 'LifeId'> }>;
  /** Of one CSV file, chosen as a file object. */
  life_id_import_modal: Dialog<{ file: UploadFile }>;
  life_id_to_box_modal: Dialog<{ life_id: Pick<AssignableLifeId, 'LifeId'> }>;
  'app-vnc-dvx-login-modal': Dialog<object, true>;
  'app-vnc-pj-login-modal': Dialog<object, true>;
  edit_ip_dialog: Dialog<{ local_url?: string }, string>;
  file_upload: Dialog<UploadOptions, UploadResult>;
  aspect_ratio_rectification: Dialog<
    { img?: HTMLImageElement; target_ratio?: number; target_height?: number },
    string
  >;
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
}

/** A long list of plain texts; the request itself comes back with the text picked. */
export interface SearchedTexts {
  values: readonly string[];
  selected_value?: string | number;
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
