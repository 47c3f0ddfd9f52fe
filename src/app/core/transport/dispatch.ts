/**
 * Where each received message goes: into the stores first, then onto the message bus. Many events
 * travel under the name of a command.
 */
import type { PvnBoxesArchiveService } from '../../areas/boxes/boxes-archive-service';
import type { LoginService } from '../session/login-service';
import type { DataHandler } from '../store/data-handler';
import type { DevicesService } from '../store/devices-service';
import type { NotificationService } from '../store/notification-service';
import type { BusData, BusMessages, BusState } from '../store/bus-messages';
import type { UserAccess } from '../store/records';
import { isRecord, recordOf } from '../values';
import type { Attempt } from './attempt';
import type { FarmChoice } from './farm-choice';
import type { ServerMessage } from './protocol';

export interface Receivers {
  dataHandler: DataHandler;
  devicesService: DevicesService;
  notifications: NotificationService;
  login: LoginService;
  pvnBoxesArchiveService: PvnBoxesArchiveService;
  farmChoice: FarmChoice;
  sendPing: () => void;
  networkSettingsChanged: () => void;
  checkIfUpdateRunning: (message: ServerMessage) => void;
}

/** Messages that others hear of whole, and those of which they hear the data. */
export type ToldWhole =
  | (typeof wholeByType)[number]
  | (typeof wholeByCmd)[number]
  | 'EVENT_CALF_history'
  | 'EVENT_FEEDER_STATISTICS'
  | 'EVENT_UPDATE_SETTINGS'
  | 'EVENT_UPDATE_SYSTEM_STATUS'
  | 'EVENT_get_pvn4_swget'
  | 'EVENT_pj_api:list_weighing';
export type ToldData =
  | (typeof dataByType)[number]
  | (typeof dataByCmd)[number]
  | 'EVENT_CALF_history_reset'
  | 'EVENT_CLEAR_history'
  | 'GET_CALF_history';

type Step = (to: Receivers, message: ServerMessage) => unknown;
type Steps = Record<string, Step[]>;

/** A step that fails costs only itself. */
export function dispatch(message: ServerMessage, to: Receivers, attempt: Attempt): void {
  const { event_type = '', cmd = '' } = message;
  for (const step of events.get(event_type) ?? []) attempt(event_type, () => step(to, message));
  for (const step of commands.get(cmd) ?? []) attempt(cmd, () => step(to, message));
}

const whole = (message: ServerMessage) => message;
const data = (message: ServerMessage): unknown => message.data;
const nothing = () => null;

function post<State extends BusState>(
  state: State,
  payload: (message: ServerMessage) => BusMessages[State],
): Step {
  return ({ dataHandler }, message) =>
    dataHandler.sendMessageCallback(state, ...([payload(message)] as BusData<State>));
}

/** A second row for one name would silently take the place of the first. */
export function onlyRows<Row>(...groups: Record<string, Row>[]): ReadonlyMap<string, Row> {
  const rows = new Map<string, Row>();
  for (const [name, row] of groups.flatMap((group) => Object.entries(group))) {
    if (rows.has(name)) throw new Error(`"${name}" has two rows.`);
    rows.set(name, row);
  }
  return rows;
}

/** Messages that go onto the bus under their own name. */
function repost<State extends BusState>(
  names: readonly State[],
  payload: (message: ServerMessage) => BusMessages[State],
): Steps {
  return Object.fromEntries(names.map((name) => [name, [post(name, payload)]]));
}

/**
 * What only goes onto the bus, under its own name: as a whole or its data, and by the field of the
 * message that bears the name, `event_type` or `cmd`.
 */
