import { signal } from '@angular/core';
import { Subject } from 'rxjs';
import { afterEach, expect, it, test, vi } from 'vitest';
import { Converters } from '../../core/format/converters';
import type { BusMessage } from '../../core/store/message-bus';
import type { Settings } from '../../core/store/records';
import type { ServerMessage } from '../../core/transport/protocol';
import { fakeServices } from '../../testing/fake-services';
import { testPlatform } from '../../testing/test-platform';
import { BoxesListService } from '../boxes/boxes-list-service';
import { readSwget, remainingTime } from './process-records';
import { PvnProcessService } from './process-service';
import { PvnSyncStateService } from './sync-state-service';

afterEach(() => vi.useRealTimers());

type Store = new () => { initClasses(services: ReturnType<typeof fakeServices>): void };

function setUp<Service extends Store>(Service: Service) {
  const bus = new Subject<BusMessage>();
  const service = new Service() as InstanceType<Service>;
  const minute = signal(0);
  const settings: Settings = {};
  /** Taxis of the farm, and which of them are online. */
  const taxis = new Map<string, 'ONLINE' | 'OFFLINE'>();
  const devicesService = {
    getPvn4Devices: () =>
      Array.from(taxis, ([device_mac, state]) => ({ device_mac, state, velmora: 'server 1' })),
    getVelmoraDevices: () =>
      ['server 1', 'server 2'].map((velmora) => ({ velmora, device_mac: velmora })),
    hasLeft: (mac?: string) => mac !== undefined && !taxis.has(mac),
  };
  const dataHandler = { getMessage: () => bus, getSettings: () => settings };
  const platform = testPlatform();
  const config = { minute, automatic_timezone: platform.device.timezone() };
  const converters = new Converters(platform);
  converters.initClasses(fakeServices({ config, dataHandler }));
  service.initClasses(fakeServices({ config, converters, dataHandler, devicesService }));
  const tell = (state: string, data: unknown, more: Partial<ServerMessage> = {}) =>
    bus.next({ state, data: { data, velmora: 'server 1', ...more } } as BusMessage);
  return { service, tell, minute, settings, taxis };
}

test('a full list replaces the boxes of its taxis only, and part of a box changes only that', () => {
  const { service, tell } = setUp(BoxesListService);
  const boxes = () => service.boxes.map(({ taxi_id, box_number }) => `${taxi_id}${box_number}`);
  const box = (taxi_id: string, box_number: number, more = {}) => ({
    taxi_id,
    box_number,
    ...more,
  });
  const life_ids = [{ life_id: '276000140000001', active: true, added: 5 }];
  tell('GET_pvn4_boxes', [box('A', 1, { life_ids, curve: 2 }), box('A', 7), box('B', 7)]);
  tell('GET_pvn4_boxes', [box('A', 1, { figures_by_label: { milk_avg: '5100' } })]);
  expect(boxes()).toEqual(['A1', 'B7']);
  tell('GET_pvn4_boxes', []);
  tell('EVENT_pvn4_box', box('A', 1, { curve: null }));
  expect(service.getBox({ taxi_id: 'A', box_number: 1 })).toEqual({
    ...box('A', 1, { life_ids, milk_avg: 5100, curve: undefined }),
    velmora: 'server 1',
  });
  tell('EVENT_delete_pvn4_box', { taxi_id: 'B', box_number: '07' });
  expect(boxes()).toEqual(['A1']);
});

test('a box that has other calves after an interruption has nothing of those before', () => {
  const { service, tell } = setUp(BoxesListService);
  const box = { taxi_id: 'A', box_number: 1 };
  const figures_by_label = { milk_avg: 5100 };
  tell('GET_pvn4_boxes', [{ ...box, box_id: 1, last_action: 1_800_000_000, figures_by_label }]);
  // Nobody has fed them yet.
  tell('GET_pvn4_boxes', [{ ...box, box_id: 2, number: 1 }]);
  expect(service.boxes).toEqual([{ ...box, box_id: 2, number: 1, velmora: 'server 1' }]);
});

