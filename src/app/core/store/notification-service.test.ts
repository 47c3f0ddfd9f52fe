import { computed } from '@angular/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { fakeServices } from '../../testing/fake-services';
import { NotificationService } from './notification-service';
import type { Notification } from './records';

const category = (type: number, color = 'red') => ({ type, color, state: true });
const record = (id: number, more: object = {}) => ({
  id,
  type: 2,
  label: 'too_warm',
  data: '[40]',
  system_label: 'feeder',
  system_name: 'Barn',
  timestamp: id,
  message_read: 0,
  ...more,
});
const records = (count: number) => Array.from({ length: count }, (_, id) => record(id + 1));

function setUp() {
  const service = new NotificationService();
  const shown = vi.fn();
  const handedOver = vi.fn<(list: Notification[]) => void>();
  const user = { technician: false };
  let language = 'en';
  service.initClasses(
    fakeServices({
      converters: {
        getLabel: (key) => `${language}:${key}`,
        getExtLabel: (key, values) => `${language}:${key}(${JSON.stringify(values)})`,
        calcDateTime: (timestamp) => `@${timestamp}`,
      },
      dataHandler: { setNotifications: handedOver },
      config: { showSystemNotification: shown },
      login: {
        getUserIsTechnician: () => user.technician,
        getUserLogin: () => ({ farm_ids: { 5: { farm_id: 5, farm_name: 'Hill', last_usage: 0 } } }),
      },
    }),
  );
  const speak = (code: string) => (language = code);
  return { service, shown, handedOver, user, speak };
}

let app: ReturnType<typeof setUp>;
beforeEach(() => {
  app = setUp();
});

const ids = () => app.service.getNotifications().map(({ id }) => id);

it('A notification is told in the words of the user', () => {
  app.service.setNotificationsCategories([category(1, 'red')]);
  app.service.setNotifications([record(3, { type: 9, error_code: 17, farm_id: 5 })]);
  expect(app.service.getNotifications()[0]).toMatchObject({
    type: 1,
    icon: 'exclamation-circle',
    color: 'red',
    state: true,
    head: 'en:feeder: Barn',
    content: 'en:too_warm([40])',
    search: '17@3en:too_warm([40])en:feeder: Barn',
    message_read: false,
  });
});

it.each([
  ['a list', [40, 5], '[40,5]'],
  ['a map', { 0: 40, 1: 5 }, '[40,5]'],
  ['text that is no JSON', 'forty', '"forty"'],
  ['null', null, '[]'],
  ['a record among its values', [40, { x: 5 }], '[40,""]'],
])('Its text is filled with %s', (_, data, values) => {
  app.service.setNotifications([record(1, { data })]);
  expect(app.service.getNotifications()[0]?.content).toBe(`en:too_warm(${values})`);
});

it.each([
  [5, 'Hill en:feeder: Barn'],
  [6, 'en:feeder: Barn'],
])('A technician sees farm %i as "%s"', (farm_id, head) => {
  app.user.technician = true;
  app.service.setNotifications([record(1, { farm_id })]);
  expect(app.service.getNotifications()[0]?.head).toBe(head);
});

it('New categories bring colour and language to what is listed, and the screens hear of it', () => {
  app.service.setNotifications([record(1), record(2, { type: 3 })]);
  app.speak('de');
  app.handedOver.mockClear();
  app.service.setNotificationsCategories([category(2, 'orange')]);
  const [third, second] = app.service.getNotifications();
  expect(second).toMatchObject({ color: 'orange', content: 'de:too_warm([40])' });
  expect(third).toMatchObject({ content: 'en:too_warm([40])' });
  expect(third).not.toHaveProperty('color');
  expect(app.handedOver).toHaveBeenCalledOnce();
});

it('Screens see categories that come later than the list', () => {
  app.service.setNotifications([record(1)]);
  const types = computed(() => Object.keys(app.service.getNotificationsCategories()));
  const before = types();
  app.service.setNotificationsCategories([category(7, 'orange')]);
  expect(types()).toEqual([...before, '7']);
});

describe('The list', () => {
  it('stays short, newest first', () => {
    app.service.setNotifications(records(200));
    expect(ids()).toHaveLength(200);
    app.service.pushNotification(record(201));
    expect([ids().length, ids()[0], ids().at(-1)]).toEqual([200, 201, 2]);
    app.service.pushNotification(record(1));
    expect(ids().at(-1)).toBe(1);
    app.service.setNotifications(records(250));
    expect([ids().length, ids()[0], ids().at(-1)]).toEqual([190, 250, 61]);
    app.service.pushNotification(record(60));
    expect(ids().at(-1)).toBe(60);
  });

  it('takes each notification once, and none that lacks a field', () => {
    app.service.setNotifications([record(1), record(1), record(2, { label: undefined }), null]);
    app.service.pushNotification(record(1));
    expect(ids()).toEqual([1]);
    expect(app.shown).not.toHaveBeenCalled();
    app.service.pushNotification(record(3));
    expect(app.shown).toHaveBeenCalledExactlyOnceWith('en:feeder: Barn', 'en:too_warm([40])');
  });

  it('takes them anew once it was emptied', () => {
    app.service.setNotifications([record(1)]);
    app.service.clearNotifications();
    expect(app.handedOver.mock.lastCall?.[0]).toHaveLength(1);
    app.service.setNotifications([record(1)]);
    expect(ids()).toEqual([1]);
  });

  it('stays on show while it is asked for anew, whatever is read or comes meanwhile', () => {
    const shown = () => app.handedOver.mock.lastCall?.[0].map((entry) => entry.message_read);
    app.service.setNotifications(records(3));
    app.service.clearNotifications(true);
    app.service.clearNotifications(true);
    app.service.setNotificationRead({ data: 2 });
    expect(shown()).toEqual([false, true, false]);
    app.service.pushNotification(record(4));
    expect(shown()).toEqual([false, false, true, false]);
    app.service.setNotifications([record(4), record(3)]);
    expect(shown()).toEqual([false, false]);
  });

  it('keeps what was read', () => {
    const read = () => app.service.getNotifications().map((entry) => entry.message_read);
    app.service.setNotifications(records(3));
    app.service.setNotificationRead({ data: '2' });
    app.service.setNotificationRead({ data: 99 });
    app.service.setNotificationRead({});
    expect(read()).toEqual([false, true, false]);
    expect(app.handedOver).toHaveBeenCalledTimes(3);
    app.service.setNotificationsRead();
    app.service.setNotificationUnread({ data: 1 });
    expect(read()).toEqual([true, true, false]);
  });
});
