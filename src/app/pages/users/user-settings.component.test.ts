import { expect, onTestFinished, test, vi } from 'vitest';
import { logIn } from '../../../../farm/test-app';
import type { Message } from '../../../../farm/wire';
import { recordOf } from '../../core/values';
import { DeskComponent } from '../../testing/desk.component';
import { openScreen, type Surroundings } from '../../testing/open-screen';
import { UserSettingsComponent } from './user-settings.component';

async function openUsers(surroundings: Surroundings = { user: 'farmer' }) {
  const screen = await openScreen(DeskComponent, { page: UserSettingsComponent }, surroundings);
  const { element, farm, services, settle, tap } = screen;
  await settle(() => element.querySelector('tbody tr') !== null);
  return {
    ...screen,
    names: () =>
      Array.from(element.querySelectorAll('app-page tbody th'), (cell) =>
        cell.firstChild?.textContent?.trim(),
      ),
    /** The buttons of an account that can be pressed. */
    offers: (name: string) =>
      Array.from(
        element.querySelectorAll<HTMLButtonElement>('td button:enabled'),
        (button) => button.ariaLabel ?? '',
      )
        .filter((label) => label.endsWith(`: ${name}`))
        .map((label) => label.split(':')[0]),
    openDialog: async (button: string) => {
      await tap(button);
      await settle(() => element.querySelector('app-user-settings-modal') !== null);
    },
    isClosed: () => services.config.open_modals().length === 0,
    sent: (cmd: string) =>
      farm
        .heard()
        .filter((command) => command['cmd'] === cmd)
        .map(({ data }) => recordOf(data)),
  };
}

test('whoever manages accounts has all of them, and the others their own', async () => {
  const owner = await openUsers();
  expect(owner.names()).toEqual(expect.arrayContaining(['farmer', 'helper', 'service']));
  expect(owner.offers('farmer')).toEqual(['Edit']);
  expect(owner.offers('helper')).toEqual(['Access rights', 'Edit', 'Delete user']);
  expect(owner.offers('service')).toEqual(['Delete user']);
  expect(owner.text()).not.toContain('Delete farm');
});

test('a helper has his own account alone', async () => {
  const { names, offers, text } = await openUsers({ user: 'helper' });
  expect(names()).toEqual(['helper']);
  expect(offers('helper')).toEqual(['Edit', 'Delete user']);
  expect(text()).not.toContain('Add user');
});

const account = {
  Username: 'helper',
  Password: 'secret',
  'Repeat password': 'secret',
  Email: 'anna@farm.example',
  'Repeat email address': 'anna@farm.example',
};

test('a name that somebody has is told at its field, and everything typed stays', async () => {
  const { button, isClosed, names, openDialog, settle, tap, text, type } = await openUsers();
  await openDialog('Add user');
  expect(button('Save').disabled).toBe(true);
  for (const [label, entry] of Object.entries(account)) await type(label, entry);
  await tap('Save');
  await settle(() => text().includes('This username is taken already.'));
  await type('Username', 'anna ');
  await tap('Save');
  await settle(isClosed);
  // The list comes from the server alone.
  await settle(() => names().includes('anna'));
});

test('a blank that the phone adds to a name keeps nobody from saving', async () => {
  const { farm, isClosed, openDialog, sent, settle, tap, type } = await openUsers();
  // The fields are drawn anew meanwhile.
  farm.disturbance.mishaps = [{ cmd: 'ADD_USER', delay: 100 }];
  await openDialog('Add user');
  const entries = { ...account, Username: 'anna ' };
  for (const [label, entry] of Object.entries(entries)) await type(label, entry);
  await tap('Save');
  await settle(isClosed);
  expect(sent('ADD_USER')).toMatchObject([{ user_name: 'anna' }]);
});

test('without a new password the old one stays', async () => {
  const { button, isClosed, openDialog, sent, settle, tap, type } = await openUsers();
  await openDialog('Edit: helper');
  await tap('Save');
  await settle(isClosed);
  await openDialog('Edit: helper');
  await type('Password', 'new secret');
  expect(button('Save').disabled).toBe(true);
  await type('Repeat password', 'new secret');
  await tap('Save');
  await settle(isClosed);
  const mail = 'helper@farm.example';
  expect(sent('UPDATE_USER')).toEqual([
    {
      user_id: 2,
      user_name: 'helper',
      mail,
      password: expect.any(String) as string,
      password_changed: false,
    },
    { user_id: 2, user_name: 'helper', mail, password: 'new secret', password_changed: true },
  ]);
});

