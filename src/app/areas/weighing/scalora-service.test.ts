import { Subject } from 'rxjs';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import type { BusMessage } from '../../core/store/message-bus';
import type { OnlineState } from '../../core/session/login-service';
import type {
  CommandMessage,
  ResponseCallback,
  ServerMessage,
} from '../../core/transport/protocol';
import { fakeServices } from '../../testing/fake-services';
import { ScaloraService } from './scalora-service';

interface Batch {
  list: string[];
  answer: ResponseCallback;
}

function setUp() {
  const bus = new Subject<BusMessage>();
  const sent: CommandMessage[] = [];
  const batches: Batch[] = [];
  const state: { online: OnlineState; farm?: number } = { online: 'LOGGED_IN_ONLINE', farm: 1 };
  const service = new ScaloraService();
  service.initClasses(
    fakeServices({
      config: { getTechnicianFarmId: () => state.farm },
      dataHandler: { getMessage: () => bus },
      login: { getOnlineState: () => state.online },
      wsHandler: {
        send: (message) => void sent.push(message),
        sendWithResponse(message, answer) {
          const { list } = message.data as { list: string[] };
          return `N${batches.push({ list, answer })}`;
        },
      },
    }),
  );
  return { bus, sent, batches, state, service };
}

let app: ReturnType<typeof setUp>;
beforeEach(() => {
  vi.useFakeTimers();
  app = setUp();
});

type Told = Extract<
  BusMessage['state'],
  `pj_${string}` | 'dataprovider:config' | 'EVENT_pj_api:list_weighing'
>;

function tell(cmd: Told, pj: string, data: unknown, more: Partial<ServerMessage> = {}): void {
  app.bus.next({ state: cmd, data: { cmd, pj, data, mqtt_return: 0, ...more } });
}

const settle = () => vi.advanceTimersByTimeAsync(0);

describe('weighings', () => {
  const ids = (pj: string) =>
    app.service.getListWeighings(pj)?.map(({ id, cloud_id = '', weight }) => {
      return [id, cloud_id, weight].join(' ').trim();
    });

  it('of the cloud are known by its own number, as those of two scales can be the same', () => {
    const list = [
      { id: 7, cloud_id: 101, weight: 50 },
      { id: 7, cloud_id: 102, weight: 60 },
    ];
    tell('pj_api:list_weighing', 'CLOUD', { action: 'replace', list });
    tell('EVENT_pj_api:list_weighing', 'CLOUD', {
      action: 'edit',
      list: [{ id: 7, cloud_id: 102, weight: 61 }],
    });
    expect(ids('CLOUD')).toEqual(['7 101 50', '7 102 61']);
    tell('EVENT_pj_api:list_weighing', 'CLOUD', { action: 'delete', id: 7, cloud_id: 101 });
    expect(ids('CLOUD')).toEqual(['7 102 61']);
  });

  it('come in front, and change and leave by the number of their scale', () => {
    tell('pj_api:list_weighing', 'S', { action: 'replace', list: [] });
    tell('EVENT_pj_api:list_weighing', 'S', { action: 'add', entry: { id: 1, weight: 40 } });
    tell('EVENT_pj_api:list_weighing', 'S', { action: 'add', entry: { id: '2', weight: 50 } });
    tell('EVENT_pj_api:list_weighing', 'S', {
      action: 'edit',
      list: [{ id: 2, weight: 51 }, { id: 9 }, {}],
    });
    expect(ids('S')).toEqual(['2  51', '1  40']);
    // Said once more, it is no other one.
    tell('EVENT_pj_api:list_weighing', 'S', { action: 'add', entry: { id: 2, weight: 51 } });
    expect(ids('S')).toEqual(['2  51', '1  40']);
    tell('EVENT_pj_api:list_weighing', 'S', { action: 'delete' });
    tell('EVENT_pj_api:list_weighing', 'S', { action: 'delete', id: 1 });
    expect(ids('S')).toEqual(['2  51']);
  });

  it('of a busy scale stay until it has named all of them', () => {
    const replace = (numbers: number[], mqtt_return: number) => {
      const list = numbers.map((id) => ({ id, weight: 10 * id }));
      tell('pj_api:list_weighing', 'S', { action: 'replace', list }, { mqtt_return });
    };
    replace([1], 1);
    expect(ids('S')).toEqual(['1  10']);
    replace([2], 1);
    expect(ids('S')).toEqual(['1  10', '2  20']);
    replace([2], 0);
    expect(ids('S')).toEqual(['2  20']);
  });

  it('that are told before the whole list wait for it and join it', () => {
    const add = (id: number) =>
      tell('EVENT_pj_api:list_weighing', 'S', { action: 'add', entry: { id, weight: 10 * id } });
    const replace = (...list: object[]) =>
      tell('pj_api:list_weighing', 'S', { action: 'replace', list });
    add(2);
    add(3);
    tell('EVENT_pj_api:list_weighing', 'S', { action: 'delete', id: 2 });
    expect(ids('S')).toBeUndefined();
    replace({ id: 1, weight: 10 });
    expect(ids('S')).toEqual(['3  30', '1  10']);

    app.state.online = 'LOGGED_IN_OFFLINE';
    app.bus.next({ state: 'ONLINE_STATE_CHANGED', data: null });
    add(4);
    expect(ids('S')).toEqual(['4  40', '3  30', '1  10']);
    replace({ id: 1, weight: 11 });
    expect(ids('S')).toEqual(['4  40', '1  11']);
    replace({ id: 1, weight: 11 });
    expect(ids('S')).toEqual(['1  11']);
  });

  const provider = (value: unknown) => ({ data: { v_internet_cloud: { value } } });
  it.each([
    { pj: 'S', value: '0', isKept: true },
    { pj: 'S', value: 1, isKept: false },
    { pj: 'CLOUD', value: 0, isKept: false },
    { pj: 'CLOUD', value: '1', isKept: true },
    { pj: 'CLOUD', value: undefined, isKept: true },
  ])('of $pj with the cloud set to $value: kept $isKept', ({ pj, value, isKept }) => {
    tell('pj_api:list_weighing', pj, { action: 'replace', list: [{ id: 1 }] });
    tell('dataprovider:config', pj, provider(value));
    expect(app.service.getListWeighings(pj) !== undefined).toBe(isKept);
    expect(app.service.isCloudServed()).toBe(pj === 'CLOUD' && value === '1');
  });

  it('of another farm are forgotten; those of the same farm stay when it is chosen again', () => {
    const choose = () => app.bus.next({ state: 'SELECT_FARM', data: null });
    choose();
    tell('pj_api:list_weighing', 'S', { action: 'replace', list: [{ id: 1 }] });
    choose();
    expect(ids('S')).toHaveLength(1);
    app.state.farm = 2;
    choose();
    expect(ids('S')).toBeUndefined();
  });
});