const dataByType = ['EVENT_NOTE', 'EVENT_ASSIGNABLE_LIFE_ID', 'EVENT_ASSIGNABLE_LIFE_IDS'] as const;
const wholeByType = [
  'EVENT_calendar',
  'VORDA_FEEDER_LAST_ONLINE_TIMESTAMP',
  'EVENT_VISIT_OVERVIEW_current',
  'EVENT_STATIONS',
  'pj_analyse:list_calves',
  'pj_analyse:list_calves_analysed',
  'pj_analyse:weighing_analyse',
  'pj_api:weighing_config',
  'dataprovider:config',
  'EVENT_delete_calendar_entry',
  'EVENT_SHELLY_SENSOR_DATA',
] as const;
const dataByCmd = [
  'GET_ALL_FARM_USERS',
  'EVENT_VELMORA_DESCRIPTION',
  'EVENT_FILTER_SETTINGS',
] as const;
const wholeByCmd = [
  'EVENT_INTERNET',
  'EVENT_UPLOAD_UPDATE',
  'EVENT_UPDATE_STATE',
  'EVENT_DATE_TIME_SETTINGS',
  'EVENT_NETWORK_SETTINGS',
  'EVENT_NETWORK_STATE',
  'EVENT_WLAN_SCAN_RESULTS',
  'EVENT_SYSTEM_BACKUP',
  // Answers "GET_CDM_SERVER_STATES".
  'CDM_SERVER_STATES',
  'EVENT_DMS_PDF_STATUS',
  'pj_analyse:list_calves',
  'pj_analyse:list_calves_analysed',
  'pj_analyse:weighing_analyse',
  'pj_api:list_weighing',
  'pj_api:weighing_config',
  'dataprovider:config',
  'EVENT_pvn4_curves',
  'EVENT_pvn4_events',
  'EVENT_pvn4_timer',
  'EVENT_pvn4_dosing_level',
  'EVENT_pvn4_alarm_settings',
  'EVENT_pvn4_box',
  'EVENT_delete_pvn4_box',
  'EVENT_pvn4_box_event',
  'EVENT_pvn4_process_data',
  'EVENT_pvn4_process',
  'EVENT_pvn4_swget',
  'EVENT_pvn4_sync_state',
  'GET_pvn4_boxes',
  'GET_pvn4_last_boxes_events',
  'GET_pvn4_processes',
  'GET_pvn4_sync_states',
  'GET_calendar_devices',
  'GET_process_export_progress',
  'GET_boxes_export_progress',
  'GET_EXPORT_STATE',
  'GET_PJ_EXPORT_STATE',
  'GET_SCALORA_EXPORT_SETTINGS',
] as const;

const setEquipment: Step[] = [
  ({ dataHandler }, message) => dataHandler.setEquipment(message),
  post('GET_SETTINGS_EQUIPMENT', nothing),
];
const setSettingsStation: Step[] = [
  ({ devicesService }, message) => devicesService.setSettingsStation(message),
  post('EVENT_SETTINGS_STATION', nothing),
];
const setSystemStatus: Step[] = [
  ({ devicesService }, message) => devicesService.setSystemStatus(message),
  post('EVENT_UPDATE_SYSTEM_STATUS', whole),
];
const setUserLogin: Step[] = [({ login }, message) => login.setUserLogin(message)];

/** By `event_type`. */
const events = onlyRows<Step[]>(
  {
    EVENT_GROUP_option: [({ dataHandler }, message) => dataHandler.receiveGroupOptions(message)],
    EVENT_GROUP_graphs: [({ dataHandler }, message) => dataHandler.receiveGroupGraph(message)],
    EVENT_OPTIONS: [({ dataHandler }, message) => dataHandler.receiveOptions(message)],
    EVENT_SETTINGS_EQUIPMENT: setEquipment,
    EVENT_LIST: [({ dataHandler }, message) => dataHandler.receiveCalvesList(message)],
    EVENT_ALARM: [({ dataHandler }, message) => dataHandler.receiveCalvesAlarm(message)],
    EVENT_CALF_data: [({ dataHandler }, message) => dataHandler.updateCalfData(message)],
    EVENT_CALF_history: [
      ({ dataHandler }, message) => dataHandler.updateCalfHistory(message),
      post('EVENT_CALF_history', whole),
    ],
    EVENT_MILK_USAGE: [({ dataHandler }, message) => dataHandler.setMilkUsage(message)],
    EVENT_FEEDER_STATISTICS: [
      ({ dataHandler }, message) => dataHandler.receivePushedStatistics(message),
      post('EVENT_FEEDER_STATISTICS', whole),
    ],
    EVENT_SETTINGS_STATION: setSettingsStation,
    EVENT_SYSTEM_STATUS: setSystemStatus,
    EVENT_CONSUM_ALARM: [({ dataHandler }, message) => dataHandler.receiveConsumAlarm(message)],
    // Pushed weighings are told apart from those that a page has asked for.
    'pj_api:list_weighing': [post('EVENT_pj_api:list_weighing', whole)],
    EVENT_calendar_velnet: [post('EVENT_calendar', whole)],
  },
  repost(dataByType, data),
  repost(wholeByType, whole),
);

