/** What the stores hold after an interruption in which everything has changed. */
import { expect, test, vi } from 'vitest';
import { logIn as logInElsewhere, type TestApp } from '../../farm/test-app';
import { moveCalf } from '../../farm/areas/calves/calves';
import type { Feeder } from '../../farm/areas/feeders/feeders';
import { machinesIn } from '../../farm/areas/machines/devices';
import { taxisOf, type Box, type Taxi } from '../../farm/areas/taxis/taxis';
import type { Barn } from '../../farm/barn';
import type { Calf } from '../../farm/herd';
import { recordOf, type Message } from '../../farm/wire';
import { sameJson } from './core/store/tables';
import { type App, copyOf, World } from './testing/world';

const world = new World();
const { start, logIn } = world;

/** What the app notes by its own clock. */
const notes = ['last_seen', 'time_diff', 'told'];

function plain(value: unknown): unknown {
  return JSON.parse(
    JSON.stringify(value ?? null, (key, entry: unknown) => {
      if (notes.includes(key)) return undefined;
      if (entry instanceof Map) return Object.fromEntries(entry as Map<string, unknown>);
      return entry;
    }),
  );
}

/** Pages ask for the visits that are missing. */
async function openHistories({ dataHandler, wsHandler }: App) {
  for (const calf of Object.values(dataHandler.getCalvesListIso())) {
    const { CALF_iso, api, feeder, vorda_api, vorda_feeder, velmora, has_history } = calf;
    if (has_history) continue;
    const address = { api, feeder, vorda_api, vorda_feeder, velmora, CALF_iso };
    wsHandler.send({ cmd: 'GET_CALF_history', ...address });
  }
  await vi.advanceTimersByTimeAsync(1000);
}

const stores = (app: App): Record<string, unknown> => {
  const { dataHandler, devicesService, scaloraService } = app;
  const scales = ['CLOUD', ...scaloraService.getScales(true).map(({ device_mac }) => device_mac)];
  const feeders = devicesService.getFeedersAsArray();
  return {
    calves: plain(dataHandler.getCalvesListIso()),
    activeGroups: plain(feeders.map(({ feeder_mac }) => dataHandler.getFeedingGroups(feeder_mac))),
    statistics: plain(
      feeders.map(
        ({ api, vorda_api }) => dataHandler.getFeederStatistics()[api ?? vorda_api ?? ''],
      ),
    ),
    consumption: plain(feeders.map(({ api }) => dataHandler.getConsumAlarm(api ?? ''))),
    notifications: plain(dataHandler.getNotifications()),
    settings: plain(dataHandler.getSettings()),
    rights: plain(dataHandler.user_access),
    messageKinds: plain(dataHandler.filter_notifications),
    devices: plain(devicesService.getDevices()),
    feeders: plain(feeders),
    savedFilters: plain(app.filterService.getFilterSettingsCopy('calves_list_filter_settings')),
    earTags: plain(app.lifeIdService.getAssignableLifeIdsObject()),
    boxes: plain(
      Object.fromEntries(
        app.boxesListService.boxes.map((box) => [`${box.taxi_id} ${box.box_number}`, box]),
      ),
    ),
    boxEvents: plain(app.boxesListService.last_boxes_events),
    taxis: plain(
      devicesService
        .getPvn4Devices()
        .map(({ taxi_id }) => [
          taxi_id,
          app.pvnProcessService.getCurrentProcess(taxi_id),
          app.pvnProcessService.getSwGet(taxi_id),
        ]),
    ),
    syncs: plain(app.pvnSyncStateService.pvn_sync_states()),
    weighings: plain(scales.map((pj) => [pj, scaloraService.getListWeighings(pj)])),
    weighed: plain(scales.map((pj) => [pj, scaloraService.getListCalvesAnalysed(pj)])),
    analyses: plain(scales.map((pj) => [pj, scaloraService.getWeighingAnalyse(pj)])),
  };
};

