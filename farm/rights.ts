/** What a user may open and change in the app, in the form in which the server keeps it. */
export type Right = 'granted' | 'none' | 'granted_fixed' | 'none_fixed';
export type Rights = Record<string, Record<string, Right | Record<string, Right>>>;

const pages: Record<string, string[]> = {
  start_page: [],
  sop: [],
  calendar: [],
  lumora: [],
  health_score: [],
  health_score_v2: [],
  feeder: [
    'feeder_overview',
    'feeder_calf_list',
    'feeder_config',
    'feeder_curves',
    'feeder_export',
    'feeder_remote_access',
    'feeder_help',
  ],
  feeder_settings: ['feeder_config'],
  pvn: [
    'pvn_boxes_list',
    'pvn_remaining_amount',
    'pvn_curves',
    'pvn_timer',
    'pvn_alerts',
    'pvn_dosings',
    'pvn_events',
    'pvn_export',
  ],
  life_ids: ['manage_life_ids'],
  pj: [
    'pj_weighing_list',
    'pj_calves_list',
    'pj_analyse',
    'pj_export',
    'pj_remote_access',
    'pj_help',
  ],
  settings: [
    'settings_general',
    'settings_velmora',
    'settings_date_time',
    'settings_notifications',
    'settings_device_overview',
    'settings_velmora_net_registration',
    'settings_user_management',
    'settings_updates',
    'settings_backup',
    'settings_network',
    'settings_wifi',
    'settings_velmora_link',
    'settings_data_privacy',
    'settings_info',
  ],
};

/** The same rights on every page. */
export function rights(access: Right, manage: Right): Rights {
  return Object.fromEntries(
    Object.entries(pages).map(([area, items]) => [
      area,
      { access, manage, ...Object.fromEntries(items.map((item) => [item, { access, manage }])) },
    ]),
  );
}
