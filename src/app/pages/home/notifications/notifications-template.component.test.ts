import { expect, test } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import { openScreen } from '../../../testing/open-screen';
import { NotificationsTemplateComponent } from './notifications-template.component';

async function openTile(user: string) {
  const screen = await openScreen(NotificationsTemplateComponent, {}, { user });
  const { element, farm, settle } = screen;
  const rows = () => [...element.querySelectorAll<HTMLElement>('.rows > li')];
  await settle(() => rows().length > 0);
  const heard = (cmd: string) => farm.heard().filter((message) => message['cmd'] === cmd);
  return { ...screen, rows, heard };
}

test('twenty at first, more on a press, and hidden kinds stay hidden', async () => {
  const { element, rows, settle, services, tap } = await openTile('farmer');
  const all = services.dataHandler.getNotifications().length;
  expect(rows()).toHaveLength(20);
  await tap(`Show further entries (${all - 20})`);
  expect(rows()).toHaveLength(Math.min(all, 40));

  await tap('Critical error', 'Warning', 'Note', 'System message');
  expect(rows()).not.toEqual([]);
  expect(rows().every((row) => row.textContent.includes('has drunk too little'))).toBe(true);
  await tap('Calf notifications');
  await settle(() => rows().length === 0);
  expect(element.querySelector('app-empty')).toBeNull();
});

test('a message counts as read when the farm says so, not with the press', async () => {
  const { farm, heard, rows, services, settle } = await openTile('farmer');
  const isRead = () => rows()[0]?.classList.contains('read');
  expect(isRead()).toBe(false);
  farm.disturbance.mishaps = [{ cmd: 'SET_NOTIFICATION_READ', nth: 1, refuse: true }];
  rows()[0]?.querySelector('button')?.click();
  await settle(() => heard('SET_NOTIFICATION_READ').length === 1);
  expect(isRead()).toBe(false);
  const refusals = services.config.open_modals().length;
  expect(refusals).toBe(1);

  // Farm servers name the message, but no result.
  const data = services.dataHandler.getNotifications()[0]?.id;
  farm.disturbance.mishaps = [{ cmd: 'SET_NOTIFICATION_READ', refuse: { data } }];
  rows()[0]?.querySelector('button')?.click();
  await settle(() => isRead() === true);
  expect(services.config.open_modals()).toHaveLength(refusals);
});

test('a kind that is switched off stays hidden, also where the server writes that as text', async () => {
  const { button, rows, services, settle } = await openTile('farmer');
  const { dataHandler, notifications } = services;
  const { message_categories = [] } = dataHandler.getSettings();
  const states = ['0', 'false', '1', 'true', 0];
  notifications.setNotificationsCategories(
    message_categories.map((category, at) => ({ ...category, state: states[at] })),
  );
  await settle();
  expect(() => button('Critical error')).toThrow();
  expect(() => button('Warning')).toThrow();
  expect(button('Note')).toBeDefined();
  expect(rows().some((row) => row.textContent.includes('has drunk too little'))).toBe(false);
});

test('whoever may not manage the start page only reads', async () => {
  const { element } = await openTile('helper');
  expect(element.querySelectorAll('button:not(.more)')).toHaveLength(0);
});

test('a list that does not come is no empty list', async () => {
  const farm = new Farm();
  farm.disturbance.mishaps = [{ cmd: 'GET_NOTIFICATIONS', refuse: true }];
  const { settle, tap, text } = await openScreen(
    NotificationsTemplateComponent,
    {},
    { user: 'farmer', farm },
  );
  expect(text()).toBe('Loading');
  await settle(() => text().includes('Farm server has refused this'));
  farm.disturbance.mishaps = [];
  await tap('Try again');
  await settle(() => text().includes('All messages read'));
});
