/**
 * Every page of the app: its address, who may open it, and its row in the side menu, in the menu's
 * order. Routes, guards and menu are made from this table. `fetch-ahead.ts` fetches them.
 */
import type { Type } from '@angular/core';
import type { NeededRight } from '../../core/session/rights';
import type { LabelKey } from '../../core/format/label-keys';
import type { Environment } from '../../platform/build-settings';
import type { PageIconName } from '../frame/page-icons';
import type { MenuGroup } from '../menu/menu-groups';
import {
  feedsBoxes,
  hasCurves,
  hasOldHealthCheck,
  hasServerTools,
  hasTaxiPump,
  type FarmCondition,
} from './farm-conditions';

export interface Page {
  path: string;
  load: () => Promise<Type<unknown>>;
  /** What the page itself fetches later: it is to be there without a connection too. */
  parts?: () => readonly Promise<unknown>[];
  /**
   * Whoever is logged in, when not given. "everybody" needs no login, and neither do the demos of a
   * machine's display; "developer" stands for the pages that look behind the scenes.
   */
  audience?: 'everybody' | 'developer' | 'bluetooth' | 'feeder-demo' | 'scale-demo';
  /** Only where the app runs like this. */
  environment?: Environment;
  right?: NeededRight;
  /** Without a row of its own: it is marked in the menu while the page is open. */
  group?: MenuGroup;
  menu?: {
    /** The row stands in this group, and shows while it is open. */
    group?: MenuGroup;
    label: LabelKey;
    icon: PageIconName;
    /** In place of the page's own. */
    right?: NeededRight;
    /** The page would be empty on a farm without these machines. */
    shownIf?: FarmCondition;
  };
}

export const loginPage = 'app-login-dialog';
export const startPage = 'app-home';

const healthChecks = () =>
  import('../../pages/health/calves/content-healthscorer.component').then(
    (m) => m.ContentHealthscorerComponent,
  );

