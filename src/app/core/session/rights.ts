/** The rights that a farm gives its users: by area of the app, and by item of an area. */

export type Right = 'access' | 'manage';

/** Each area with the items that have rights of their own. */
interface Items {
  start_page: never;
  sop: never;
  calendar: never;
  lumora: never;
  health_score: never;
  health_score_v2: never;
  feeder:
    | 'feeder_overview'
    | 'feeder_calf_list'
    | 'feeder_config'
    | 'feeder_curves'
    | 'feeder_export'
    | 'feeder_remote_access'
    | 'feeder_help';
  feeder_settings: 'feeder_config';
  pvn:
    | 'pvn_boxes_list'
    | 'pvn_remaining_amount'
    | 'pvn_curves'
    | 'pvn_timer'
    | 'pvn_alerts'
    | 'pvn_dosings'
    | 'pvn_events'
    | 'pvn_export';
  life_ids: 'manage_life_ids';
  pj:
    | 'pj_weighing_list'
    | 'pj_calves_list'
    | 'pj_analyse'
    | 'pj_export'
    | 'pj_remote_access'
    | 'pj_help';
  settings:
    | 'settings_general'
    | 'settings_velmora'
    | 'settings_date_time'
    | 'settings_notifications'
    | 'settings_device_overview'
    | 'settings_velmora_net_registration'
    | 'settings_user_management'
    | 'settings_updates'
    | 'settings_backup'
    | 'settings_network'
    | 'settings_wifi'
    | 'settings_velmora_link'
    | 'settings_data_privacy'
    | 'settings_info';
}

export type RightsArea = keyof Items;
export type RightsItem<Area extends RightsArea = RightsArea> = Items[Area];

/** A right by its kind, the area, and perhaps an item of that area. */
export type NeededRight = {
  [Area in RightsArea]: readonly [right: Right, area: Area, item?: RightsItem<Area>];
}[RightsArea];