describe('the calves of a scale', () => {
  const calves = (count: number) => Array.from({ length: count }, (_, at) => `${at}`);
  const list = (loms: string[]) => tell('pj_analyse:list_calves', 'S', { list: loms });
  const known = () => app.service.getListCalvesAnalysed('S')?.size;

  /** The answer is kept before the one who asked hears of it. */
  async function answer(batch: Batch | undefined, mqtt_return = 0) {
    const data = { list: Object.fromEntries((batch?.list ?? []).map((lom) => [lom, {}])) };
    tell('pj_analyse:list_calves_analysed', 'S', data, { token: 'N1', mqtt_return });
    batch?.answer({ data, mqtt_return }, 'SUCCESS');
    await settle();
  }

  it('are asked for 500 at a time, and none is lost by the answer to the next', async () => {
    list(calves(1234));
    for (const [at, size] of [500, 500, 234].entries()) {
      expect(app.batches.map((batch) => batch.list.length)[at]).toBe(size);
      expect(app.batches).toHaveLength(at + 1);
      await answer(app.batches[at]);
    }
    expect(known()).toBe(1234);
    list(calves(3));
    expect(known()).toBe(3);
  });

  it('come and go one by one', () => {
    tell('pj_analyse:list_calves_analysed', 'S', { lom: 'a', data: { deleted: 0 } });
    tell('pj_analyse:list_calves_analysed', 'S', { lom: 'b', data: { deleted: '0' } });
    tell('pj_analyse:list_calves_analysed', 'S', { lom: 'a', data: {} });
    expect([...(app.service.getListCalvesAnalysed('S')?.keys() ?? [])]).toEqual(['b']);
  });

  it('are counted in numbers, also when the scale writes text', () => {
    const gain = { time: '86400', weight: '50.5', dwg: '640' };
    const calf = {
      weighings: [{ wNo: '2', id: 7, mac: 'S', time: '86400', weight: '50.5', age: '18' }],
      analyse: { dwg_split: [{ ...gain, age: 'old' }], control: { 14: gain } },
    };
    tell('pj_analyse:list_calves_analysed', 'S', { list: { a: calf } });
    const read = { time: 86400, weight: 50.5, dwg: 640 };
    expect(app.service.getListCalvesAnalysed('S')?.get('a')).toMatchObject({
      weighings: [{ wNo: 2, id: 7, mac: 'S', time: 86400, weight: 50.5, age: 18 }],
      analyse: { dwg_split: [{ ...read, age: undefined }], control: { 14: read } },
    });
  });

  it('are asked for again after a failure, and ten times in vain at most', async () => {
    list(calves(2));
    for (let pass = 1; pass <= 12; pass++) {
      app.batches.at(-1)?.answer(undefined, 'OFFLINE');
      await vi.advanceTimersByTimeAsync(5000);
    }
    expect(app.batches).toHaveLength(10);
  });

  it('are asked for again when the other batches are through, if the scale was busy', async () => {
    list(calves(600));
    await answer(app.batches[0], 1);
    await vi.advanceTimersByTimeAsync(6000);
    await answer(app.batches[1]);
    await vi.advanceTimersByTimeAsync(4000);
    expect(app.batches).toHaveLength(2);
    await vi.advanceTimersByTimeAsync(1000);
    expect(app.batches[2]?.list).toEqual(calves(500));
  });

  it('that are named while an answer is on its way are asked for after it', async () => {
    list(calves(2));
    list(calves(3));
    await answer(app.batches[0]);
    expect(app.batches[1]?.list).toEqual(calves(3));
    await answer(app.batches[1]);
    expect(app.batches).toHaveLength(2);
  });

  it('are asked for again later when an answer is lost, and at the next occasion', async () => {
    list(calves(2));
    expect(app.service.isAsking('S')).toBe(true);
    app.batches[0]?.answer(undefined, 'TIMEOUT');
    await vi.advanceTimersByTimeAsync(20000);
    expect(app.service.isAsking('S')).toBe(false);
    expect(app.batches).toHaveLength(1);
    app.bus.next({ state: 'ONLINE_STATE_CHANGED', data: null });
    expect(app.batches[1]?.list).toEqual(['0', '1']);
    app.batches[1]?.answer(undefined, 'TIMEOUT');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(app.batches[2]?.list).toEqual(['0', '1']);
    // A scale that stays silent is left alone.
    for (let passes = 3; passes < 10; passes++) {
      app.batches.at(-1)?.answer(undefined, 'TIMEOUT');
      await vi.advanceTimersByTimeAsync(600_000);
    }
    expect(app.batches).toHaveLength(5);
  });

  it('of a farm that was left are not asked for any more', async () => {
    list(calves(600));
    app.bus.next({ state: 'SELECT_FARM', data: null });
    await answer(app.batches[0]);
    expect(app.batches).toHaveLength(1);
  });
});