test('a form follows what others change, and keeps what is typed', async () => {
  const { farm, field, openDialog, sent, settle, tap, type } = await openUsers();
  await openDialog('Edit: helper');
  await type('Username', 'anna');
  const other = await logIn(farm);
  const data = {
    user_id: 2,
    user_name: 'helper',
    mail: 'new@farm.example',
    password_changed: false,
  };
  await other.ask({ cmd: 'UPDATE_USER', data });
  await settle(() => field('Email').value === 'new@farm.example');
  expect(field('Username').value).toBe('anna');
  await tap('Save');
  await settle(() => sent('UPDATE_USER').length === 2);
  expect(sent('UPDATE_USER')[1]).toMatchObject({ user_name: 'anna', mail: 'new@farm.example' });
});

const accessOf = (farm: Message, place: string) => recordOf(recordOf(farm['user_access'])[place]);

test('rights are changed when they are saved, and a refusal is told', async () => {
  const { button, farm, isClosed, openDialog, sent, settle, tap, text } = await openUsers();
  await openDialog('Access rights: helper');
  await tap('Calendar: Manage', 'Abort');
  await openDialog('Access rights: helper');
  expect(button('Calendar: Manage')).toHaveProperty('checked', false);

  farm.disturbance.mishaps = [{ cmd: 'UPDATE_USER_ACCESS', nth: 1, refuse: { message: 'DENIED' } }];
  await tap('Work instructions: Access', 'Save');
  await settle(() => text().includes('You have no right to it.'));
  expect(button('Work instructions: Access')).toHaveProperty('checked', false);

  // Meanwhile somebody else takes another right away.
  const other = await logIn(farm);
  const data = { user_id: 2, user_access: { calendar: { access: 'none' } } };
  await other.ask({ cmd: 'UPDATE_USER_ACCESS', data });
  await settle(() => !(button('Calendar: Access') as unknown as HTMLInputElement).checked);
  await tap('Save');
  await settle(isClosed);
  const saved = sent('UPDATE_USER_ACCESS').at(-1) ?? {};
  expect(accessOf(saved, 'sop')).toEqual({ access: 'none', manage: 'none' });
  expect(accessOf(saved, 'calendar')).toEqual({ access: 'none', manage: 'none' });
});

test('no two rights have the same name', async () => {
  const { element, openDialog } = await openUsers();
  await openDialog('Access rights: helper');
  const boxes = [
    ...element.querySelectorAll('[role=dialog] [type=checkbox], .dialog [type=checkbox]'),
  ];
  const names = boxes.map(({ ariaLabel }) => ariaLabel);
  expect(names.length).toBeGreaterThan(10);
  expect(names).toHaveLength(new Set(names).size);
});

test('nobody manages what somebody else has closed to him meanwhile, unless his owner insists', async () => {
  const { button, farm, isClosed, openDialog, sent, settle, tap, text } = await openUsers();
  await openDialog('Access rights: helper');
  await tap('Calendar: Manage');
  const other = await logIn(farm);
  const data = {
    user_id: 2,
    user_access: { calendar: { access: 'none' }, sop: { access: 'none' } },
  };
  await other.ask({ cmd: 'UPDATE_USER_ACCESS', data });
  await settle(() => !(button('Work instructions: Access') as unknown as HTMLInputElement).checked);
  await tap('Save');
  await settle(() => text().includes('Access, Manage'));
  await tap('Replace it with mine');
  await settle(isClosed);
  const saved = sent('UPDATE_USER_ACCESS').at(-1) ?? {};
  expect(accessOf(saved, 'calendar')).toEqual({ access: 'granted', manage: 'granted' });
  expect(accessOf(saved, 'sop')).toEqual({ access: 'none', manage: 'none' });
});

