/** The farm's records as the server sends them, with the fields that the app reads. */
import type { FeederAddress } from '../transport/protocol';

export type LabelTable = Readonly<Record<string, string>>;

export interface NotificationCategory {
  type: number;
  /** Label key. */
  name?: string;
  color: string;
  state: unknown;
}

/** The server's settings object; replaced whole on each update. */
export interface Settings {
  language?: string;
  /** Offered language codes. */
  languages?: string[];
  /** Label table of the language, from the app's own files. */
  translations?: LabelTable;
  dateformat?: string;
  timezone?: string;
  weight?: number | string;
  smallweight?: number | string;
  volume?: number | string;
  smallvolume?: number | string;
  temp?: number | string;
  speed?: number | string;
  lom?: { lom_length?: number };
  /** How the farm writes ear tags; `life_id_placeholder` digits of a template are typed anew. */
  life_id?: { country?: string; life_id_length?: number; life_id_placeholder?: number };
  message_categories?: NotificationCategory[];
  message_categories_parsed?: Record<string, boolean>;
  /** Whether the cloud connection may use mobile data. */
  mobile_usage?: boolean;
  notification_display?: boolean;
  fix_notch?: boolean;
  helppopup?: boolean;
  clock_need_sync?: boolean;
  is_developer?: boolean;
  is_admin?: boolean;
  is_service?: boolean;
  summary_settings?: unknown;
  timestamp_healthscore_agreement?: number;
  velnet_registration?: unknown;
  rest_feeding_state?: string;
  /** The user's own column pages of the calf list and of the archive. */
  calves_list_settings?: unknown;
  calf_archive_settings?: unknown;
  /** The same of the boxes that milk taxis feed. */
  boxes_list_settings?: unknown;
  boxes_archive_settings?: unknown;
  /** How files with feeder data and with weighings are written. */
  drovik_export_settings?: unknown;
  scalora_export_settings?: unknown;
}

export interface Unit {
  id: number;
  label?: string;
  /** Label key of the unit's display name. */
  einheiten_label: string;
  context: 'weight' | 'smallweight' | 'volumen' | 'smallvolume' | 'temp' | 'speed';
  /** Factor from the base unit of the context. */
  calc: number;
  /** Number of decimals. */
  nachkomma: number;
}
export type UnitTable = Record<string, Unit>;

export type AccessValue = 'granted' | 'granted_fixed' | 'none' | 'none_fixed';
/** Area to right to value, or area to sub-area to right to value. */
export type UserAccess = Record<string, Record<string, AccessValue | Record<string, AccessValue>>>;

export interface TechnicianFarm {
  farm_id: number | string;
  farm_name: string;
  /** Unix seconds; 0 when never used. */
  last_usage: number;
}
export type TechnicianFarms = Record<string, TechnicianFarm>;

export interface VelnetState {
  state?: unknown;
  farm_name?: string;
  device_mac?: string;
}

/** The `data` of a successful login, stored whole; an empty record when logged out. */
export interface UserLogin {
  login_token?: string;
  session_token?: string;
  user_id?: number;
  user_name?: string;
  farm_id?: number | string;
  farm_name?: string;
  farm_ids?: TechnicianFarms;
  technician?: boolean;
  units?: UnitTable;
  user_access?: UserAccess;
  products?: Record<string, unknown>;
  local_velmora_version?: number | string;
  language?: string;
  settings?: Settings;
  summary_settings?: unknown;
  timestamp_healthscore_agreement?: number;
  timestamp_healthscorer_agreement?: number;
  velnet_registration?: unknown;
  current_browser_version?: string;
  current_ios_app_version?: string;
  current_windows_app_version?: string;
  current_android_app_version?: string;
  /** Added by the app: where the login was made. */
  environment?: string;
  /** Added by the app: the user has not answered yet whether he agrees to the privacy terms. */
  privacy_open?: boolean;
}

export interface CalfListEntry {
  /** 1 when the calf is on the feeder. */
  active?: number;
  credit?: number;
  alarm?: number;
}

/** 1 while the alarm lasts. The value is absent as long as the feeder cannot tell it. */
export interface AlarmState {
  state: number;
  value: number | null;
}

export interface CalfAlarm {
  amount?: AlarmState;
  speed?: AlarmState;
  last_visit?: AlarmState;
  visits?: AlarmState;
  brk?: AlarmState;
  /** Ages in days at which the calf stood on the alarm list. */
  alarm_days?: number[];
}

export interface HistoryVisit {
  time_start?: number;
  time_end?: number;
  /** When the calf's next feeding right begins. */
  time_next_right?: number;
  consumed?: number;
  visit_amount?: number;
  speed?: number;
  /** Newer feeders: start and end as fractions of the day, and what came of the visit. */
  ps?: number;
  pe?: number;
  type?: number | string;
}

