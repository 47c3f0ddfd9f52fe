/** A technician turns from one farm to another, and nothing gets from one into the other. */
import { expect, test, vi } from 'vitest';
import { logIn as logInElsewhere } from '../../farm/test-app';
import { recordOf } from '../../farm/wire';
import { askWith } from './core/transport/ask';
import { type App, World } from './testing/world';

const world = new World();
const { start, logIn, sent } = world;

test('another farm leaves nothing of the last one, in the store or in the storage', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  expect(await logIn(app, 'technician')).toBe('SUCCESS');
  // What the farm choice does with an agreed change.
  const turnTo = async (farm_id: number) => {
    // Clears the old farm before the new one is set, and only then passes the message on, all
    // within the answer. A choice that was not answered therefore changes nothing here.
    app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: farm_id }, () => {
      app.login.clearFarm();
      void app.config.setTechnicianFarm({ farm_id, farm_name: '' });
      app.dataHandler.sendMessageCallback('SELECT_FARM');
    });
    await vi.advanceTimersByTimeAsync(5000);
    // Feeders and calves go into one set of names, so that two farms can be compared by a simple
    // lookup.
    return new Set([
      ...app.devicesService.getFeedersAsArray().map(({ feeder_mac }) => feeder_mac),
      ...Object.keys(app.dataHandler.getCalvesListIso()),
    ]);
  };
  const first = await turnTo(1);
  const second = await turnTo(2);
  // Guards the checks below: with an empty second farm, "nothing in common" would hold without
  // proving anything.
  expect(second.size).toBeGreaterThan(50);
  expect([...second].filter((name) => first.has(name))).toEqual([]);
  const stored = [...app.store.texts.values()].join();
  expect([...first].filter((name) => stored.includes(name))).toEqual([]);
  // The counterpart of the line before. The storage must hold every name of the new farm, so it
  // cannot pass just because nothing was written at all.
  expect([...second].filter((name) => !stored.includes(name))).toEqual([]);
});

test('a list of another farm, whose user came unnoticed, leaves none of the old calves', async () => {
  const app = await start();
  await logIn(app);
  await vi.advanceTimersByTimeAsync(5000);
  // A second client on the same farm, outside the app under test. It turns to farm 2, and the app
  // learns nothing of that choice.
  const other = await logInElsewhere(world.farm, 'cloud', 'technician');
  await other.ask({ cmd: 'SELECT_FARM', data: 2 });
  const list = await other.ask({ cmd: 'GET_DEVICES' });
  // Without feeders it says nothing of calves.
  const { devices, farm_id } = recordOf(list?.['data']);
  // Takes the first server of the list, which is sent on with its feeders removed.
  const [server] = Object.entries(recordOf(devices));
  const data = {
    farm_id,
    devices: server && { [server[0]]: { ...recordOf(server[1]), devices: {} } },
  };
  // Said by the farm unasked, so the app can tell from farm_id alone that its calves belong
  // elsewhere.
  world.farm.say(JSON.stringify({ cmd: 'GET_DEVICES', data }));
  await vi.advanceTimersByTimeAsync(1);
  // The one machine is the server from the list, which shows that the list was taken in and the
  // calves did not vanish for want of any message.
  expect(app.devicesService.getVelmoraDevices()).toHaveLength(1);
  expect(app.dataHandler.getCalvesListIso()).toEqual({});
});

/** A technician in the cloud, on farm 1. */
async function technician() {
  const app = await start({ environment: 'VELMORA.NET' });
  await logIn(app, 'technician');
  // Gives back the token, with which a test can give the choice up. Without a timeout the app's
  // own limit applies.
  const choose = (farm_id: number, timeout?: number) =>
    app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: farm_id }, () => undefined, timeout);
  // Every test that begins here has already chosen farm 1, which is why the lists of choices below
  // start with 1.
  choose(1);
  await vi.advanceTimersByTimeAsync(5000);
  // A fresh snapshot at each call. The calves are sorted, so two snapshots can be compared
  // whatever order the lists came in.
  const farm = () => ({
    name: app.config.getSelectedTechnicianFarmName(),
    machines: app.devicesService.getVelmoraDevices().map(({ device_mac }) => device_mac),
    calves: Object.keys(app.dataHandler.getCalvesListIso()).sort(),
  });
  return { app, choose, farm };
}

