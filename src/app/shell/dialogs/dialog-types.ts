/** Which component fills a dialog of each type. It is fetched when such a dialog is first opened. */
import type { Type } from '@angular/core';
import type { DialogName, ModalRequest } from '../../core/app/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { isSet, recordOf } from '../../core/values';
import { MessageDialogComponent } from './message-dialog.component';
import { UpdateBrowserDialogComponent } from './update-browser-dialog.component';

export interface DialogType<Name extends DialogName = DialogName> {
  load: () => Type<unknown> | Promise<Type<unknown>>;
  /** Label key of the dialog's name, unless it is the request's header. */
  name?: LabelKey;
  /** Inputs of the body beside `settings` and `content_height`. */
  inputs?(request: ModalRequest<Name>): Record<string, unknown>;
  /** The output that carries the result, unless it is `close`. */
  result?: string;
  /** The user has to choose: Escape does not end the dialog. */
  mustAnswer?: boolean;
  /** "wide" fills nine tenths of the window; "bare" leaves card and size to the body. */
  frame?: 'wide' | 'bare';
}

export const dialogTypes: { readonly [Name in DialogName]: DialogType<Name> } = {
  // These come with the app: they are needed when nothing can be fetched any more.
  text_dialog: { load: () => MessageDialogComponent },
  info_dialog: { load: () => MessageDialogComponent, mustAnswer: true },
  'app-local-update-dialog': {
    load: () => import('./local-update-dialog.component').then((m) => m.LocalUpdateDialogComponent),
    name: 'INSTALLING_UPDATE',
    mustAnswer: true,
  },
  save_report: {
    load: () => import('./save-report-dialog.component').then((m) => m.SaveReportDialogComponent),
    mustAnswer: true,
  },
  update_browser: { load: () => UpdateBrowserDialogComponent, name: 'ur_update' },

  privacy_dialog: {
    load: () => import('./privacy-dialog.component').then((m) => m.PrivacyDialogComponent),
    name: 'dsgvo_12',
    frame: 'wide',
  },
  select_mobile: {
    load: () => import('./select-dialog.component').then((m) => m.SelectDialogComponent),
  },
  select_mobile_array: {
    load: () => import('./select-dialog.component').then((m) => m.SelectDialogComponent),
  },
  ov_select_dialog: {
    load: () =>
      import('../../controls/select/ov-select-dialog.component').then(
        (m) => m.OvSelectDialogComponent,
      ),
    name: 'search',
  },
  multi_select: {
    load: () =>
      import('../../controls/select/multi-select.component').then((m) => m.MultiSelectComponent),
    inputs: ({ header, content }) => {
      const { multi_select_list, objs_are_labels, max_selected_objects } = recordOf(content);
      return {
        headline: header,
        obj_array: multi_select_list,
        objs_are_labels: isSet(objs_are_labels),
        max_selected_objects,
      };
    },
    result: 'selected_items_output',
  },
  ov_timepicker_mobile: {
    load: () =>
      import('../../controls/pickers/ov-timepicker-mobile.component').then(
        (m) => m.OvTimepickerMobileComponent,
      ),
    name: 'vl_bid_trans_head_101',
  },
  edit_ip_dialog: {
    load: () =>
      import('../../controls/pickers/ip-address.component').then((m) => m.IpAddressComponent),
    name: 'ipadresse',
  },
  file_upload: {
    load: () =>
      import('../../controls/files/file-upload.component').then((m) => m.FileUploadComponent),
    name: 'attach_file',
  },
  aspect_ratio_rectification: {
    load: () =>
      import('../../controls/files/aspect-ratio-rectification.component').then(
        (m) => m.AspectRatioRectificationComponent,
      ),
    name: 'crop_picture',
    inputs: ({ img, target_ratio, target_height }) => ({
      img,
      target_ratio,
      target_height: target_height ?? 720,
    }),
    frame: 'bare',
  },
};