export const pages: readonly Page[] = [
  {
    path: startPage,
    load: () => import('../../pages/home/home.component').then((m) => m.HomeComponent),
    parts: () => [import('../../controls/chart/drawing')],
    // Whoever is logged in may open it: without its right only the menu does not name it.
    menu: { label: 'ur_start_page', icon: 'home', right: ['access', 'start_page'] },
  },
  {
    path: 'app-calendar-page',
    load: () => import('../../pages/calendar/show-calendar.page').then((m) => m.ShowCalendarPage),
    right: ['access', 'calendar'],
    menu: { label: 'ur_calendar', icon: 'calendar-alt' },
  },
  {
    path: 'sop',
    load: () =>
      import('../../pages/instructions/overview/sop-overview.component').then(
        (m) => m.SopOverviewComponent,
      ),
    parts: () => [
      import('../../pages/instructions/editor/sop-edit.component'),
      import('../../pages/instructions/player/sop-view.component'),
    ],
    right: ['access', 'sop'],
    menu: { label: 'sop', icon: 'tasks' },
  },
  {
    path: 'app-health-scorer',
    load: () =>
      import('../../pages/health/scorer/health-scorer.component').then(
        (m) => m.HealthScorerComponent,
      ),
    parts: () => [
      import('../../areas/health/score-pictures').then(({ fetchPictures }) => fetchPictures()),
    ],
    right: ['access', 'health_score'],
    menu: { label: 'health_check', icon: 'medical-bag', shownIf: hasOldHealthCheck },
  },
  {
    path: 'app-health-scorer-v2',
    load: healthChecks,
    right: ['access', 'health_score_v2'],
    menu: { group: 'health-scorer', label: 'ur_calves', icon: 'check-square' },
  },
  {
    path: 'app-health-scorer-v2/overview',
    load: healthChecks,
    right: ['access', 'health_score_v2'],
  },
  {
    path: 'app-health-scorer-v2/valuation',
    load: healthChecks,
    right: ['access', 'health_score_v2'],
  },
  {
    path: 'app-health-scorer-bad-list',
    load: () =>
      import('../../pages/health/risk/healthscorer-bad-list.component').then(
        (m) => m.HealthscorerBadListComponent,
      ),
    right: ['access', 'health_score_v2'],
    menu: { group: 'health-scorer', label: 'bad_list', icon: 'exclamation-circle' },
  },
  {
    path: 'app-health-scorer-configurator',
    load: () =>
      import('../../pages/health/configurator/configurator.component').then(
        (m) => m.HealthscorerConfiguratorComponent,
      ),
    parts: () => [
      import('../../pages/health/configurator/action-chooser.component'),
      import('../../pages/health/notice/notice-of-use.component'),
    ],
    right: ['manage', 'health_score_v2'],
    menu: { group: 'health-scorer', label: 'configurator', icon: 'wrench' },
  },
  {
    path: 'app-manage-life-ids-page',
    load: () =>
      import('../../pages/ear-tags/manage-life-ids.component').then(
        (m) => m.ManageLifeIdsComponent,
      ),
    right: ['manage', 'life_ids', 'manage_life_ids'],
    menu: { group: 'life_ids', label: 'NAV_HELP_eartag', icon: 'life-id' },
  },
  {
    path: 'app-feeder-overview',
    load: () =>
      import('../../pages/feeders/status/feeder-overview.component').then(
        (m) => m.FeederOverviewPage,
      ),
    right: ['access', 'feeder', 'feeder_overview'],
    menu: { group: 'calves', label: 'info_automatendaten_head', icon: 'presentation' },
  },
  {
    path: 'app-calf-list',
    load: () => import('../../pages/calves/calf-list.component').then((m) => m.CalfListComponent),
    parts: () => [
      import('../../pages/calves/archive/calf-archive.component'),
      import('../../widgets/column-pages/column-pages-editor.component'),
      import('../../pages/calves/details/calf-archive-details.component'),
      import('../../pages/calves/details/calf-details.component'),
      import('../../pages/calves/edit/calf-edit-table.component'),
      import('../../pages/calves/edit/calf-multi-edit-table.component'),
      import('../../controls/chart/drawing'),
    ],
    right: ['access', 'feeder', 'feeder_calf_list'],
    menu: { group: 'calves', label: 'info_kaelberdaten_head', icon: 'cow' },
  },
  {
    path: 'vnc-page',
    load: () => import('../../pages/displays/vnc-page.component').then((m) => m.VncPageComponent),
    right: ['access', 'feeder', 'feeder_remote_access'],
    menu: { group: 'calves', label: 'remote_control', icon: 'desktop' },
  },
  {
    path: 'app-calf-feedingcurves',
    load: () =>
      import('../../pages/curves/calf-feedingcurves.component').then(
        (m) => m.CalfFeedingcurvesComponent,
      ),
    parts: () => [import('../../controls/chart/drawing')],
    right: ['manage', 'feeder', 'feeder_curves'],
    menu: { group: 'calves', label: 'feeding_groups', icon: 'feedingcurves', shownIf: hasCurves },
  },
  {
    path: 'app-calf-management',
    load: () =>
      import('../../pages/feeders/settings/calf-management.component').then(
        (m) => m.CalfManagementComponent,
      ),
    right: ['manage', 'feeder', 'feeder_config'],
    menu: { group: 'calves', label: 'ur_feeder_settings', icon: 'feeder-settings' },
  },
  {
    path: 'export',
    load: () => import('../../pages/exports/export.component').then((m) => m.ExportComponent),
    right: ['manage', 'feeder', 'feeder_export'],
    menu: { group: 'calves', label: 'export', icon: 'file-export' },
  },
  {
    path: 'app-help-calf-list',
    load: () =>
      import('../../pages/manual/help-calf-list.component').then((m) => m.HelpCalfListComponent),
    right: ['access', 'feeder', 'feeder_help'],
    menu: { group: 'calves', label: 'page_manual', icon: 'book' },
  },
  {
    path: 'app-boxes-list',
    load: () => import('../../pages/boxes/boxes-list.component').then((m) => m.BoxesListComponent),
    parts: () => [
      import('../../pages/boxes/archive/boxes-archive.component'),
      import('../../widgets/column-pages/column-pages-editor.component'),
      import('../../pages/boxes/detail/box-detail.component'),
      import('../../pages/boxes/edit/box-edit-table.component'),
      import('../../pages/boxes/many/box-select-table.component'),
    ],
    right: ['access', 'pvn', 'pvn_boxes_list'],
    menu: { group: 'pvn', label: 'boxes_list', icon: 'pvn', shownIf: feedsBoxes },
  },
  {
    path: 'app-box-list-config-page',
    load: () =>
      import('../../pages/boxes/box-list-settings-page.component').then(
        (m) => m.BoxListSettingsPageComponent,
      ),
    right: ['access', 'pvn', 'pvn_boxes_list'],
    group: 'pvn',
  },
  {
    path: 'app-remaining-amount',
    load: () =>
      import('../../pages/boxes/remaining/remaining-amount.component').then(
        (m) => m.RemainingAmountComponent,
      ),
    right: ['access', 'pvn', 'pvn_remaining_amount'],
    menu: { group: 'pvn', label: 'rest', icon: 'fill', shownIf: feedsBoxes },
  },
  {
    path: 'app-pvn-settings-curves',
    load: () =>
      import('../../pages/taxis/settings/curves/pvn-settings-curves.component').then(
        (m) => m.PvnSettingsCurvesComponent,
      ),
    right: ['manage', 'pvn', 'pvn_curves'],
    menu: { group: 'pvn', label: 'curves', icon: 'feedingcurves', shownIf: feedsBoxes },
  },
  {
    path: 'app-pvn-settings-timer',
    load: () =>
      import('../../pages/taxis/settings/timers/pvn-settings-timer.component').then(
        (m) => m.PvnSettingsTimerComponent,
      ),
    right: ['manage', 'pvn', 'pvn_timer'],
    menu: { group: 'pvn', label: 'ur_timer', icon: 'alarm-clock' },
  },
  {
    path: 'app-pvn-settings-alerts',
    load: () =>
      import('../../pages/taxis/settings/alerts/pvn-settings-alerts.component').then(
        (m) => m.PvnSettingsAlertsComponent,
      ),
    right: ['manage', 'pvn', 'pvn_alerts'],
    menu: { group: 'pvn', label: 'alerts', icon: 'exclamation-triangle' },
  },
  {
    path: 'app-pvn-settings-dosings',
    load: () =>
      import('../../pages/taxis/settings/dosings/pvn-settings-dosings.component').then(
        (m) => m.PvnSettingsDosingsComponent,
      ),
    right: ['manage', 'pvn', 'pvn_dosings'],
    menu: { group: 'pvn', label: 'pvn_errors_79', icon: 'chart-area', shownIf: hasTaxiPump },
  },
  {
    path: 'app-pvn-settings-events-page',
    load: () =>
      import('../../pages/taxis/settings/events/pvn-settings-events.component').then(
        (m) => m.PvnSettingsEventsComponent,
      ),
    right: ['manage', 'pvn', 'pvn_events'],
    menu: { group: 'pvn', label: 'ur_events', icon: 'bolt', shownIf: feedsBoxes },
  },
  {
    path: 'app-pvn4-download',
    load: () =>
      import('../../pages/machine-files/taxi-files.component').then((m) => m.TaxiFilesComponent),
    audience: 'developer',
    environment: 'VELMORA.LOCAL',
    right: ['access', 'pvn'],
    menu: { group: 'pvn', label: 'HB_Keywords_download', icon: 'download' },
  },
  {
    path: 'app-pvn4-export',
    load: () =>
      import('../../pages/exports/pvn4-export.component').then((m) => m.Pvn4ExportComponent),
    right: ['manage', 'pvn', 'pvn_export'],
    menu: { group: 'pvn', label: 'export', icon: 'file-export' },
  },
  {
    path: 'app-lumora-download',
    load: () =>
      import('../../pages/machine-files/hub-files.component').then((m) => m.HubFilesComponent),
    audience: 'developer',
    environment: 'VELMORA.LOCAL',
    menu: { group: 'lumora', label: 'HB_Keywords_download', icon: 'download' },
  },
  {
    path: 'scalora-list',
    load: () =>
      import('../../pages/weighing/scalora-list.component').then((m) => m.ScaloraListComponent),
    right: ['access', 'pj', 'pj_weighing_list'],
    menu: { group: 'pj', label: 'NAV_List', icon: 'scalora-weight' },
  },
  {
    path: 'scalora-calf-list',
    load: () =>
      import('../../pages/weighing/calves/scalora-calf-list.component').then(
        (m) => m.ScaloraCalfListComponent,
      ),
    right: ['access', 'pj', 'pj_calves_list'],
    menu: { group: 'pj', label: 'NAV_List_active', icon: 'scalora-calf' },
  },
  {
    path: 'scalora-analysis',
    load: () =>
      import('../../pages/weighing/analysis/scalora-analysis.component').then(
        (m) => m.ScaloraAnalysisComponent,
      ),
    right: ['access', 'pj', 'pj_analyse'],
    menu: { group: 'pj', label: 'analysis', icon: 'chart-line' },
  },
  {
    path: 'scalora-export',
    load: () =>
      import('../../pages/exports/scalora-export.component').then((m) => m.ScaloraExportComponent),
    right: ['manage', 'pj', 'pj_export'],
    menu: { group: 'pj', label: 'export', icon: 'file-export' },
  },
  {
    path: 'app-vnc-pj-page',
    load: () =>
      import('../../pages/displays/vnc-pj-page.component').then((m) => m.VncPjPageComponent),
    right: ['access', 'pj', 'pj_remote_access'],
    menu: { group: 'pj', label: 'remote_control', icon: 'desktop' },
  },
  {
    path: 'app-scalora-help',
    load: () =>
      import('../../pages/manual/scalora-help.component').then((m) => m.ScaloraHelpComponent),
    right: ['access', 'pj', 'pj_help'],
    menu: { group: 'pj', label: 'page_manual', icon: 'book' },
  },
  {
    path: 'app-settings',
    load: () => import('../../pages/settings/settings.component').then((m) => m.SettingsComponent),
  },
  {
    path: 'general-settings-page',
    load: () =>
      import('../../pages/settings/general-settings.component').then(
        (m) => m.GeneralSettingsComponent,
      ),
    right: ['manage', 'settings', 'settings_general'],
    menu: { group: 'settings', label: 'ur_settings_general', icon: 'sliders-v' },
  },
  {
    path: 'settings_date_time',
    load: () =>
      import('../../pages/server/clock/settings-date-time.component').then(
        (m) => m.SettingsDateTimeComponent,
      ),
    right: ['access', 'settings', 'settings_date_time'],
    menu: { group: 'settings', label: 'ur_date_time', icon: 'globe-europe' },
  },
  {
    path: 'bluetooth-settings',
    load: () =>
      import('../../pages/accessories/bluetooth-settings.component').then(
        (m) => m.BluetoothSettingsPage,
      ),
    audience: 'bluetooth',
    menu: { group: 'settings', label: 'bluetooth_settings', icon: 'bluetooth' },
  },
  {
    path: 'notification-settings-page',
    load: () =>
      import('../../pages/settings/notification-settings.component').then(
        (m) => m.NotificationSettingsComponent,
      ),
    right: ['manage', 'settings', 'settings_notifications'],
    menu: { group: 'settings', label: 'notifications_and_mobile_usage', icon: 'bell' },
  },
  {
    path: 'devices-settings-page',
    load: () =>
      import('../../pages/machines/devices-settings.component').then(
        (m) => m.DevicesSettingsComponent,
      ),
    right: ['access', 'settings', 'settings_device_overview'],
    menu: { group: 'settings', label: 'device_overview', icon: 'feeder' },
  },
  {
    path: 'velnet-registration-settings-page',
    load: () =>
      import('../../pages/cloud/cloud-registration.component').then(
        (m) => m.CloudRegistrationComponent,
      ),
    right: ['access', 'settings', 'settings_velmora_net_registration'],
    menu: { group: 'settings', label: 'velnet_registration', icon: 'mobile-alt' },
  },
  {
    path: 'user-settings-page',
    load: () =>
      import('../../pages/users/user-settings.component').then((m) => m.UserSettingsComponent),
    right: ['access', 'settings', 'settings_user_management'],
    menu: { group: 'settings', label: 'admin_users', icon: 'users-cog' },
  },
  {
    path: 'update-page',
    load: () =>
      import('../../pages/server/update/settings-update.component').then(
        (m) => m.SettingsUpdateComponent,
      ),
    right: ['access', 'settings', 'settings_updates'],
    menu: { group: 'settings', label: 'ur_update', icon: 'download', shownIf: hasServerTools },
  },
  {
    path: 'backup-page',
    load: () =>
      import('../../pages/server/backups/settings-backup.component').then(
        (m) => m.SettingsBackupComponent,
      ),
    right: ['access', 'settings', 'settings_backup'],
    menu: { group: 'settings', label: 'backup', icon: 'trash-restore', shownIf: hasServerTools },
  },
  {
    path: 'network-settings-page',
    load: () =>
      import('../../pages/server/lan/lan-settings.component').then((m) => m.LanSettingsComponent),
    right: ['access', 'settings', 'settings_network'],
    menu: {
      group: 'settings',
      label: 'ur_network_settings',
      icon: 'network-wired',
      shownIf: hasServerTools,
    },
  },
  {
    path: 'wifi-settings-page',
    load: () =>
      import('../../pages/server/wifi/wifi-settings.component').then(
        (m) => m.WifiSettingsComponent,
      ),
    right: ['access', 'settings', 'settings_wifi'],
    menu: { group: 'settings', label: 'wlan_settings', icon: 'router', shownIf: hasServerTools },
  },
  {
    path: 'data-privacy-page',
    load: () =>
      import('../../pages/server/privacy/data-privacy.component').then(
        (m) => m.DataPrivacyComponent,
      ),
    right: ['access', 'settings', 'settings_data_privacy'],
    menu: { group: 'settings', label: 'DSGVO', icon: 'codes-of-law-white' },
  },
  {
    path: 'velmora-link-settings-page',
    load: () =>
      import('../../pages/links/velmora-link.component').then((m) => m.VelmoraLinkComponent),
    right: ['access', 'settings', 'settings_velmora_link'],
    menu: { group: 'settings', label: 'velmora_link', icon: 'exchange-alt' },
  },
  {
    path: 'info-settings-page',
    load: () =>
      import('../../pages/server/information/info-settings.component').then(
        (m) => m.InfoSettingsComponent,
      ),
    right: ['access', 'settings', 'settings_info'],
    menu: { group: 'settings', label: 'information', icon: 'info-circle' },
  },
  {
    path: 'app-debug-log',
    load: () =>
      import('../../pages/feeders/status/debug-log.component').then((m) => m.DebugLogComponent),
    audience: 'developer',
    menu: { group: 'settings', label: 'debug', icon: 'bug' },
  },
  {
    path: 'app-sensor-data-page',
    load: () =>
      import('../../pages/accessories/sensor-data.component').then((m) => m.SensorDataPage),
    parts: () => [import('../../controls/chart/drawing')],
    menu: { label: 'sensors', icon: 'microchip' },
  },

  // Without a row in the menu.
  {
    path: loginPage,
    load: () =>
      import('../../pages/login/login-dialog.component').then((m) => m.LoginDialogComponent),
    audience: 'everybody',
  },
  {
    path: 'app-verification',
    load: () =>
      import('../../pages/registration/verification.component').then(
        (m) => m.VerificationComponent,
      ),
    audience: 'everybody',
  },
  {
    path: 'app-registration',
    load: () =>
      import('../../pages/registration/registration.component').then(
        (m) => m.RegistrationComponent,
      ),
    audience: 'everybody',
  },
  {
    path: 'product_dsgvo',
    load: () =>
      import('../../pages/server/privacy/product-dsgvo.component').then(
        (m) => m.ProductDsgvoComponent,
      ),
    audience: 'everybody',
  },
  {
    path: 'vnc-dvx-demo-page',
    load: () =>
      import('../../pages/displays/demo-pages.component').then((m) => m.VncDvxDemoPageComponent),
    audience: 'feeder-demo',
  },
  {
    path: 'vnc-pj-demo-page',
    load: () =>
      import('../../pages/displays/demo-pages.component').then((m) => m.VncPjDemoPageComponent),
    audience: 'scale-demo',
  },
  {
    path: 'app-production-page',
    load: () =>
      import('../../pages/server/production.component').then((m) => m.ProductionComponent),
  },
  {
    path: 'app-controls',
    load: () => import('../../pages/controls/controls.component').then((m) => m.ControlsComponent),
    audience: 'developer',
  },
];