test('a taxi that is online and not in a full list has no boxes left', () => {
  const { service, tell, taxis } = setUp(BoxesListService);
  const boxes = () => service.boxes.map(({ taxi_id }) => taxi_id);
  const all = ['A', 'B', 'C'].map((taxi_id) => ({ taxi_id, box_number: 1 }));
  taxis.set('A', 'ONLINE').set('B', 'ONLINE').set('C', 'OFFLINE');
  tell('GET_pvn4_boxes', all);
  tell('GET_pvn4_boxes', [], { velmora: 'server 2' });
  expect(boxes()).toEqual(['A', 'B', 'C']);
  tell('GET_pvn4_boxes', all.slice(0, 1));
  expect(boxes()).toEqual(['A', 'C']);
  tell('GET_pvn4_boxes', []);
  expect(boxes()).toEqual(['C']);
});

test('what is known of a taxi goes when the farm no longer lists it', () => {
  const boxes = setUp(BoxesListService);
  boxes.tell('GET_pvn4_boxes', [
    { taxi_id: 'A', box_number: 1 },
    { taxi_id: 'B', box_number: 1 },
  ]);
  boxes.tell('GET_pvn4_last_boxes_events', [
    { taxi_id: 'A', box_event_id: 1 },
    { taxi_id: 'B', box_event_id: 1 },
  ]);
  boxes.taxis.set('B', 'OFFLINE');
  boxes.tell('GET_DEVICES', {});
  expect(boxes.service.boxes.map(({ taxi_id }) => taxi_id)).toEqual(['B']);
  expect(boxes.service.last_boxes_events?.map(({ taxi_id }) => taxi_id)).toEqual(['B']);

  const work = setUp(PvnProcessService);
  const report = { output: '0x2006', rssi: 40, lqi: 80, pot_c: '38.7' };
  work.tell('GET_pvn4_processes', { A: { type: 'Heizen' }, B: { type: 'Heizen' } });
  work.tell('EVENT_get_pvn4_swget', { A: report, B: report });
  work.taxis.set('B', 'OFFLINE');
  work.tell('GET_DEVICES', {});
  const known = ['A', 'B'].map((taxi) => [
    work.service.getCurrentProcess(taxi) !== undefined,
    work.service.getSwGet(taxi) !== undefined,
  ]);
  expect(known).toEqual([
    [false, false],
    [true, true],
  ]);
});

test('calves grow a day older at midnight, also when their server has not told it yet', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 28, 23, 50) });
  const { service, tell, minute } = setUp(BoxesListService);
  const ages = () => [service.boxes[0]?.age, service.getBox({ taxi_id: 'A', box_number: 1 })?.age];
  const box = { taxi_id: 'A', box_number: 1 };
  tell('GET_pvn4_boxes', [{ ...box, age: 9 }]);
  expect(ages()).toEqual([9, 9]);
  const sleepUntil = (time: Date) => {
    vi.setSystemTime(time);
    minute.set(Math.floor(time.getTime() / 1000));
  };
  // Over the night in which the clocks are changed.
  sleepUntil(new Date(2026, 2, 30, 0, 1));
  expect(ages()).toEqual([11, 11]);
  // What is told of the box without its age makes it no younger.
  tell('EVENT_pvn4_box', { ...box, curve: 2 });
  expect(ages()).toEqual([11, 11]);
  tell('EVENT_pvn4_box', { ...box, age: 11 });
  expect(ages()).toEqual([11, 11]);
});

