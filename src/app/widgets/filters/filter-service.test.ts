import { signal } from '@angular/core';
import { Subject } from 'rxjs';
import { beforeEach, expect, test } from 'vitest';
import type { ResponseCallback } from '../../core/transport/protocol';
import type { BusMessage } from '../../core/store/message-bus';
import { fakeServices } from '../../testing/fake-services';
import type { Column } from '../table-header/columns';
import { FilterService } from './filter-service';
import type { FilterField, SavedFilter } from './filters';

const type = 'calves_list_filter_settings';
const filter = (name: string): SavedFilter => ({
  filter_settings_name: name,
  filter_instances: [{ selected_operator: '=', selected_filter: 'age', filter_value: '7' }],
});

let service: FilterService;
let bus: Subject<BusMessage>;
let sent: { message: { cmd: string; data?: unknown }; answer: ResponseCallback }[];
let changedWaits: unknown[];

const post = (state: string, data: unknown = null) => bus.next({ state, data } as BusMessage);
const answer = async (nr: number, reply?: object) => {
  sent[nr]?.answer(reply, reply ? 'SUCCESS' : 'TIMEOUT');
  await new Promise((resolve) => setTimeout(resolve));
};
const names = () =>
  service.getFilterSettingsCopy(type)?.map(({ filter_settings_name: name }) => name);

beforeEach(() => {
  bus = new Subject();
  sent = [];
  changedWaits = [];
  service = new FilterService();
  service.initClasses(
    fakeServices({
      config: {
        setLoadingScreen: (change) => void changedWaits.push(change),
        loadingscreen: (() => ({})) as never,
        openModal: () => 1,
        is_demo_version: signal(false),
      },
      dataHandler: { getMessage: () => bus },
      wsHandler: {
        sendWithResponse: (message, callback) => String(sent.push({ message, answer: callback })),
      },
    }),
  );
});

test('a farm that keeps no filters yet may say so with a list, and can keep some', async () => {
  await answer(0, { data: [] });
  expect(service.filtersReceived()).toBe(true);
});

test('the lists come from the server, unseen, and change with every message of it', async () => {
  expect(service.filtersReceived()).toBe(false);
  await answer(0, { data: { [type]: [filter('Young'), { broken: true }] } });
  expect([service.filtersReceived(), names()]).toEqual([true, ['Young']]);
  expect(changedWaits).toEqual([]);

  post('EVENT_FILTER_SETTINGS', { filter_type: type, filter: [filter('Old')] });
  post('EVENT_FILTER_SETTINGS', { filter: [filter('Nobody')] });
  expect(names()).toEqual(['Old']);
  post('EVENT_FILTER_SETTINGS', { filter_type: type });
  expect(names()).toEqual([]);
});

test.each(['SELECT_FARM', 'EVENT_LOGOUT'])(
  'after %s nothing is saved until the next farm has answered',
  async (change) => {
    await answer(0, { data: { [type]: [filter('Old farm')] } });
    post('EVENT_ONLINE');
    post(change);
    expect([service.filtersReceived(), names()]).toEqual([false, []]);
    // The answer to the question that the old farm was asked.
    await answer(1, { data: { [type]: [filter('Old farm')] } });
    expect([service.filtersReceived(), names()]).toEqual([false, []]);
    post('EVENT_ONLINE');
    await answer(sent.length - 1);
    expect([service.filtersReceived(), names()]).toEqual([false, []]);
    post('EVENT_ONLINE');
    await answer(sent.length - 1, { data: { [type]: [filter('New farm')] } });
    expect([service.filtersReceived(), names()]).toEqual([true, ['New farm']]);
  },
);

test('after an interruption nothing is saved over lists that others may have changed', async () => {
  await answer(0, { data: { [type]: [filter('Young')] } });
  post('EVENT_OFFLINE');
  expect([service.filtersReceived(), names()]).toEqual([false, ['Young']]);
  post('EVENT_ONLINE');
  await answer(1, { data: { [type]: [filter('Young'), filter('Theirs')] } });
  expect([service.filtersReceived(), names()]).toEqual([true, ['Young', 'Theirs']]);
});

test('pages get copies: what they change is not kept', async () => {
  await answer(0, { data: { [type]: [filter('Young')] } });
  const own = service.getFilterSetting(type, 'Young');
  Object.assign(own?.filter_instances[0] ?? {}, { filter_value: '99' });
  expect(service.getFilterSetting(type, 'Young')).toEqual(filter('Young'));
  expect(service.getFilterSetting(type, 'young')).toBeUndefined();
});

test.each([
  [{ answer: 'SUCCESS' }, true],
  [{ answer: 'DENIED' }, false],
  [{ message: 'SUCCESS' }, false],
  [undefined, false],
])('a save answered by %j has worked: %s', async (reply, isSaved) => {
  const saving = service.saveFilterSettings(type, [filter('Young')]);
  expect(sent[1]?.message.data).toEqual({ filter_type: type, filter: [filter('Young')] });
  await answer(1, reply);
  expect(await saving).toBe(isSaved);
  expect(names()).toEqual([]);
});

test('the fields are the first one, the saved filters, and the columns in their order', async () => {
  await answer(0, { data: { [type]: [filter('Young'), filter('Old')] } });
  const columns: Record<string, Column> = {
    pen: { name: 'pen', width: 1, filter_order: 9 },
    age: { name: 'age', width: 1, filter_order: 5 },
    hidden: { name: 'hidden', width: 1, filter_order: 7 },
    history: { name: 'history', width: 1 },
  };
  const field = (value: string): FilterField => ({ label: value, value });
  const valuesAfter = (...first: FilterField[]) =>
    service
      .getFilter(
        type,
        first,
        () => columns,
        (name) => (name === 'hidden' ? undefined : field(name)),
      )
      .map(({ value }) => value);
  expect(valuesAfter(field('Search'))).toEqual(['Search', '#Young', '#Old', 'age', 'pen']);
  expect(valuesAfter()).toEqual(['#Young', '#Old', 'age', 'pen']);
});