/** Where two stores differ, and what stands there. */
function differences(a: unknown, b: unknown, path = ''): string[] {
  const [x, y] = [a, b].map((value) => JSON.stringify(value));
  if (x === y) return [];
  const isTable = (value: unknown): value is Message => typeof value === 'object' && value !== null;
  if (!isTable(a) || !isTable(b)) return [`${path}: ${x?.slice(0, 80)} | ${y?.slice(0, 80)}`];
  return [...new Set([...Object.keys(a), ...Object.keys(b)])].flatMap((key) =>
    differences(a[key], b[key], `${path}.${key}`),
  );
}

/** Sends a command, which has to be done. */
type Do = (cmd: string, more: Message) => Promise<Message>;

const by =
  (user: TestApp): Do =>
  async (cmd, more) => {
    const reply = (await user.ask({ cmd, ...more })) ?? {};
    const words = [reply['message'], reply['answer'], reply['mqtt_return']];
    const isDone = words.some((word) => word === 'SUCCESS' || word === 'OK' || word === 0);
    if (!isDone) throw new Error(`${cmd}: ${JSON.stringify(reply)}`);
    return reply;
  };

/** The first of a list that has at least so many. */
function firstOf<Item>(list: Iterable<Item>, count: number): Item[] {
  const first = [...list].slice(0, count);
  if (first.length < count) throw new Error('The farm has too few.');
  return first;
}

async function changeFeeders({ calves, feeders }: Barn, change: Do) {
  const [here, sibling, other, removed] = firstOf(feeders, 4) as [Feeder, Feeder, Feeder, Feeder];
  const own = [...calves.values()].filter(({ feeder }) => feeder === here);
  const [edited, tagged, gone, moved, far] = firstOf(own, 5) as [Calf, Calf, Calf, Calf, Calf];
  const to = ({ CALF_iso }: Calf) => ({ ...here.address, CALF_iso });
  await change('SET_CALF_values', { ...to(edited), data: { CALF_number: 7777, CALF_age: 30 } });
  await change('SET_CALF_lom', { ...to(tagged), data: { CALF_lom: '276000999999999' } });
  await change('CALF_remove', { ...to(gone), data: { CALF_iso: gone.CALF_iso } });
  moveCalf(world.farm.home, moved, sibling);
  moveCalf(world.farm.home, far, other);
  const station = { STATION_pen: 4, STATION_EQUIPMENT_scale: 0 };
  await change('SET_SETTINGS_STATION', { ...here.address, STATION: 1, data: station });
  const curve = { amount: 'metabolic', receipt: 'mat', milk_mat: 'false' };
  await change('CURVE_std', { ...here.address, GROUP_nr: 3, data: curve });
  here.equipment['EQUIPMENT_Milk'] = 0;
  const { velmora } = removed.address;
  await change('REMOVE_DEVICE', { data: { velmora, feeder_mac: removed.mac } });
}

/** One taxi loses all of its boxes, one leaves the farm, one goes on, and one is new. */
async function changeTaxis(barn: Barn, change: Do) {
  const [emptied, removed, kept] = firstOf(taxisOf(barn), 3) as [Taxi, Taxi, Taxi];
  const at = ({ mac }: Taxi, box: Box) => ({ ...box, taxi_id: mac });
  for (const box of emptied.boxes) {
    await change('SET_deactivate_pvn4_box', { data: at(emptied, box) });
  }
  await change('REMOVE_DEVICE', { data: { pvn4_taxi_id: removed.mac } });
  const [edited, left] = firstOf(kept.boxes, 2) as [Box, Box];
  await change('SET_pvn4_box_event', { data: { ...at(kept, edited), event_id: 1 } });
  await change('SET_pvn4_box', { data: { ...at(kept, edited), buckets: 7, age: 9 } });
  await change('SET_deactivate_pvn4_box', { data: at(kept, left) });
  await change('SET_used_taxi', { velmora: kept.velmora, data: newTaxis[1] });
  await change('SET_pvn4_all_sync_state_seen_by_user', {});
}

async function changeWeighings(barn: Barn, change: Do) {
  const [scale] = machinesIn(barn).filter(({ type }) => type === 'PJ');
  const pj = scale?.device_mac;
  const { data } = await change('pj_api:list_weighing', { pj });
  const [edited, removed] = recordOf(data)['list'] as Message[];
  const edit = { action: 'edit_entry', data: { ...edited, weight: 99 } };
  await change('pj_api:weighing_edit', { pj, data: edit });
  const removal = { action: 'delete_list', data: [removed?.['id']] };
  await change('pj_api:weighing_edit', { pj, data: removal });
  await change('SET_DEVICE_NAME', { data: { device_mac: pj, device_name: 'Gate' } });
}

