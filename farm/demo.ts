/**
 * The demo farm of the relay: a data set from which the app answers its own commands. It is made of
 * the answers that this farm gives.
 */
import { archiveOf, fileOf } from './areas/calves/archive.ts';
import { manualsOf } from './areas/instructions/instructions.ts';
import { machinesIn } from './areas/machines/devices.ts';
import { boxesOf } from './areas/taxis/taxis.ts';
import { Barn } from './barn.ts';
import { Connection } from './connection.ts';
import { daySeconds } from './drinking.ts';
import type { Farm } from './farm.ts';
import { pack, recordOf, sentText } from './wire.ts';
import type { Message } from './wire.ts';

/** Fields that hold times, which the app moves so that the recorded farm looks current. */
const times = [
  'CALF_birth',
  'CALF_concentrate_stomach_empty_time',
  'CALF_last_visit_pj',
  'CALF_next_right',
  'birth',
  'creation_date',
  'end',
  'end_timestamp',
  'added',
  'last_action',
  'last_dosing_timestamp',
  'start',
  'start_timestamp',
  'sync_finished_timestamp',
  'sync_timestamp',
  'time',
  'time_activate',
  'time_added',
  'time_attach',
  'time_detach',
  'time_end',
  'time_next_right',
  'time_start',
  'timestamp',
  'timestamp_healthscore_agreement',
  'timestamp_healthscorer_agreement',
  'tsd',
  'vorda_last_online_timestamp',
];

const farmCommands = [
  'GET_DEVICES',
  'GET_NOTIFICATIONS',
  'GET_CDM_SERVER_STATES',
  'GET_INTERNET',
  'GET_DATE_TIME_SETTINGS',
  'GET_FILTER_SETTINGS',
  'GET_ASSIGNABLE_LIFE_IDS',
  'GET_DOCUMENT_HASH',
  'GET_HEALTHSCORER_SETTINGS',
  'GET_VELMORA_DESCRIPTION',
  'GET_calendar_devices',
  'GET_pvn4_boxes_without_remaining_amount',
  'SOP_GET_OVERVIEW',
];
const feederCommands = [
  'GET_ALL_CALVES',
  'GET_LIST',
  'GET_OPTIONS',
  'GET_SYSTEM_STATUS',
  'GET_MILK_USAGE',
  'GET_SETTINGS_EQUIPMENT',
  'GET_SETTINGS_STATION',
  'GET_FEEDER_STATISTICS',
  'GET_CONSUM_ALARM',
  'GET_CONSUMPTION_stats',
  'GET_VISIT_OVERVIEW',
  'GET_AMMONIA_history',
  'GET_API_config',
  'GET_GROUP_options',
];
const groupCommands = ['GET_GROUP_graph', 'GET_GROUP_graphs'];
const calfCommands = [
  'GET_CALF_history',
  'GET_CALF_detail',
  'GET_CALF_summaries',
  'GET_HEALTHSCORE',
];
const serverCommands = [
  'GET_pvn4_boxes',
  'GET_pvn4_processes',
  'GET_pvn4_sync_states',
  'GET_pvn4_last_boxes_events',
  'GET_pvn4_swget',
  'GET_UPDATE_SETTINGS',
  'GET_NETWORK_SETTINGS',
  'GET_NETWORK_STATE',
  'GET_WLAN_SCAN_RESULTS',
  'GET_SYSTEM_BACKUP',
  'GET_pvn4_backups',
];
const scaleCommands = [
  'pj_analyse:weighing_analyse',
  'pj_analyse:list_calves',
  'pj_analyse:list_calves_analysed',
  'dataprovider:config',
  'pj_api:list_weighing',
  'pj_api:weighing_config',
];

const saved = { cmd: 'SET_VELMORA_LINK_SETTINGS', message: 'SUCCESS' };