test('what calves drank today was drunk yesterday after midnight, until their server tells the new day', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 28, 23, 50) });
  const { service, tell } = setUp(BoxesListService);
  const box = { taxi_id: 'A', box_number: 1 };
  const today = { amount_consumed_validated: 5000, amount_remaining: 100, amount_target: 6000 };
  tell('GET_pvn4_boxes', [{ ...box, ...today, amount_target_yesterday: 5700 }]);
  const amounts = () => {
    const { amount_consumed_validated, amount_target, ...rest } = { ...service.boxes[0] };
    return [amount_consumed_validated, amount_target, rest.amount_target_yesterday];
  };
  expect(amounts()).toEqual([5000, 6000, 5700]);
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(amounts()).toEqual([undefined, undefined, 6000]);
  // A part of the new day leaves the day before as it was.
  tell('EVENT_pvn4_box', { ...box, amount_target: 6200 });
  expect(amounts()).toEqual([undefined, 6200, 6000]);
  // Nobody has told how yesterday ended.
  vi.setSystemTime(new Date(2026, 2, 31, 0, 1));
  expect(amounts()).toEqual([undefined, undefined, undefined]);
});

test('a server whose clock is a little ahead has told the new day by midnight', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 28, 23, 59, 40) });
  const { service, tell } = setUp(BoxesListService);
  tell('GET_pvn4_boxes', [{ taxi_id: 'A', box_number: 1, age: 9, amount_target_yesterday: 5700 }]);
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(service.boxes[0]).toMatchObject({ age: 9, amount_target_yesterday: 5700 });
  vi.setSystemTime(new Date(2026, 2, 30, 0, 1));
  expect(service.boxes[0]).toMatchObject({ age: 10, amount_target_yesterday: undefined });
});

test('what is told in the last minute of a day is of that day when the age says so', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 28, 23, 59, 40) });
  const { service, tell } = setUp(BoxesListService);
  const birth = Date.UTC(2026, 2, 19) / 1000;
  const box = { taxi_id: 'A', box_number: 1 };
  tell('GET_pvn4_boxes', [{ ...box, birth, age: 9, amount_target: 5700 }]);
  tell('EVENT_pvn4_box', { ...box, curve: 2 });
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(service.boxes[0]).toMatchObject({ age: 10, amount_target_yesterday: 5700 });
});

test('calves grow older at the midnight of their farm, wherever the device is', () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-01-28T10:50Z') });
  const { service, tell, settings } = setUp(BoxesListService);
  tell('GET_pvn4_boxes', [{ taxi_id: 'A', box_number: 1, age: 9 }]);
  // The settings may come after the boxes.
  settings.timezone = 'Pacific/Auckland';
  const ages = ['2026-01-28T10:59Z', '2026-01-28T11:01Z', '2026-01-29T10:59Z'].map((time) => {
    vi.setSystemTime(new Date(time));
    return service.boxes[0]?.age;
  });
  expect(ages).toEqual([9, 10, 10]);
});

test('what happened at boxes is listed once, newest first, for a week', () => {
  const { service, tell } = setUp(BoxesListService);
  const day = (ago: number) => Math.round(Date.now() / 1000) - ago * 86400;
  const event = (box_event_id: number, taxi_id: string, timestamp?: number) => ({
    box_event_id,
    taxi_id,
    timestamp,
    label: `${taxi_id}${box_event_id}`,
  });
  expect(service.last_boxes_events).toBeUndefined();
  tell('GET_pvn4_last_boxes_events', [
    event(1, 'A', day(2)),
    event(2, 'A', day(8)),
    event(3, 'A'),
    event(5, 'A', 1e15),
  ]);
  tell('EVENT_pvn4_box_event', event(1, 'B', day(0)));
  tell('GET_pvn4_last_boxes_events', [event(1, 'A', day(2)), event(4, 'A', day(1))]);
  expect(service.last_boxes_events?.map(({ label }) => label)).toEqual([
    'B1',
    'A4',
    'A1',
    'A3',
    'A5',
  ]);
});