/**
 * The farm ids in the order in which the server heard them, calls back by the app included. [1, 2,
 * 1] means farm 1, then farm 2, then back to 1.
 */
const choices = () =>
  world.farm.heard().flatMap(({ cmd, data }) => (cmd === 'SELECT_FARM' ? [data] : []));

/** Writes a note, and gives what becomes of it. */
function writeNote({ wsHandler }: App, note = 'Vet') {
  // The list is returned at once and fills later, so callers keep it and look into it after moving
  // the clock. It stays empty while the note is waiting.
  const heard: unknown[] = [];
  const data = { timestamp: Date.now() / 1000, note };
  // With a reply its message is noted, otherwise the state, such as OFFLINE. More than one entry
  // would mean that the note was settled twice.
  wsHandler.sendWithResponse({ cmd: 'SET_calendar_note', data }, (reply, state) =>
    heard.push(reply?.message ?? state),
  );
  return heard;
}

/** The notes of the farm that the server is at. */
async function notesThere({ wsHandler }: App) {
  // The calendar counts in seconds, Date.now() in milliseconds. An hour to either side takes in
  // the notes that the test has just written.
  const now = Date.now() / 1000;
  const data = { start_timestamp: now - 3600, end_timestamp: now + 3600 };
  let notes: unknown;
  wsHandler.sendWithResponse(
    { cmd: 'GET_calendar_velnet', data },
    (reply) => (notes = reply?.data),
  );
  // If no answer comes within this second, `notes` stays undefined and the next line throws, so
  // silence is not mistaken for a farm without notes.
  await vi.advanceTimersByTimeAsync(1000);
  return (notes as { text: string }[]).map(({ text }) => text);
}

test('what is written after a choice was given up lands at the farm on screen', async () => {
  const { app, choose } = await technician();
  // The server turns at once, and its answers take long.
  world.farm.disturbance.delay = 7000;
  const token = choose(2);
  await vi.advanceTimersByTimeAsync(1000);
  // The user gives up after 1 second, but the server is already at farm 2. What he writes now must
  // wait until it has been called back.
  app.wsHandler.clearResponseQueue(token);
  const note = writeNote(app);
  const isKept = await app.wsHandler.sendOfflineMessage({ cmd: 'SET_HEALTHSCORE' });
  // Both messages are held: the offline one is reported as kept, and the server has heard neither,
  // or they would have landed at farm 2.
  expect([isKept, sent('SET_calendar_note'), sent('SET_HEALTHSCORE')]).toEqual([true, 0, 0]);
  await vi.advanceTimersByTimeAsync(19_000);
  world.farm.disturbance.delay = 0;
  await vi.advanceTimersByTimeAsync(5000);
  expect(note).toEqual(['SUCCESS']);
  expect(app.wsHandler.getOfflineMessages()).toEqual([]);
  expect(await notesThere(app)).toEqual(['Vet']);
  // Turning to farm 2 afterwards and finding no note there proves that the note went to farm 1
  // alone.
  choose(2);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await notesThere(app)).toEqual([]);
});