async function changeOthers({ devices }: Barn, change: Do, changeOwn: Do) {
  const [, server] = Object.keys(devices);
  await change('REMOVE_DEVICE', { data: { velmora: server } });
  const filter_type = 'calves_list_filter_settings';
  const filter = [{ filter_settings_name: 'Thin' }];
  await change('SET_FILTER_SETTINGS', { data: { filter_type, filter } });
  const tag = { LifeId: '276000888888888', AvailableForAssignment: true };
  await change('SET_ASSIGNABLE_LIFE_ID', { data: tag });
  await change('SET_ALL_NOTIFICATIONS_READ', {});
  const user_access = { calendar: { access: 'none' }, pvn: { manage: 'granted' } };
  await change('UPDATE_USER_ACCESS', { data: { user_id: 2, user_access } });
  const message_categories_parsed = { 1: true, 2: false, 3: true, 4: true, 5: true };
  await changeOwn('SET_SETTINGS', { data: { volume: 10, message_categories_parsed } });
}

/** In reach of the farm, by their serial numbers. */
const newTaxis = [250017, 250042];

/** Whose first answers on a new connection are lost, one time. */
const fillStores = [
  'GET_ALL_CALVES',
  'GET_LIST',
  'GET_NOTIFICATIONS',
  'GET_SETTINGS',
  'GET_SETTINGS_EQUIPMENT',
  'GET_USER_ACCESS',
  'GET_pvn4_boxes',
  'GET_pvn4_last_boxes_events',
  'pj_analyse:list_calves',
  'pj_api:list_weighing',
];

const phone = { environment: 'VELMORA.APP', kind: 'ios' } as const;

test.each([
  { name: 'a long sleep', lost: [] },
  { name: 'lost answers', lost: fillStores },
  { name: 'a restart of the phone', lost: [], restarts: true },
])(
  'when everything has changed all is as after a fresh login, after $name',
  async ({ lost, restarts }) => {
    const { farm } = world;
    const change = by(await logInElsewhere(farm, 'cloud'));
    const changeOwn = by(await logInElsewhere(farm, 'cloud', 'helper'));
    await change('SET_used_taxi', { data: newTaxis[0] });
    let app = await start(phone);
    app.wsHandler.setVelmoraConnectionType('LOCAL');
    await logIn(app, 'helper');
    await vi.advanceTimersByTimeAsync(5000);
    await openHistories(app);
    const before = stores(app);

    farm.disturbance.refuse = true;
    farm.hangUp('local');
    app.report('pause');
    if (restarts) app = await start({ ...phone, store: copyOf(app.store) });
    // The device sleeps.
    vi.setSystemTime(Date.now() + 3 * 3600_000);
    farm.live();
    await changeFeeders(farm.home, change);
    await changeTaxis(farm.home, change);
    await changeWeighings(farm.home, change);
    await changeOthers(farm.home, change, changeOwn);

    farm.disturbance.still = true;
    farm.disturbance.refuse = false;
    farm.disturbance.drop = lost;
    await vi.advanceTimersByTimeAsync(8000);
    expect(app.wsHandler.getOldAnswer() !== undefined).toBe(lost.length > 0);
    farm.disturbance.drop = [];
    await vi.advanceTimersByTimeAsync(12_000);
    expect(app.wsHandler.getOldAnswer()).toBeUndefined();
    const fresh = await start();
    await logIn(fresh, 'helper');
    await vi.advanceTimersByTimeAsync(5000);
    await openHistories(app);
    await openHistories(fresh);
    const after = stores(fresh);
    expect(differences(stores(app), after)).toEqual([]);
    // Nothing has stayed as it was, so that each store had something to lose.
    const same = Object.entries(after).filter(([name, store]) => sameJson(store, before[name]));
    expect(same.map(([name]) => name)).toEqual([]);
  },
  60_000,
);