it('a busy scale is asked again by the service alone, and what it told before stays', () => {
  const analysis = { overview_absolute: {} };
  tell('pj_analyse:weighing_analyse', 'S', analysis);
  expect(app.service.isAsking('S')).toBe(false);
  tell('pj_analyse:weighing_analyse', 'S', {}, { mqtt_return: 1 });
  expect([app.service.isAsking('S'), app.service.isAsking('T')]).toEqual([true, false]);
  expect(app.service.getWeighingAnalyse('S')).toMatchObject(analysis);
  vi.advanceTimersByTime(5000);
  expect(app.service.isAsking('S')).toBe(false);
});

it('a busy scale keeps its colours', () => {
  const cmd = 'pj_api:weighing_config';
  tell(cmd, 'S', { temporaryIds: [{ id: 3, colour: '#3C85C9' }] });
  tell(cmd, 'S', undefined, { mqtt_return: 1 });
  expect(app.service.getWeighingConfig('S', '3')?.colour).toBe('#3C85C9');
});

it('asks a busy scale again every 5 s, twenty times at most, and never the cloud', () => {
  for (let answers = 0; answers < 21; answers++) {
    for (const pj of ['S', 'CLOUD']) {
      tell('pj_analyse:weighing_analyse', pj, {}, { mqtt_return: '1' });
    }
    vi.advanceTimersByTime(5000);
  }
  expect(app.sent).toHaveLength(20);
  expect(app.sent[0]).toEqual({ cmd: 'pj_analyse:weighing_analyse', pj: 'S' });
});