test.each([{ refuse: true }, { drop: true }] as const)(
  'a server that does not come back (%j) gets nothing more until the user has chosen anew',
  async (mishap) => {
    const { app, choose, farm } = await technician();
    // The count of nth starts when the mishaps are set, so the earlier choice of farm 1 is not
    // part of it. The first is the choice of 2, whose answer stays out for the whole test; the
    // second is the call back to 1.
    world.farm.disturbance.mishaps = [
      { cmd: 'SELECT_FARM', nth: 1, delay: 300_000 },
      { cmd: 'SELECT_FARM', nth: 2, ...mishap },
    ];
    const token = choose(2);
    await vi.advanceTimersByTimeAsync(1000);
    app.wsHandler.clearResponseQueue(token);
    const note = writeNote(app);
    await vi.advanceTimersByTimeAsync(21_000);
    // The note is turned down and not held for ever, so its writer learns that it was not saved.
    expect(note).toEqual(['OFFLINE']);
    expect([choices(), sent('SET_calendar_note')]).toEqual([[1, 2, 1], 0]);
    // As nobody knows at which farm the server is, the screen shows none, neither the old name nor
    // its machines or calves.
    expect(farm()).toEqual({ name: undefined, machines: [], calves: [] });
    expect(app.config.open_modals()).toMatchObject([{ content: 'farm_lost' }]);
    // A dialog may still be open in which he tries it again.
    const again = writeNote(app);
    await vi.advanceTimersByTimeAsync(15_000);
    // A new connection has no farm either.
    world.farm.hangUp();
    await vi.advanceTimersByTimeAsync(5000);
    const onceMore = writeNote(app);
    await vi.advanceTimersByTimeAsync(15_000);
    expect([again, onceMore, sent('SET_calendar_note')]).toEqual([['OFFLINE'], ['OFFLINE'], 0]);

    // The choice comes 1 ms after the break, before the app can have settled on a new connection,
    // and must still get through.
    world.farm.hangUp();
    await vi.advanceTimersByTimeAsync(1);
    choose(1);
    await vi.advanceTimersByTimeAsync(5000);
    expect(farm().calves.length).toBeGreaterThan(0);
    // This writes the note and checks that it is not refused at once, as the earlier ones were in
    // time. The answer comes while notesThere moves the clock.
    expect(writeNote(app)).toEqual([]);
    // One note only: the three that were reported as OFFLINE have not been sent after all.
    expect(await notesThere(app)).toEqual(['Vet']);
  },
);

test('a call back that was lost with its connection keeps no later one from being made', async () => {
  const { app, choose, farm } = await technician();
  const before = farm();
  // The call back to farm 1 gets no answer, so the app is still waiting for it when the connection
  // breaks.
  world.farm.disturbance.mishaps = [{ cmd: 'SELECT_FARM', nth: 2, drop: true }];
  app.wsHandler.clearResponseQueue(choose(2));
  const note = writeNote(app);
  await vi.advanceTimersByTimeAsync(1000);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(5000);
  // The held note goes out once the connection is back, without a new choice by the user.
  expect(note).toEqual(['SUCCESS']);
  app.wsHandler.clearResponseQueue(choose(2));
  await vi.advanceTimersByTimeAsync(5000);
  // Two pairs of a choice and its call back follow the start. The second pair shows that the lost
  // call back is no longer taken for one under way.
  expect(choices()).toEqual([1, 2, 1, 2, 1]);
  expect(await notesThere(app)).toEqual(['Vet']);
  expect(farm()).toEqual(before);
});

test('what was asked on one farm is no answer on the next', async () => {
  const { app, choose } = await technician();
  // The answer is due after 3 seconds, when the app has long turned to farm 2. The wait of 5
  // seconds takes it in, and still the asker may only hear that it was aborted.
  world.farm.disturbance.mishaps = [{ cmd: 'GET_DATE_TIME_SETTINGS', delay: 3000 }];
  const answer = askWith(app)({ message: { cmd: 'GET_DATE_TIME_SETTINGS' } });
  choose(2);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await answer).toEqual({ state: 'aborted' });
  expect(app.config.getTechnicianFarmId()).toBe(2);
});

