/** What the stores hold after an interruption in which everything has changed. */
import { expect, test, vi } from 'vitest';
import { logIn as logInElsewhere, type TestApp } from '../../farm/test-app';
import { moveCalf } from '../../farm/areas/calves/calves';
import { machinesIn } from '../../farm/areas/machines/devices';
import { taxisOf } from '../../farm/areas/taxis/taxis';
import { recordOf } from '../../farm/wire';
import type { Message } from '../../farm/wire';
import { type App, World } from './testing/world';

const world = new World();
const { start, logIn } = world;

/** What is newest about a machine or calf, apart from when it was told. */
const own = ['time', 'time_diff', 'last_seen', 'as_of', 'feeder_as_array', 'name', 'value'];

function plain(value: unknown): unknown {
  return JSON.parse(
    JSON.stringify(value ?? null, (key, entry: unknown) => {
      if (own.includes(key)) return undefined;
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

const stores = (app: App) => {
  const { dataHandler, devicesService, scaloraService } = app;
  const scales = ['CLOUD', ...scaloraService.getScales(true).map(({ device_mac }) => device_mac)];
  const feeders = devicesService.getFeedersAsArray();
  return {
    calves: plain(dataHandler.getCalvesListIso()),
    groups: plain(dataHandler.getCalvesInGrps()),
    activeGroups: plain(feeders.map(({ feeder_mac }) => dataHandler.getFeedingGroups(feeder_mac))),
    statistics: plain(
      feeders.map(
        ({ api, vorda_api }) => dataHandler.getFeederStatistics()[api ?? vorda_api ?? ''],
      ),
    ),
    consumption: plain(feeders.map(({ api }) => dataHandler.getConsumAlarm(api ?? ''))),
    notifications: plain(dataHandler.getNotifications()),
    settings: plain(dataHandler.getSettings()),
    units: plain(dataHandler.getUnits()),
    rights: plain(dataHandler.user_access),
    devices: plain(devicesService.getDevices()),
    feeders: plain(feeders),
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

/** Lets everything happen on the farm that users, machines and animals can do there. */
async function changeEverything(other: TestApp, colleague: TestApp) {
  const { home } = world.farm;
  const done = async (app: TestApp, command: Message) => {
    const reply = await app.ask(command);
    const words = [reply?.['message'], reply?.['answer'], reply?.['mqtt_return']];
    if (!words.some((word) => ['SUCCESS', 'OK', 0].includes(word as string)))
      throw new Error(`${JSON.stringify(command)}: ${JSON.stringify(reply)}`);
  };
  const ask = (command: Message) => done(other, command);
  // Feeders and their calves.
  const [first, second, third, fourth] = home.feeders;
  if (!first || !second || !third || !fourth) throw new Error('Too few feeders.');
  const onFirst = [...home.calves.values()].filter(({ feeder }) => feeder === first);
  const [edited, tagged, gone, moved, far] = onFirst;
  if (!edited || !tagged || !gone || !moved || !far) throw new Error('Too few calves.');
  const at = (calf: typeof edited) => ({ ...calf.feeder.address, CALF_iso: calf.CALF_iso });
  await ask({ cmd: 'SET_CALF_values', ...at(edited), data: { CALF_number: 7777, CALF_age: 30 } });
  await ask({ cmd: 'SET_CALF_lom', ...at(tagged), data: { CALF_lom: '276000999999999' } });
  await ask({ cmd: 'CALF_remove', ...at(gone), data: { CALF_iso: gone.CALF_iso } });
  moveCalf(home, moved, second);
  moveCalf(home, far, third);
  await ask({
    cmd: 'SET_SETTINGS_STATION',
    ...first.address,
    STATION: 1,
    data: { STATION_pen: 4, STATION_EQUIPMENT_scale: 0 },
  });
  await ask({
    cmd: 'CURVE_std',
    ...first.address,
    GROUP_nr: 3,
    data: { amount: 'metabolic', receipt: 'mat', milk_mat: 'false' },
  });
  first.equipment['EQUIPMENT_Milk'] = 0;
  const data = { velmora: fourth.address['velmora'], feeder_mac: fourth.mac };
  await ask({ cmd: 'REMOVE_DEVICE', data });

  // Taxis and their boxes.
  const [north, south] = taxisOf(home);
  if (!north || !south) throw new Error('Too few taxis.');
  const [box] = north.boxes;
  if (!box) throw new Error('No box.');
  await ask({ cmd: 'SET_pvn4_box_event', data: { ...boxAt(north, box), event_id: 1 } });
  for (const other of north.boxes)
    await ask({ cmd: 'SET_deactivate_pvn4_box', data: { ...boxAt(north, other) } });
  await ask({ cmd: 'SET_pvn4_sync_state_seen_by_user', data: { sync_state_id: 4 } });
  await ask({ cmd: 'SET_pvn4_all_sync_state_seen_by_user' });
  await ask({ cmd: 'REMOVE_DEVICE', data: { pvn4_taxi_id: south.mac } });
  await ask({ cmd: 'SET_used_taxi', velmora: north.velmora, data: 250017 });

  // Weighings.
  const scale = machinesIn(home).find(({ type }) => type === 'PJ')?.device_mac;
  const weighings = await other.ask({ cmd: 'pj_api:list_weighing', pj: scale });
  const list = recordOf(weighings?.['data'])['list'] as Message[];
  await ask({
    cmd: 'pj_api:weighing_edit',
    pj: scale,
    data: { action: 'edit_entry', data: { ...list[3], weight: 99 } },
  });
  await ask({
    cmd: 'pj_api:weighing_edit',
    pj: scale,
    data: { action: 'delete_list', data: [list[5]?.['id']] },
  });

  // What belongs to all, or to the user.
  await ask({ cmd: 'SET_DEVICE_NAME', data: { device_mac: scale, device_name: 'Gate' } });
  await ask({
    cmd: 'SET_ASSIGNABLE_LIFE_ID',
    data: { LifeId: '276000888888888', AvailableForAssignment: true },
  });
  await ask({ cmd: 'SET_ALL_NOTIFICATIONS_READ' });
  await done(colleague, {
    cmd: 'SET_SETTINGS',
    data: {
      volume: 10,
      message_categories_parsed: { 1: true, 2: false, 3: true, 4: true, 5: true },
    },
  });
}

const boxAt = (
  { mac }: { mac: string },
  { box_id, box_number }: { box_id: number; box_number: number },
) => ({
  taxi_id: mac,
  box_id,
  box_number,
});

test('after an interruption all is as after a fresh login', async () => {
  const app = await start();
  await logIn(app, 'helper');
  await vi.advanceTimersByTimeAsync(5000);
  await openHistories(app);

  const { farm } = world;
  const other = await logInElsewhere(farm, 'cloud');
  const colleague = await logInElsewhere(farm, 'cloud', 'helper');
  farm.disturbance.refuse = true;
  farm.hangUp('local');
  // The device sleeps.
  vi.setSystemTime(Date.now() + 3 * 3600_000);
  farm.live();
  await changeEverything(other, colleague);
  farm.disturbance.still = true;

  farm.disturbance.refuse = false;
  await vi.advanceTimersByTimeAsync(30_000);
  const fresh = await start();
  await logIn(fresh, 'helper');
  await vi.advanceTimersByTimeAsync(30_000);
  await openHistories(app);
  await openHistories(fresh);
  expect(differences(stores(app), stores(fresh))).toEqual([]);
}, 60_000);