test('rights that the server has not told are not saved', async () => {
  const { button, farm, openDialog, settle, text } = await openUsers();
  const [user] = farm.accounts.users.filter(({ user_name }) => user_name === 'helper');
  const { user_id, user_name, mail } = user ?? {};
  const data = { farm_users: [{ user_id, user_name, mail }] };
  farm.say(JSON.stringify({ cmd: 'GET_ALL_FARM_USERS', data }));
  await openDialog('Access rights: helper');
  await settle(() => text().includes('has not sent the rights of this user'));
  expect(button('Save').disabled).toBe(true);
});

/** Answers that come only after the time-out. */
function answerLate({ farm }: Pick<Awaited<ReturnType<typeof openUsers>>, 'farm'>, cmd: string) {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  onTestFinished(() => void vi.useRealTimers());
  farm.disturbance.mishaps = [{ cmd, nth: 1, delay: 30_000 }];
}

test('a change that is answered late may be done until then, and ends its dialog', async () => {
  const screen = await openUsers();
  const { isClosed, openDialog, settle, tap, text, type } = screen;
  await openDialog('Edit: helper');
  await type('Password', 'new secret');
  await type('Repeat password', 'new secret');
  answerLate(screen, 'UPDATE_USER');
  await tap('Save');
  vi.advanceTimersByTime(21_000);
  await settle(() => text().includes('It may be done all the same.'));
  vi.advanceTimersByTime(10_000);
  await settle(isClosed);
});

test('whoever gives a right back by a save that is answered late reads it', async () => {
  const screen = await openUsers();
  const { farm, openDialog, settle, tap, text } = screen;
  await openDialog('Access rights: helper');
  await tap('Calendar: Manage');
  answerLate(screen, 'UPDATE_USER_ACCESS');
  await tap('Save');
  vi.advanceTimersByTime(21_000);
  await settle(() => text().includes('It may be done all the same.'));
  const data = { user_id: 2, user_access: { sop: { access: 'none' } } };
  await (await logIn(farm)).ask({ cmd: 'UPDATE_USER_ACCESS', data });
  vi.advanceTimersByTime(10_000);
  await settle(() => text().includes('Your entry has replaced this:'));
  expect(text()).toMatch(/Work instructions Your entry *Access *Saved meanwhile *–/);
});

test('somebody else is deleted at once, a refusal is told', async () => {
  const { farm, isClosed, names, openDialog, settle, tap, text } = await openUsers();
  await openDialog('Delete user: helper');
  farm.disturbance.mishaps = [{ cmd: 'DELETE_USER', nth: 1, refuse: { message: 'ERROR' } }];
  await tap('Delete');
  await settle(() => text().includes('Farm server has refused this'));
  expect(isClosed()).toBe(false);
  await tap('Delete');
  await settle(isClosed);
  await settle(() => !names().includes('helper'));
});

test('whom somebody else deletes at the same moment needs no second try', async () => {
  const { farm, isClosed, openDialog, sent, settle, tap } = await openUsers();
  await openDialog('Delete user: helper');
  const other = await logIn(farm);
  const cmd = 'DELETE_USER';
  farm.disturbance.mishaps = [{ cmd, nth: 1, after: cmd }];
  await tap('Delete');
  await settle(() => sent(cmd).length === 1);
  await other.ask({ cmd, data: { user_id: 2 } });
  await settle(isClosed);
  expect(sent('DELETE_USER')).toHaveLength(2);
});

test.each([false, true])(
  'the own account needs a code, and its end is a logout, late: %s',
  async (isLate) => {
    const screen = await openUsers({ user: 'helper' });
    const { button, find, openDialog, services, settle, tap, text } = screen;
    await openDialog('Delete user: helper');
    const code = find('app-typed-code strong').textContent;
    expect(code).toMatch(/^[a-z]{5}$/);
    const field = find<HTMLInputElement>('app-typed-code input');
    const enter = async (entry: string) => {
      field.value = entry;
      field.dispatchEvent(new Event('input'));
      await settle();
    };
    await enter(code.toUpperCase());
    expect(button('Delete').disabled).toBe(true);
    await enter(code);
    if (isLate) answerLate(screen, 'DELETE_USER');
    await tap('Delete');
    if (isLate) vi.advanceTimersByTime(31_000);
    await settle(() => text().includes('Your Velmora account has been deleted.'));
    await vi.waitFor(() => expect(services.login.getUserLoggedIn()).toBe(false), 5000);
  },
);