test('a server speaks only for its own taxis when it says what they do', () => {
  const { service, tell } = setUp(PvnProcessService);
  const type = (taxi: string) => service.getCurrentProcess(taxi)?.type;
  tell('GET_pvn4_processes', { A: { type: 'Heizen', process_id: 1 }, B: null });
  tell('GET_pvn4_processes', { C: { type: 'Kuehlen' } }, { velmora: 'server 2' });
  expect(['A', 'B', 'C'].map(type)).toEqual(['Heizen', undefined, 'Kuehlen']);
  tell('EVENT_pvn4_process_data', { taxi_id: 'A', process_id: 2, timestamp: 60, pot_c: 30 });
  tell('EVENT_pvn4_process_data', { taxi_id: 'A', process_id: 1, timestamp: 120, pot_c: '31.5' });
  expect(service.getCurrentProcess('A')?.process_data).toEqual([
    { timestamp: 120, pressure: undefined, pot_c: 31.5 },
  ]);
  tell('EVENT_pvn4_process', { taxi_id: 'A', process: null });
  tell('GET_pvn4_processes', {}, { velmora: 'server 2' });
  expect(['A', 'C'].map(type)).toEqual([undefined, undefined]);
});

test('the time left counts down to nothing, unless the taxi cannot tell it', () => {
  const process = { as_of: 1000, process_data: [] };
  const left = (time_remaining: number | '-' | undefined, now: number) =>
    remainingTime({ ...process, time_remaining }, now);
  expect([left(2, 900), left(2, 2900), left(2, 9000), left('-', 9000), left(undefined, 0)]).toEqual(
    [2, 1, 0, '-', undefined],
  );
});

test('of a report without outputs only the radio link counts', () => {
  const report = readSwget({ output: '0x2006', rssi: 40, lqi: 80, pot_c: '38.7' });
  expect(report).toMatchObject({
    out_water_valve: 0x2000,
    out_warm_water: 6,
    out_heater: 0,
    got_powersupply: true,
    pot_c: 38.7,
  });
  expect(readSwget({ output: 8, rssi: 12 }, report)).toMatchObject({ out_warm_water: 6, rssi: 12 });
  expect(readSwget({ output: 8, rssi: 12 })).toBeUndefined();
  expect(readSwget({ output: '0x0', input: '0x00' })?.got_powersupply).toBe(false);
});

it('sums up how the servers keep in step: a failure counts until somebody has seen it', () => {
  const { service, tell } = setUp(PvnSyncStateService);
  const sync = (sync_state_id: number, state: string) => ({
    sync_state_id,
    sync_timestamp: sync_state_id,
    sync_state: { state },
  });
  tell('GET_pvn4_sync_states', [sync(1, 'failed'), sync(2, 'pending')]);
  tell('GET_pvn4_sync_states', [sync(1, 'success')], { velmora: 'server 2' });
  tell('GET_pvn4_sync_states', []);
  expect(service.pvn_sync_states()).toHaveLength(3);
  expect(service.getSyncState()).toBe('failed');
  tell('EVENT_pvn4_sync_state', sync(1, 'failed_confirmed'));
  expect(service.getSyncState()).toBe('pending');
  tell('EVENT_pvn4_sync_state', sync(2, 'success'));
  expect(service.getSyncState()).toBe('success');
});

it('counts no failure of a taxi or a server that has left the farm', () => {
  const { service, tell, taxis } = setUp(PvnSyncStateService);
  const failure = (sync_state_id: number, taxi_id?: string) => ({
    sync_state_id,
    sync_state: { state: 'failed', taxi_id },
  });
  taxis.set('A', 'ONLINE');
  tell('GET_pvn4_sync_states', [failure(1, 'A'), failure(2, 'B'), failure(3)]);
  tell('GET_pvn4_sync_states', [failure(4)], { velmora: 'server 3' });
  expect(service.pvn_sync_states().map(({ sync_state_id }) => sync_state_id)).toEqual([1, 3]);
});