test.each([
  ['given up by the user', (app: App, token: string) => app.wsHandler.clearResponseQueue(token)],
  ['answered too late', () => undefined],
])('a farm whose choice was %s never comes under the name of the one on screen', async (_, act) => {
  const { app, choose, farm } = await technician();
  const before = farm();
  // The && gives 0 if there are no machines and otherwise the number of calves, so one comparison
  // demands both.
  expect(before.machines.length && before.calves.length).toBeGreaterThan(0);
  // The answer comes after 25 seconds, past the 20 that the choice is given. In the second row it
  // is this limit, not the user, that ends the waiting.
  world.farm.disturbance.mishaps = [{ cmd: 'SELECT_FARM', nth: 1, delay: 25_000 }];
  const token = choose(2, 20_000);
  await vi.advanceTimersByTimeAsync(1000);
  act(app, token);
  // Brings the clock to 25 seconds after the choice, the moment of the late answer.
  await vi.advanceTimersByTimeAsync(24_000);
  // The other farm has much to tell while the server is there.
  world.farm.advance(3600);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(farm()).toEqual(before);
  // Called back when it was given up, and again when the server turned there all the same.
  expect(choices()).toEqual([1, 2, 1, 1]);
  // And the farm on screen goes on.
  const time = () => app.dataHandler.getLastListTimestamp() ?? 0;
  // An unchanged screen could also mean a dead connection. The timestamp must therefore move on
  // when farm 1 has news again.
  const last = time();
  world.farm.advance(3600);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(time()).toBeGreaterThan(last);
});

test('who chooses another farm while the first answer is late gets the last one chosen', async () => {
  const { choose, farm, app } = await technician();
  // Slows both the choice of 2 and the call back to 1, so that farm 3 is chosen after 1 second,
  // while neither has been answered.
  world.farm.disturbance.mishaps = [
    { cmd: 'SELECT_FARM', nth: 1, delay: 3000 },
    { cmd: 'SELECT_FARM', nth: 2, delay: 3000 },
  ];
  app.wsHandler.clearResponseQueue(choose(2));
  await vi.advanceTimersByTimeAsync(1000);
  choose(3);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(farm().name).toBe('Talblick');
  expect(app.dataHandler.getFarmId()).toBe(3);
  // The choice of 3 goes out last and needs no further call back, so the server ends where the
  // user wants it.
  expect(choices()).toEqual([1, 2, 1, 3]);
});

// Farm 1 is the one already on screen, 99 is refused. In both cases nothing may be cleared on the
// mere sending of the choice.
test.each([
  ['the farm on screen', 1],
  ['a farm that is refused', 99],
])('whoever chooses %s loses nothing of what he saw', async (_, farm_id) => {
  const { app, choose } = await technician();
  const known = () => ({
    boxes: app.boxesListService.boxes.length,
    taxis: app.pvnSyncStateService.pvn_sync_states().length,
    weighings: app.scaloraService.getListWeighings('CLOUD')?.length,
    calves: Object.keys(app.dataHandler.getCalvesListIso()).length,
  });
  const before = known();
  // Makes sure that there was something to lose, as two empty states would be equal too.
  expect(before.boxes).toBeGreaterThan(0);
  choose(farm_id);
  await vi.advanceTimersByTimeAsync(5000);
  expect(known()).toEqual(before);
});

test('what got lost before a choice was refused is asked for all the same', async () => {
  const { choose } = await technician();
  // After the break the app asks for the boxes anew, and this request stays without an answer.
  world.farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_boxes', drop: true }];
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(5000);
  // Includes the lost request, so the count can grow only if the app asks once more after the
  // refused choice.
  const before = sent('GET_pvn4_boxes');
  choose(99);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(sent('GET_pvn4_boxes')).toBeGreaterThan(before);
});

test('a first choice that got lost leaves a technician without a farm, and nothing old', async () => {
  const app = await start({ environment: 'VELMORA.NET' });
  await logIn(app, 'technician');
  // There is no earlier farm to go back to here, and the only choice gets no answer before the
  // connection breaks.
  world.farm.disturbance.mishaps = [{ cmd: 'SELECT_FARM', drop: true }];
  app.wsHandler.sendWithResponse({ cmd: 'SELECT_FARM', data: 2 }, () => undefined);
  await vi.advanceTimersByTimeAsync(1000);
  world.farm.hangUp();
  await vi.advanceTimersByTimeAsync(30_000);
  expect(app.login.getOnlineState()).toBe('LOGGED_IN_ONLINE');
  // The technician is online again, yet without any states, since no farm was ever confirmed.
  expect(app.devicesService.getStatesAsOf()).toBeUndefined();
});