function record(farm: Farm, version: number): Message {
  // The app shows a demo farm's wall clock as if it were UTC.
  const barn = new Barn({
    farm_id: 9,
    farm_name: 'quintafarmex',
    seed: 1,
    size: 'normal',
    timezone: 'UTC',
    now: farm.home.now,
  });
  const visitor = new Connection(farm, 'cloud', { message() {}, close() {} });
  const login = visitor.answer({
    cmd: 'LOGIN',
    farm_name: farm.home.farm_name,
    user_name: 'farmer',
    password: 'farmer',
    version: '1.5.17',
  });
  const { farm_id, farm_name } = barn;
  const data = { ...recordOf(login?.['data']), farm_id, farm_name, user_name: 'kavu' };
  visitor.barn = barn;

  const common = {
    dataset_timestamp: barn.now(),
    modify_timestamp_fields: Object.fromEntries(times.map((name) => [name, true])),
  };
  const single = (cmd: string, more?: Message) =>
    [cmd, { ...common, message: visitor.answer({ cmd, ...more }) }] as const;
  const chosen = (commands: string[], find_by: string[], addresses: Message[]) =>
    commands.map((cmd) => {
      const messages = addresses.flatMap((address) => {
        const reply = visitor.answer({ cmd, ...address });
        return reply ? [{ ...address, ...reply }] : [];
      });
      return [cmd, { ...common, find_by, messages }] as const;
    });

  const machines = machinesIn(barn);
  const scales = machines.filter(({ type }) => type === 'PJ').map(({ device_mac }) => device_mac);
  const calves = [...barn.calves.values()].map(({ CALF_iso, feeder }) => ({
    ...feeder.address,
    CALF_iso,
  }));
  const archive = archiveOf(barn).map((calf) => ({
    ...calf.feeder.address,
    calf_archiv_filename: fileOf(calf),
  }));
  const feeders = barn.feeders.map(({ address }) => address);
  const groups = barn.feeders.flatMap(({ address, groups }) =>
    Object.keys(groups).map((group) => ({ ...address, GROUP_nr: Number(group) })),
  );
  const taxis = machines.filter(({ type }) => type === 'PVN4');
  const files = feeders.map((address) => ({
    ...address,
    export_device: { ...address, export_type: 'calves_summaries' },
  }));
  return {
    demo_data_timestamp: version,
    events: {},
    commands: Object.fromEntries([
      ['LOGIN', { ...common, message: { ...login, data } }],
      ...farmCommands.map((cmd) => single(cmd)),
      ...rulesOf(visitor, common),
      usersOf(visitor, common, data),
      // The only change that the demo takes, and forgets.
      [saved.cmd, { ...common, message: saved }],
      single('GET_LIFE_ID_OVERVIEW', {
        data: { LastActionByDayStart: 0, LastActionByDayEnd: 99999999 },
      }),
      // Those of one taxi stand for all.
      single('GET_pvn4_curves', { pvn4_taxi_id: taxis[0]?.device_mac }),
      single('GET_PJ_EXPORT_STATE', { export_device: { pj: 'CLOUD', export_type: 'weighings' } }),
    ]),
    all_in_one_commands: {
      GET_NOTES: { ...common, message: { cmd: 'GET_NOTES', data: [] } },
      ...calendarOf(visitor, common),
    },
    commands_for_multiple_requests: Object.fromEntries([
      ...chosen(feederCommands, ['api', 'feeder'], feeders),
      ...chosen(groupCommands, ['api', 'feeder', 'GROUP_nr'], groups),
      ...chosen(['GET_EXPORT_STATE'], ['api', 'feeder'], files),
      ...chosen(['GET_ARCHIVE_CALVES'], ['api'], feeders),
      ...chosen(['GET_ARCHIVE_CALF_detail'], ['calf_archiv_filename'], archive),
      ...chosen(calfCommands, ['CALF_iso'], calves),
      ...chosen(
        serverCommands,
        ['velmora'],
        Object.keys(barn.devices).map((velmora) => ({ velmora })),
      ),
      ...chosen(
        ['GET_pvn4_box'],
        ['box_id'],
        boxesOf(barn).map(({ box: { box_id } }) => ({ data: { box_id } })),
      ),
      ...chosen(
        ['GET_pvn4_dosing_level', 'GET_pvn4_timer'],
        ['pvn4_taxi_id'],
        taxis.map(({ device_mac, velmora }) => ({ pvn4_taxi_id: device_mac, velmora })),
        // Times of the day, which are the same every day.
      ).map(([cmd, answers]) => [cmd, { ...answers, modify_timestamp_fields: {} }] as const),
      ...chosen(
        ['SOP_GET'],
        ['id'],
        Array.from(manualsOf(barn).keys(), (id) => ({ id })),
      ),
      ...chosen(
        scaleCommands,
        ['pj'],
        [...scales, 'CLOUD'].map((pj) => ({ pj })),
      ),
    ]),
  };
}

