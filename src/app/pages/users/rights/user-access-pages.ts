/** What the rights of a user are about: areas of the app and their pages, as the menu shows them. */
import type { LabelKey } from '../../../core/format/label-keys';
import type { RightsArea, RightsItem } from '../../../core/session/rights';
import type { PageIconName } from '../../../shell/frame/page-icons';

export interface UserAccessPage {
  /** The area, and the page in it; an area's own row has none. */
  readonly key1: RightsArea;
  readonly key2?: RightsItem;
  readonly label: LabelKey;
  readonly icon: PageIconName;
  /** What only this area has of two with the same name. */
  readonly pages?: readonly LabelKey[];
}

type PageRow<Area extends RightsArea> = readonly [
  page: RightsItem<Area>,
  label: LabelKey,
  icon: PageIconName,
];

const area = <Area extends RightsArea>(
  key1: Area,
  label: LabelKey,
  icon: PageIconName,
  ...pages: readonly PageRow<Area>[]
): UserAccessPage[] => [
  { key1, label, icon },
  ...pages.map(([key2, label, icon]) => ({ key1, key2, label, icon })),
];

export const user_access_pages: readonly UserAccessPage[] = [
  area('start_page', 'ur_start_page', 'home'),
  area('sop', 'sop', 'tasks'),
  area('calendar', 'ur_calendar', 'calendar-alt'),
  area('health_score', 'health_check', 'medical-bag'),
  area('health_score_v2', 'health_check', 'medical-bag').map((row): UserAccessPage => ({
    ...row,
    pages: ['bad_list', 'configurator'],
  })),
  area(
    'feeder',
    'ur_feeder',
    'feeder',
    ['feeder_overview', 'info_automatendaten_head', 'presentation'],
    ['feeder_calf_list', 'info_kaelberdaten_head', 'cow'],
    ['feeder_config', 'ur_feeder_settings', 'feeder-settings'],
    ['feeder_curves', 'curves', 'feedingcurves'],
    ['feeder_export', 'export', 'file-export'],
    ['feeder_remote_access', 'remote_control', 'desktop'],
    ['feeder_help', 'page_manual', 'book'],
  ),
  area(
    'pvn',
    'Pelvano',
    'pvn',
    ['pvn_boxes_list', 'boxes_list', 'pvn'],
    ['pvn_remaining_amount', 'rest', 'fill'],
    ['pvn_curves', 'curves', 'feedingcurves'],
    ['pvn_timer', 'ur_timer', 'alarm-clock'],
    ['pvn_alerts', 'alerts', 'exclamation-triangle'],
    ['pvn_dosings', 'pvn_errors_79', 'chart-area'],
    ['pvn_events', 'ur_events', 'bolt'],
    ['pvn_export', 'export', 'file-export'],
  ),
  area('life_ids', 'earmarkers', 'life-id', ['manage_life_ids', 'NAV_HELP_eartag', 'life-id']),
  area(
    'pj',
    'ur_scale',
    'balance-scale',
    ['pj_weighing_list', 'NAV_List', 'scalora-weight'],
    ['pj_calves_list', 'NAV_List_active', 'scalora-calf'],
    ['pj_analyse', 'analysis', 'chart-line'],
    ['pj_export', 'export', 'file-export'],
    ['pj_remote_access', 'remote_control', 'desktop'],
    ['pj_help', 'page_manual', 'book'],
  ),
  area(
    'settings',
    'config',
    'cogs',
    ['settings_general', 'ur_settings_general', 'sliders-v'],
    ['settings_velmora', 'Velmora', 'desktop'],
    ['settings_date_time', 'ur_date_time', 'globe-europe'],
    ['settings_notifications', 'notifications_and_mobile_usage', 'bell'],
    ['settings_device_overview', 'device_overview', 'feeder'],
    ['settings_velmora_net_registration', 'velnet_registration', 'mobile-alt'],
    ['settings_user_management', 'admin_users', 'users-cog'],
    ['settings_updates', 'ur_update', 'download'],
    ['settings_backup', 'backup', 'trash-restore'],
    ['settings_network', 'ur_network_settings', 'network-wired'],
    ['settings_wifi', 'wlan_settings', 'router'],
    ['settings_velmora_link', 'velmora_link', 'exchange-alt'],
    ['settings_data_privacy', 'DSGVO', 'codes-of-law-white'],
    ['settings_info', 'information', 'info-circle'],
  ),
].flat();