test('what the old farm had on its way does not reach the new one', async () => {
  const { app, choose, farm } = await technician();
  const old = farm();
  const feeder = app.devicesService.getFeedersAsArray()[0];
  // Two kinds of leftovers from farm 1: a whole device list, which names its farm, and an event
  // that names only its feeder and brings in a calf 4711.
  const late = [
    { cmd: 'GET_DEVICES', data: { farm_id: 1, devices: app.devicesService.getDevices() } },
    {
      event_type: 'EVENT_LIST',
      velmora: feeder?.velmora,
      api: feeder?.api,
      feeder: feeder?.feeder,
      data: { calves: { 4711: { active: 1 } } },
    },
  ].map((message) => JSON.stringify(message));
  const arrive = () => late.forEach((text) => app.wsHandler.receiveWebsocketMessage(text));
  // At a start nothing is dropped.
  arrive();
  // The control: on farm 1 the same texts are accepted. When the calf is missing later, it is
  // because the app dropped the message and not because it was malformed.
  expect(farm().calves).toContain('4711');

  // Holds back the new device list for 2 seconds. After 1 second farm 2 is chosen but still empty,
  // the moment at which old messages would be easiest to take for new ones.
  world.farm.disturbance.mishaps = [{ cmd: 'GET_DEVICES', delay: 2000 }];
  choose(2);
  await vi.advanceTimersByTimeAsync(1000);
  arrive();
  expect(farm()).toEqual({ name: 'Lindenhof', machines: [], calves: [] });
  await vi.advanceTimersByTimeAsync(5000);
  // Once more with the new farm loaded, where the old list could replace it or mix with it.
  arrive();
  const { machines, calves } = farm();
  expect(machines.length && calves.length).toBeGreaterThan(0);
  expect(
    [...machines, ...calves].filter((name) =>
      [...old.machines, ...old.calves, '4711'].includes(name),
    ),
  ).toEqual([]);
});

test('an answer that was asked for on another farm does not get into the one on screen', async () => {
  const { app, choose } = await technician();
  /** What names no machine, and so could be of any farm. */
  const known = () => ({
    weighings: [...new Set(app.scaloraService.getListWeighings('CLOUD')?.map(({ mac }) => mac))],
    calves: [...(app.scaloraService.getListCalvesAnalysed('CLOUD')?.keys() ?? [])],
    ear_tags: app.lifeIdService.getAssignableLifeIdsObject().map(({ LifeId }) => LifeId),
    notifications: app.notifications.getNotifications().map(({ id }) => id),
  });
  choose(2);
  await vi.advanceTimersByTimeAsync(10_000);
  const second = known();
  // Each of the four lists must hold something on farm 2, or the comparisons below would say
  // nothing about it.
  for (const list of Object.values(second)) expect(list.length).toBeGreaterThan(0);

  // The first farm is slow, and its user soon leaves it again.
  world.farm.disturbance.mishaps = [
    'pj_api:list_weighing',
    'pj_analyse:list_calves_analysed',
    'GET_ASSIGNABLE_LIFE_IDS',
    'GET_NOTIFICATIONS',
  ].map((cmd) => ({ cmd, delay: 4000 }));
  choose(1);
  await vi.advanceTimersByTimeAsync(2000);
  // Cleared before the return, so that farm 2 is not slowed and only the four requests made on
  // farm 1 are late.
  world.farm.disturbance.mishaps = [];
  choose(2);
  // About 3 seconds after farm 1 was chosen, its slow answers are still out and the lists of farm
  // 2 must already be complete again. The longer wait afterwards lets those answers arrive and
  // must change nothing.
  await vi.advanceTimersByTimeAsync(1000);
  expect(known()).toEqual(second);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(known()).toEqual(second);
});
