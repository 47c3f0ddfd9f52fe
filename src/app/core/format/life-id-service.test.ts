import { computed, signal } from '@angular/core';
import { beforeEach, describe, expect, it, test } from 'vitest';
import { fakeServices } from '../../testing/fake-services';
import { testPlatform } from '../../testing/test-platform';
import type { LoadingScreenState } from '../window/dialogs';
import type { BusData, BusState } from '../store/bus-messages';
import { DataHandler } from '../store/data-handler';
import type { CommandMessage, ResponseCallback, ServerMessage } from '../transport/protocol';
import { Converters } from './converters';
import { LifeIdService } from './life-id-service';

const german = '276000123456789';
const danish = '208000000000001';

function setUp() {
  const platform = testPlatform();
  const dataHandler = new DataHandler(platform);
  const sent: { message: CommandMessage; answer: ResponseCallback; timeout?: number }[] = [];
  const screen = signal<LoadingScreenState>({
    state: '',
    progress_bar_current: 0,
    progress_bar_max: 0,
  });
  const service = new LifeIdService();
  service.initClasses(
    fakeServices({
      dataHandler,
      wsHandler: {
        sendWithResponse: (message, answer, timeout) =>
          `N${sent.push({ message, answer, timeout })}`,
      },
      config: {
        loadingscreen: screen,
        getTechnicianFarmId: () => undefined,
        is_demo_version: signal(false),
        setLoadingScreen: (change) => screen.update((state) => ({ ...state, ...change })),
      },
      converters: new Converters(platform),
    }),
  );
  const posted: string[] = [];
  dataHandler.getMessage().subscribe(({ state }) => {
    if (/LOADED|UPDATE/.test(state)) posted.push(state.replace('EVENT_ASSIGNABLE_LIFE_IDS_', ''));
  });
  const post = <State extends BusState>(state: State, ...data: BusData<State>) =>
    dataHandler.sendMessageCallback(state, ...data);
  const answer = async (reply?: ServerMessage) => {
    sent.shift()?.answer(reply, reply ? 'SUCCESS' : 'TIMEOUT');
    await new Promise((resolve) => setTimeout(resolve));
  };
  const listed = () => service.getAssignableLifeIdsObject().map(({ LifeId }) => LifeId);
  return { dataHandler, service, sent, screen, posted, post, answer, listed };
}

let app: ReturnType<typeof setUp>;
beforeEach(() => (app = setUp()));

test('the farm sets how many digits an ear tag shows', () => {
  const { service, dataHandler } = app;
  expect([service.displayLifeId(german), service.displayLifeIdDummy()]).toEqual([
    'DE 0123456789',
    'XX-XXXXXXXXXX',
  ]);
  dataHandler.setSettings({ life_id: { life_id_length: 12 } });
  expect([service.displayLifeId(german), service.displayLifeIdDummy()]).toEqual([
    'DE 000123456789',
    'XX-XXXXXXXXXXXX',
  ]);
});

test('countries are listed by letters and found by digits', () => {
  const { service } = app;
  expect(Object.entries(service.getCountrys())[0]).toEqual(['AF', '004']);
  const found = ['276', '123', '27'].map((tag) => service.getCountryFromNumericLifeId(tag));
  expect(found).toEqual(['DE', undefined, false]);
});

