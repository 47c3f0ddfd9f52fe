/** Every message on the bus with what it carries, so that a slip in a name does not compile. */
import type { SelectItem } from '../window/dialogs';
import type { ToldData, ToldWhole } from '../transport/dispatch';
import type { ServerMessage } from '../transport/protocol';
import type { DeviceTree, Feeder } from './device-records';
import type {
  Calf,
  Calves,
  GroupGraph,
  Notification,
  Settings,
  UnitTable,
  VelnetState,
} from './records';

interface Told {
  GET_CALVES_LISTS_ISO: Calves;
  GET_CALF_LIST_ISO: Calf;
  REMOVE_CALF: Calf;
  /** The `CALF_iso` of a calf whose feeder was removed. */
  DELETE_CALVES_LISTS_ISO: string;
  EVENT_GROUP_graph: GroupGraph;
  /** Of one group, or an answer about all of them. */
  EVENT_GROUP_option: ServerMessage;
  EVENT_EQUIPMENT: ServerMessage;
  EVENT_OPTIONS: ServerMessage;
  /** Null when the value came with a list of calves. */
  EVENT_MILK_USAGE: ServerMessage | null;

  GET_DEVICES: DeviceTree;
  GET_FEEDER: Record<string, Feeder>;
  GET_SETTINGS: Settings;
  GET_UNITS: UnitTable;
  GET_NOTIFICATIONS: Notification[];
  VELNET_STATE_CHANGED: VelnetState;
  SET_REGISTRATION_TOKEN: ServerMessage;

  /** Null once the app has turned to the farm, the server's answer when it comes. */
  SELECT_FARM: ServerMessage | null;
  EVENT_LOGIN: Settings;
  EVENT_APP_ONLINE: unknown;

  NAVIGATE_TO_PAGE: string | string[];
  /** The result of a health check is on its way to the farm. */
  SAVED_HEALTHSCORER: { iso: string };
  TRIGGER_CHANGE_DETECTION: 'footer' | null;
  /** Closes what a page has opened; null once it is closed. The header's way back calls it first. */
  SET_HEADER_BACK_BUTTON_CALLBACK: (() => void) | null;
  /** True when the filter bars of table pages are hidden. */
  FILTER_CHANGED: boolean;
  /** The id of the select that opened the overlay over the whole app. */
  OPEN_SELECT: string;
  SELECT_ITEM: { id: string; obj: SelectItem };
}

/** Names that say it all. */
type Bare =
  | 'EVENT_CALF_LIST_CHANGED'
  | 'EVENT_CONSUM_ALARM'
  | 'GET_ARCHIVE_BOXES'
  | 'GET_ARCHIVE_CALVES'
  | 'GET_FEEDER_AND_GROUPS'
  | 'GET_SETTINGS_EQUIPMENT'
  | 'GET_TIMEZONE'
  | 'EVENT_SETTINGS_STATION'
  | 'STATION_MODE_CONCENTRATE'
  | 'STATION_MODE_SCALE'
  | 'EVENT_ASSIGNABLE_LIFE_IDS_LOADED'
  | 'EVENT_ASSIGNABLE_LIFE_IDS_UPDATE'
  | 'EVENT_ONLINE'
  | 'EVENT_OFFLINE'
  | 'EVENT_LOGOUT'
  | 'EVENT_UPDATE_USER'
  | 'ONLINE_STATE_CHANGED'
  | 'EVENT_ENTERING_CURRENT_OPEN_PAGE'
  | 'EVENT_velmora_selection_changed'
  | 'INFO_CHANGED'
  | 'SCROLL_TO_BOTTOM'
  | 'SCROLL_TO_TOP'
  | 'SIDE_MENU_SWITCH'
  | 'VIEWPORT_CHANGED';

export type BusMessages = Told &
  Record<ToldWhole, ServerMessage> &
  Record<ToldData, unknown> &
  Record<Bare, null>;

export type BusState = keyof BusMessages;

export type BusMessage = {
  [State in BusState]: { state: State; data: BusMessages[State] };
}[BusState];

/** What a poster gives beside the name: nothing where null will do. */
export type BusData<State extends BusState> = null extends BusMessages[State]
  ? [data?: BusMessages[State]]
  : [data: BusMessages[State]];