/** By `cmd`: replies and broadcasts. */
const commands = onlyRows<Step[]>(
  {
    PING: [({ sendPing }) => sendPing()],

    GET_GROUP_options: [({ dataHandler }, message) => dataHandler.receiveGroupOptions(message)],
    GET_OPTIONS: [({ dataHandler }, message) => dataHandler.receiveOptions(message)],
    GET_SETTINGS_EQUIPMENT: setEquipment,
    GET_SETTINGS_STATION: setSettingsStation,
    GET_SYSTEM_STATUS: setSystemStatus,
    GET_MILK_USAGE: [({ dataHandler }, message) => dataHandler.setMilkUsage(message)],
    GET_FEEDER_AND_GROUPS: [
      ({ dataHandler }, message) => dataHandler.receiveFeederAndGroups(message),
    ],
    GET_FEEDER_STATISTICS: [
      ({ dataHandler }, message) => dataHandler.receiveFeederStatistics(message),
    ],
    GET_CONSUM_ALARM: [({ dataHandler }, message) => dataHandler.receiveConsumAlarm(message)],

    GET_LIST: [({ dataHandler }, message) => dataHandler.receiveCalvesList(message)],
    GET_CALVES: [({ dataHandler }, message) => dataHandler.receiveCalves(message)],
    GET_ALL_CALVES: [({ dataHandler }, message) => dataHandler.receiveCalves(message)],
    GET_CALF_history: [
      ({ dataHandler }, message) => dataHandler.receiveCalfHistory(message),
      post('GET_CALF_history', data),
    ],
    EVENT_CLEAR_history: [
      ({ dataHandler }, message) => dataHandler.clearHistory(message),
      post('EVENT_CLEAR_history', ({ api_mac }) => api_mac),
    ],
    EVENT_CALF_history_reset: [
      ({ dataHandler }, { CALF_iso }) => dataHandler.setHistoryState(CALF_iso, false),
      post('EVENT_CALF_history_reset', ({ api_mac }) => api_mac),
    ],
    GET_ARCHIVE_CALVES: [({ dataHandler }, message) => dataHandler.setArchiveCalves(message)],
    EVENT_archive_boxes: [
      ({ pvnBoxesArchiveService }, message) => pvnBoxesArchiveService.setArchiveBoxes(message),
    ],

    GET_SETTINGS: [
      async ({ dataHandler, networkSettingsChanged }, message) => {
        await dataHandler.receiveSettings(message);
        networkSettingsChanged();
      },
    ],
    GET_TIMEZONE: [({ dataHandler }, message) => dataHandler.receiveTimezone(message)],
    GET_USER_ACCESS: [
      ({ dataHandler }, { data }) =>
        dataHandler.setUserAccess(isRecord(data) ? (data as UserAccess) : undefined),
      post('SIDE_MENU_SWITCH', nothing),
    ],
    SELECT_FARM: [({ farmChoice }, message) => farmChoice.answered(message)],
    SET_REGISTRATION_TOKEN: [
      ({ dataHandler }, message) => dataHandler.setRegistrationToken(message),
    ],
    VELNET_STATE: [({ dataHandler }, message) => dataHandler.setLocalVelmoraVelnetState(message)],
    GET_DEVICES: [
      ({ dataHandler, devicesService, login }, { data }) => {
        const { devices, farm_id } = recordOf(data);
        if (!devices) return;
        if (typeof farm_id === 'number' || typeof farm_id === 'string') {
          // A window that was away may have missed that somebody else has logged in.
          const known = dataHandler.getFarmId();
          if (known !== undefined && String(known) !== String(farm_id)) login.clearFarm();
          dataHandler.setFarmId(farm_id);
        }
        devicesService.setDevices(devices, true);
      },
    ],

    GET_NOTIFICATIONS: [({ dataHandler }, message) => dataHandler.receiveNotifications(message)],
    GET_NOTIFICATION: [({ dataHandler }, message) => dataHandler.receiveNotification(message)],
    SET_NOTIFICATION_UNREAD: [
      ({ notifications }, message) => notifications.setNotificationUnread(message),
    ],
    SET_NOTIFICATION_READ: [
      ({ notifications }, message) => notifications.setNotificationRead(message),
    ],
    SET_ALL_NOTIFICATIONS_READ: [({ notifications }) => notifications.setNotificationsRead()],

    LOGIN: setUserLogin,
    LOGIN_TECHNICIAN: setUserLogin,
    RECONNECT: [
      async ({ login, networkSettingsChanged }, message) => {
        await login.receiveReconnect(message);
        networkSettingsChanged();
      },
    ],

    EVENT_UPDATE_SETTINGS: [
      post('EVENT_UPDATE_SETTINGS', whole),
      ({ checkIfUpdateRunning }, message) => checkIfUpdateRunning(message),
    ],
    GET_INTERNET: [post('EVENT_INTERNET', whole)],
    GET_pvn4_swget: [post('EVENT_get_pvn4_swget', whole)],
  },
  repost(dataByCmd, data),
  repost(wholeByCmd, whole),
);