describe('the list of assignable ear tags', () => {
  it('is loaded when the farm is there, and stays when no list comes', async () => {
    const { sent, post, answer, listed, posted, screen } = app;
    post('EVENT_ONLINE');
    expect(sent).toMatchObject([{ message: { cmd: 'GET_ASSIGNABLE_LIFE_IDS' }, timeout: 10000 }]);
    await answer({ answer: 'SUCCESS', data: [{ LifeId: german }, 'broken', { LifeId: danish }] });
    expect([listed(), posted]).toEqual([[german, danish], ['LOADED']]);

    for (const reply of [undefined, { answer: 'DENIED', data: [] }, { answer: 'SUCCESS' }]) {
      post('EVENT_ONLINE');
      await answer(reply);
    }
    post('EVENT_ASSIGNABLE_LIFE_IDS', 'broken');
    expect([listed(), posted]).toEqual([[german, danish], ['LOADED']]);
    expect(screen().state).toBe('');
  });

  it.each(['SELECT_FARM', 'EVENT_LOGOUT'] as const)(
    'of the last farm is forgotten on %s',
    async (state) => {
      const { post, answer, listed } = app;
      post('EVENT_ASSIGNABLE_LIFE_IDS', [{ LifeId: german }]);
      post(state);
      expect(listed()).toEqual([]);
      if (state === 'EVENT_LOGOUT') post('EVENT_ONLINE');
      await answer({ answer: 'SUCCESS', data: [{ LifeId: danish }] });
      expect(listed()).toEqual([danish]);
    },
  );

  it('follows the changes of single ear tags', () => {
    const { service, post, listed, posted } = app;
    const change = (LifeId: string, AvailableForAssignment: boolean, more = {}) =>
      post('EVENT_ASSIGNABLE_LIFE_ID', { LifeId, AvailableForAssignment, ...more });

    change(german, true);
    expect(service.getAssignableLifeIdsObject()).toMatchObject([
      { LifeId: german, visible: true, display_life_id: 'DE 0123456789' },
    ]);
    change(german, true, { Devices: { feeder: { Assignment: { CalfNumber: 7 } } } });
    expect(service.getLifeIdUsage(german, 'CALVES')).toEqual([{ CALF_number: 7, api: 'feeder' }]);
    change(danish, false);
    expect(listed()).toEqual([german]);
    change(german, false);
    expect(listed()).toEqual([]);
    post('EVENT_ASSIGNABLE_LIFE_ID');
    expect(posted).toEqual(Array(4).fill('UPDATE'));
  });

  it('lets pages rest while an import changes it thousands of times', async () => {
    const { service, post } = app;
    let works = 0;
    const count = computed(() => (works++, service.getAssignableLifeIdsObject().length));
    for (let at = 1000; at < 3000; at++) {
      post('EVENT_ASSIGNABLE_LIFE_ID', {
        LifeId: `27600000000${at}`,
        AvailableForAssignment: true,
      });
      count();
    }
    await expect.poll(count).toBe(2000);
    expect(works).toBeLessThan(100);
  });

  it('knows who holds an ear tag', () => {
    const { service, post } = app;
    const Devices = {
      feeder1: { Assignment: { CalfNumber: 3, BoxNumber: 0 } },
      taxi: { Assignment: { BoxNumber: '5', BoxId: 50, TaxiId: 'T1' } },
      idle: {},
      feeder2: { Assignment: { CalfNumber: 4 } },
    };
    post('EVENT_ASSIGNABLE_LIFE_IDS', [{ LifeId: german, Devices }]);
    expect(service.getLifeIdUsage(german, 'CALVES')).toEqual([
      { CALF_number: 3, api: 'feeder1' },
      { CALF_number: 4, api: 'feeder2' },
    ]);
    expect(service.getLifeIdUsage(german, 'BOXES')).toEqual([
      { box_number: 5, box_id: 50, taxi_id: 'T1', velmora: 'taxi' },
    ]);
    expect(service.getLifeIdUsage(danish, 'BOXES')).toBeUndefined();
  });
});

it.each([
  [{ answer: 'SUCCESS' }, true],
  [{ answer: 'ALREADY_USED' }, false],
  [undefined, false],
])('registering, answered with %j, is a success: %s', async (reply, success) => {
  const { service, sent, answer, screen } = app;
  const record = { LifeId: german, AvailableForAssignment: true };
  const registered = service.setAssignableLifeId(record, true);
  expect(sent).toMatchObject([{ message: { cmd: 'SET_ASSIGNABLE_LIFE_ID', data: record } }]);
  expect(screen()).toMatchObject({ state: 'LOADING' });
  await answer(reply);
  // Without an answer it also asks whether the ear tag is there.
  await answer(reply);
  expect(await registered).toBe(success);
});