/** The visitor of the demo finds himself among the users. */
function usersOf(visitor: Connection, common: Message, { user_id, user_name }: Message) {
  const reply = visitor.answer({ cmd: 'GET_ALL_FARM_USERS' });
  const users = recordOf(reply?.['data'])['farm_users'] as Message[];
  const farm_users = users.map((user) =>
    user['user_id'] === user_id ? { ...user, user_name } : user,
  );
  return [
    'GET_ALL_FARM_USERS',
    { ...common, message: { ...reply, data: { farm_users } } },
  ] as const;
}

/** What the users of a farm have named is named by labels here, which the app has in each language. */
const rulesOf = (visitor: Connection, common: Message) =>
  Object.entries({
    GET_pvn4_alarm_settings: [
      ...['feeding_limit_dosing_temp', 'feeding_limit_between_dosings'],
      ...['maximum_duration', 'maximum_volume', 'minimum_volume'],
    ],
    GET_pvn4_events: ['appetite_4', 'electrolytes', 'vet_plan', 'diarrhea'],
  }).map(([cmd, labels]) => {
    const reply = visitor.answer({ cmd });
    const data = (reply?.['data'] as Message[]).map((entry, at) => {
      const label = labels[at];
      return { ...entry, name: label, label, velmora_label: entry['velmora_label'] && label };
    });
    return [cmd, { ...common, message: { ...reply, data } }] as const;
  });

/**
 * The last weeks of the calendar with the notes among them, and one process of each kind: the app
 * moves it to the time of the one that was opened.
 */
function calendarOf(visitor: Connection, common: Message): Message {
  const { now } = visitor.barn.clock;
  const data = { start_timestamp: now - 30 * daySeconds, end_timestamp: now + 10 * daySeconds };
  const [work, notes] = ['GET_calendar', 'GET_calendar_velnet'].map((cmd) => {
    return visitor.answer({ cmd, data })?.['data'] as Message[];
  });
  const samples = new Map<string, Message>();
  const entries = (work ?? []).map((entry) => {
    const request = recordOf(entry['detail_data']);
    samples.set(sentText(request['cmd']), request);
    const asked = { ...recordOf(request['data']), dataset_timestamp: common['dataset_timestamp'] };
    return { ...entry, detail_data: { ...request, data: asked } };
  });
  return {
    GET_calendar: {
      ...common,
      message: { cmd: 'GET_calendar', data: [...entries, ...(notes ?? [])] },
    },
    ...Object.fromEntries(
      [...samples].map(([cmd, request]) => [cmd, { ...common, message: visitor.answer(request) }]),
    ),
  };
}

/** What the relay gives to everybody holds nobody's Wi-Fi password. */
const withoutSecrets = (name: string, value: unknown) =>
  value && /^(v_wlan0_)?pw$/.test(name) ? 'DEMO' : value;

/** A new set every day. An app that holds today's gets none. */
export function demoData(farm: Farm, { demo_data_timestamp, user_name }: Message): Message {
  const version = farm.home.clock.day * daySeconds;
  const data =
    demo_data_timestamp === version
      ? {}
      : { data: pack(JSON.stringify(record(farm, version), withoutSecrets)) };
  return { answer: 'SUCCESS', user_name, ...data };
}
