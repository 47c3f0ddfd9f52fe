/** Which component fills a dialog of each type. It is fetched when such a dialog is first opened. */
import type { Type } from '@angular/core';
import type { DialogName, DialogTypes, ModalRequest } from '../../core/window/dialogs';
import type { LabelKey } from '../../core/format/label-keys';
import { isSet, recordOf } from '../../core/values';
import { MessageDialogComponent, type MessageEnd } from './message-dialog.component';
import { SaveReportDialogComponent } from './save-report-dialog.component';
import { UpdateBrowserDialogComponent } from './update-browser-dialog.component';

type Frame = 'wide' | 'help' | 'form' | 'bare';

export interface DialogType<Name extends DialogName = DialogName> {
  load: () => Type<unknown> | Promise<Type<unknown>>;
  /** Label key of the dialog's name, unless it is the request's header. */
  name?: LabelKey;
  /** Inputs of the body beside `settings` and `content_height`. */
  inputs?(request: ModalRequest<Name>): Record<string, unknown>;
  /** The output that carries the result, unless it is `close`. */
  result?: string;
  /** The user has to choose: Escape does not end the dialog. */
  mustAnswer?: boolean | ((request: ModalRequest<Name>) => boolean);
  /**
   * "wide" fills nine tenths of the window, "help" is as wide as one likes to read, "form" has room for
   * two columns of fields; "bare" leaves card and size to the body.
   */
  frame?: Frame | ((request: ModalRequest<Name>) => Frame | undefined);
  /** What it is about goes on while the server is silent: since when is told below it. */
  showsFooter?: boolean;
}

/** A dialog that only tells or asks something. They come with the app: they are needed when nothing can be fetched. */
function message<Name extends DialogName>(
  end: (
    request: ModalRequest<Name>,
  ) => Omit<MessageEnd, 'gives'> & { gives: DialogTypes[Name]['gives'] },
): DialogType<Name> {
  return { load: () => MessageDialogComponent, inputs: (request) => ({ end: end(request) }) };
}

const displayLogin = () =>
  import('../../pages/displays/display-login.component').then((m) => m.DisplayLoginComponent);