export interface CalfHistoryDay {
  visits?: Record<string, HistoryVisit>;
  /** Newer feeders: the day's start on their own clock, and the day summed up. */
  tsd?: number;
  speed?: number;
  /** In ml. */
  consumed?: number;
  cnt_drink?: number;
  cnt_brk?: number;
  cnt_total?: number;
  visits_by_type?: Record<string, { cnt?: number }>;
  /** Visits were told since, which the sums lack. */
  hasOldSums?: boolean;
}

/** Days 0 (today) to 3. */
export type CalfHistory = Record<string, CalfHistoryDay>;

/** What the calf got in its whole stay, in ml and g. Feeders leave out what they do not give. */
export interface CalfStats {
  days_consuming?: number;
  days_total?: number;
  cons_amount?: number;
  MAT_1?: number;
  MAT_3?: number;
  milk?: number;
  ADDITIVE_1?: number;
  ADDITIVE_2?: number;
  ADDITIVE_3?: number;
  ADDITIVE_4?: number;
}

/** Milk in ml, concentrate in g. The first feeders send yes and no as text. */
export interface Calf extends FeederAddress {
  CALF_iso?: string;
  CALF_number?: number;
  /** Ear tag as 15 digits. */
  CALF_lom?: string;
  /** Feeding group, counted from 0. */
  CALF_grp?: number | string;
  /** Unix seconds. */
  CALF_birth?: number | string;
  /** In days. */
  CALF_age?: number | string;
  CALF_pen?: number;
  CALF_priority?: number;
  /** What the calf may drink in a day and at most in one visit. */
  CALF_day_amount?: number;
  CALF_visit_amount?: number;
  CALF_day_consumed?: number;
  /** What it can no longer drink of today's amount. */
  CALF_impossible_amount?: number;
  CALF_prev_day_amount?: number;
  CALF_prev_day_consumed?: number;
  /** In ml a minute. */
  CALF_day_speed?: number;
  CALF_prev_day_speed?: number;

  // Times of the feeder: its wall clock, counted as if it showed UTC.
  CALF_next_right?: number;
  CALF_last_visit_pj?: number;
  /** By kind of visit: 1 is milk, 11 concentrate; 0 for never. */
  last_visit?: Readonly<Record<number, number>>;
  CALF_STATUS_HAS_RIGHT?: number | string;
  /** A right that the calf does not use grows older in place of passing. */
  CALF_STATUS_AGING?: number | string;

  CALF_concentrate_day_amount?: number;
  CALF_concentrate_day_consumed?: number;
  CALF_concentrate_prev_day_amount?: number;
  CALF_concentrate_prev_day_consumed?: number;
  CALF_concentrate_stomach_empty_time?: number;
  CALF_STATUS_HAS_CONCENTRATE_RIGHT?: number | string;

  /** In kg, and the daily growth in g. */
  CALF_weight?: number;
  CALF_weight_start?: number;
  CALF_weight_dwg?: number;
  CALF_amount_offset_weight_current?: number;
  CALF_sorvina?: number;
  stats?: CalfStats;

  KRV_number?: number | string;
  list?: CalfListEntry;
  alarm?: CalfAlarm;
  history?: CalfHistory;
  has_history?: boolean;
  /** Time of the list that last named the calf, and by how many seconds the feeder's clock is behind. */
  time?: number;
  time_diff?: number;
  /** Until when the feeder is known to have told what the calf drinks, in Unix seconds. */
  told?: number;
}
/** By `CALF_iso`. Built without prototype: the keys come from outside. */
export type Calves = Record<string, Calf>;

export interface ArchiveCalf extends FeederAddress {
  id?: number | string;
  calf_archiv_filename?: string;
  /** The calf's own number. */
  number?: number | string;
  /** Unix seconds. */
  birth?: number | string;
  /** Ear tag as 15 digits. */
  lom?: string;
  /** When it came to the feeder and left it. */
  time_attach?: number;
  time_detach?: number;
  /** Sums over its life, as the feeder has them. */
  summary?: unknown;
}

export type FeedingGroupList = number[];
export type GroupOptions = Record<string, Record<string, unknown>>;
export type GroupGraph = Record<string, unknown>;

export interface FeederStatistics {
  api?: string;
  vorda_api?: string;
  data: unknown;
  /** When the controller told them, in Unix seconds. */
  told: number;
}

export interface ProductHelpItem {
  product_id: number;
  key: string;
  label: string;
  f: string;
  folder: string;
  page: number;
  active: boolean;
}

/** A notification as the list shows it. */
export interface Notification {
  id: number | string;
  type: number;
  label: string;
  data: unknown;
  system_label: string;
  system_name: string;
  timestamp: number;
  message_read: boolean;
  farm_id?: number | string;
  error_code?: string | number;
  farm_name: string | null;
  is_technician: boolean;
  icon?: string;
  head: string;
  content: string;
  message_read_temp: boolean;
  search: string;
  color?: string;
  state?: unknown;
}