export const dialogTypes: { readonly [Name in DialogName]: DialogType<Name> } = {
  text_dialog: message(({ destroys }) => ({ destroys, gives: { text_dialog: true } })),
  info_dialog: {
    ...message<'info_dialog'>(() => ({ cancel: '', gives: { info_dialog: true } })),
    mustAnswer: true,
  },
  delete_dialog: message(({ delete_object, switch_delete_buttons }) => ({
    destroys: true,
    isSwitched: switch_delete_buttons,
    gives: { delete_object, delete_dialog: true },
  })),
  delete_page_dialog: {
    ...message<'delete_page_dialog'>(({ page }) => ({
      cancel: 'abort',
      ok: 'delete',
      destroys: true,
      value: page,
      gives: page,
    })),
    name: 'delete',
  },
  save_curve_dialog: message(() => ({ gives: true })),
  update_dialog: {
    load: () => import('./update-dialog.component').then((m) => m.UpdateDialogComponent),
    mustAnswer: true,
  },
  text_input: {
    load: () => import('./text-input-dialog.component').then((m) => m.TextInputDialogComponent),
  },
  color_picker: {
    load: () => import('./color-picker-dialog.component').then((m) => m.ColorPickerDialogComponent),
  },
  'app-local-update-dialog': {
    load: () => import('./local-update-dialog.component').then((m) => m.LocalUpdateDialogComponent),
    name: 'INSTALLING_UPDATE',
    mustAnswer: true,
    showsFooter: true,
  },
  'app-update-changelog-modal': {
    load: () =>
      import('../../pages/server/update/update-changelog-modal.component').then(
        (m) => m.UpdateChangelogModalComponent,
      ),
    name: 'changes',
  },
  'app-reset-to-factory-modal': {
    load: () => import('./typed-code-dialog.component').then((m) => m.TypedCodeDialogComponent),
    mustAnswer: true,
  },
  'app-help-component': {
    load: () => import('../help/help-component.component').then((m) => m.HelpComponentComponent),
    name: 'page_manual',
    frame: 'help',
  },
  // Comes with the app as well: mostly it tells of a lost connection.
  save_report: { load: () => SaveReportDialogComponent, mustAnswer: true },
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
  'app-list-search-modal': {
    load: () =>
      import('../../widgets/filters/list-search-modal.component').then(
        (m) => m.ListSearchModalComponent,
      ),
    name: 'manage_filter',
  },
  ov_timepicker_mobile: {
    load: () =>
      import('../../controls/pickers/ov-timepicker-mobile.component').then(
        (m) => m.OvTimepickerMobileComponent,
      ),
    name: 'vl_bid_trans_head_101',
  },
  'app-edit-calf-modal': {
    load: () =>
      import('../../pages/calves/edit/edit-calf-modal.component').then(
        (m) => m.EditCalfModalComponent,
      ),
    name: 'edit',
  },
  'app-multi-edit-calves-modal': {
    load: () =>
      import('../../pages/calves/edit/multi-edit-calves-modal.component').then(
        (m) => m.MultiEditCalvesModalComponent,
      ),
  },
  'app-health-scorer-configurator-modal': {
    load: () =>
      import('../../pages/health/configurator/action-chooser.component').then(
        (m) => m.ActionChooserComponent,
      ),
  },
  'app-edit-box-modal': {
    load: () =>
      import('../../pages/boxes/dialogs/edit-box-modal.component').then(
        (m) => m.EditBoxModalComponent,
      ),
    name: 'edit',
  },
  'app-activate-boxes-modal': {
    load: () =>
      import('../../pages/boxes/dialogs/activate-boxes-modal.component').then(
        (m) => m.ActivateBoxesModalComponent,
      ),
    name: 'activate_boxes',
  },
  'app-deactivate-box-modal': {
    load: () =>
      import('../../pages/boxes/dialogs/deactivate-box-modal.component').then(
        (m) => m.DeactivateBoxModalComponent,
      ),
    name: 'DEACTIVATE-BOX',
  },
  'app-merge-boxes-modal': {
    load: () =>
      import('../../pages/boxes/dialogs/merge-boxes-modal.component').then(
        (m) => m.MergeBoxesModalComponent,
      ),
    name: 'merge_box',
    frame: 'wide',
  },
  'app-health-scorer-notice-of-use': {
    load: () =>
      import('../../pages/health/notice/notice-of-use.component').then(
        (m) => m.NoticeOfUseComponent,
      ),
    name: 'notice_of_use',
    mustAnswer: ({ accepted }) => !accepted,
  },
  'app-lom-dialog': {
    load: () => import('./ear-tag/lom-dialog.component').then((m) => m.LomDialogComponent),
    name: 'eartag',
  },
  select_remaining_amount_modal: {
    load: () =>
      import('../../pages/boxes/remaining/select-remaining-amount-modal.component').then(
        (m) => m.SelectRemainingAmountModalComponent,
      ),
    name: 'rest',
  },
  'settings-dosings-modal': {
    load: () =>
      import('../../pages/taxis/settings/dosings/pvn-settings-dosings-modal.component').then(
        (m) => m.PvnSettingsDosingsModalComponent,
      ),
    name: 'add_dosing',
  },
  'pvn-settings-alerts-modal': {
    load: () =>
      import('../../pages/taxis/settings/alerts/pvn-settings-alerts-modal.component').then(
        (m) => m.PvnSettingsAlertsModalComponent,
      ),
    name: 'add_alarm',
  },
  'settings-events-modal': {
    load: () =>
      import('../../pages/taxis/settings/events/pvn-settings-events-modal.component').then(
        (m) => m.PvnSettingsEventsModalComponent,
      ),
    name: 'event',
  },
  life_id_to_calf_modal: {
    load: () =>
      import('../../pages/ear-tags/life-id-to-calf-modal.component').then(
        (m) => m.LifeIdToCalfModalComponent,
      ),
    name: 'earmark_to_calf',
  },
  life_id_import_modal: {
    load: () =>
      import('../../pages/ear-tags/import/life-id-import-modal.component').then(
        (m) => m.LifeIdImportModalComponent,
      ),
    name: 'import',
  },
  life_id_to_box_modal: {
    load: () =>
      import('../../pages/ear-tags/life-id-to-box-modal.component').then(
        (m) => m.LifeIdToBoxModalComponent,
      ),
    name: 'earmark_to_box',
  },
  'app-add-note-modal': {
    load: () =>
      import('../../pages/calendar/notes/add-note-modal.component').then(
        (m) => m.AddNoteModalComponent,
      ),
    name: 'new_note',
  },
  'app-delete-note-modal': {
    load: () =>
      import('../../pages/calendar/notes/delete-note-modal.component').then(
        (m) => m.DeleteNoteModalComponent,
      ),
    name: 'single_note',
  },
  edit_weight: {
    load: () =>
      import('../../pages/weighing/edit-weight.component').then((m) => m.EditWeightComponent),
    name: 'NAV_WeighingDetail',
  },
  'bluetooth-pairing': {
    load: () =>
      import('../../pages/accessories/bluetooth-pairing.component').then(
        (m) => m.BluetoothPairingComponent,
      ),
    name: 'pair',
  },
  'edit-user-settings-modal': {
    load: () =>
      import('../../pages/users/user-settings-modal.component').then(
        (m) => m.UserSettingsModalComponent,
      ),
    frame: ({ settings: { type } }) =>
      type === 'add_user' || type === 'edit_user' ? 'form' : undefined,
  },
  'app-vnc-dvx-login-modal': { load: displayLogin, name: 'login_action' },
  'app-vnc-pj-login-modal': { load: displayLogin, name: 'login_action' },
  'feeder-overview-modal': {
    load: () =>
      import('../../pages/machines/pairing-modal.component').then((m) => m.PairingModalComponent),
    name: 'pair_machine',
  },
  'sop-icon': {
    load: () =>
      import('../../pages/instructions/editor/part/sop-icon-dialog.component').then(
        (m) => m.SopIconDialogComponent,
      ),
    name: 'icon',
  },
  'sop-target': {
    load: () =>
      import('../../pages/instructions/editor/question/sop-target-dialog.component').then(
        (m) => m.SopTargetDialogComponent,
      ),
    name: 'components',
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
