// While a question is open, others delete what it names, or put another record in its place: the answer
// does nothing then, and its user reads what he had meant.
import { expect, test } from 'vitest';
import { taxisOf } from '../../farm/areas/taxis/taxis';
import { Farm } from '../../farm/farm';
import { logIn, type TestApp } from '../../farm/test-app';
import type { Message } from '../../farm/wire';
import { startOfDay } from './core/format/days';
import { BoxListSettingsPageComponent } from './pages/boxes/box-list-settings-page.component';
import { CalendarComponent } from './pages/calendar/calendar.component';
import { CalfDetailsComponent } from './pages/calves/details/calf-details.component';
import { LifeIdToBoxModalComponent } from './pages/ear-tags/life-id-to-box-modal.component';
import { DevicesSettingsComponent } from './pages/machines/devices-settings.component';
import { PvnSettingsAlertsComponent } from './pages/taxis/settings/alerts/pvn-settings-alerts.component';
import { PvnSettingsDosingsComponent } from './pages/taxis/settings/dosings/pvn-settings-dosings.component';
import { PvnSettingsEventsComponent } from './pages/taxis/settings/events/pvn-settings-events.component';
import { PvnSettingsTimerComponent } from './pages/taxis/settings/timers/pvn-settings-timer.component';
import { UserSettingsComponent } from './pages/users/user-settings.component';
import { openForm, type FormPlace } from './testing/open-form';

interface Question extends FormPlace {
  /** What stands on the farm before. */
  before?: (other: TestApp, farm: Farm) => Promise<unknown>;
  /** Buttons that lead on from `begin` to the question. */
  then?: string[];
  /** What others do while it is open. */
  meanwhile: (other: TestApp, farm: Farm) => Promise<unknown>;
  yes: string;
  /** What the question has named. */
  named: string | RegExp;
  /** What must not be sent. */
  command: string;
}

const vordaCalf = (farm: Farm) => {
  const calf = [...farm.home.calves.values()].find(({ feeder }) => 'vorda_api' in feeder.address);
  if (!calf) throw new Error('No calf');
  return calf;
};

const toTaxi = (farm: Farm) => {
  const [taxi] = taxisOf(farm.home);
  return { pvn4_taxi_id: taxi?.mac, velmora: taxi?.velmora };
};

const removeTaxi = (other: TestApp, farm: Farm) => {
  const address = toTaxi(farm);
  return other.ask({ cmd: 'REMOVE_DEVICE', ...address, data: { type: 'PVN4', ...address } });
};

const note = (note: string, farm: Farm) => ({
  cmd: 'SET_calendar_note',
  data: { timestamp: startOfDay(farm.home.now()) + 60, note },
});

const arrange = (other: TestApp, ...pages: string[][]) => {
  const boxes_list_settings = pages.map((columns) => ({
    columns: ['taxi_id', 'box_number', ...columns],
    active: true,
  }));
  return other.ask({ cmd: 'SET_SETTINGS', data: { boxes_list_settings } });
};

const questions: Record<string, Question> = {
  'an alarm whose number the next one has got': {
    page: PvnSettingsAlertsComponent,
    begin: 'tr:last-child .delete',
    meanwhile: async (other) => {
      const { data } = (await other.ask({ cmd: 'GET_pvn4_alarm_settings' })) ?? {};
      const { alarm_setting_id, ...rule } = (data as Message[]).at(-1) ?? {};
      await other.ask({ cmd: 'DELETE_pvn4_alarm_setting', data: { alarm_setting_id } });
      await other.ask({ cmd: 'SET_pvn4_alarm_setting', data: { ...rule, name: 'New limit' } });
    },
    yes: 'Delete',
    named: 'Old limit',
    command: 'DELETE_pvn4_alarm_setting',
  },
  'an event that has another name': {
    page: PvnSettingsEventsComponent,
    begin: '.delete',
    meanwhile: (other) =>
      other.ask({ cmd: 'SET_pvn4_event', data: { event_id: 1, label: 'Fever', active: 1 } }),
    yes: 'Delete',
    named: 'Milk refused',
    command: 'DELETE_pvn4_event',
  },
  'a dosing level whose number the next one has got': {
    page: PvnSettingsDosingsComponent,
    begin: 'tr:last-child .delete',
    meanwhile: async (other, farm) => {
      const data = { dosing_level_id: 104 };
      await other.ask({ cmd: 'DELETE_pvn4_dosing_level', ...toTaxi(farm), data });
      await other.ask({ cmd: 'SET_pvn4_dosing_level', ...toTaxi(farm), data: { level: 700 } });
    },
    yes: 'Delete',
    named: '3.0 l',
    command: 'DELETE_pvn4_dosing_level',
  },
  'a dosing level of a taxi that has left the farm': {
    page: PvnSettingsDosingsComponent,
    begin: '.delete',
    meanwhile: removeTaxi,
    yes: 'Delete',
    named: '1.0 l',
    command: 'DELETE_pvn4_dosing_level',
  },
  'a timer of a taxi that has left the farm': {
    page: PvnSettingsTimerComponent,
    begin: '[aria-label=Edit]',
    then: ['Edit'],
    meanwhile: removeTaxi,
    yes: 'Abort editing',
    named: 'Timer 1',
    command: 'SET_pvn4_timer',
  },
  'a machine that has another name': {
    page: DevicesSettingsComponent,
    begin: 'summary',
    meanwhile: (other, farm) => {
      const { pvn4_taxi_id: device_mac, velmora } = toTaxi(farm);
      const data = { device_mac, device_name: 'Old taxi' };
      return other.ask({ cmd: 'SET_DEVICE_NAME', velmora, data });
    },
    then: ['Delete: Taxi 1', 'Delete'],
    yes: 'Delete',
    named: /Taxi 1, [\w:]+/,
    command: 'REMOVE_DEVICE',
  },
  'a note whose number the next one has got': {
    page: CalendarComponent,
    begin: '.entry[aria-label*=Straw]',
    before: (other, farm) => other.ask(note('Straw', farm)),
    meanwhile: async (other, farm) => {
      const data = { calendar_note_id: farm.home.farm_id * 1000 + 2 };
      await other.ask({ cmd: 'DELETE_calendar_note', data });
      await other.ask(note('Vet', farm));
    },
    yes: 'Delete',
    named: 'Straw',
    command: 'DELETE_calendar_note',
  },
  'a page of columns in whose place the next one has moved': {
    page: BoxListSettingsPageComponent,
    before: (other) => arrange(other, ['age'], ['curve'], ['number']),
    begin: '[aria-label^="Do you want to delete page 1"]',
    meanwhile: (other) => arrange(other, ['curve'], ['number']),
    yes: 'Delete',
    named: 'Page 1',
    command: 'SET_SETTINGS',
  },
  'an account that has another name': {
    page: UserSettingsComponent,
    begin: '[aria-label="Delete user: helper"]',
    meanwhile: (other) =>
      other.ask({
        cmd: 'UPDATE_USER',
        data: { user_id: 2, user_name: 'berta', mail: 'b@farm.example', password_changed: false },
      }),
    yes: 'Delete',
    named: 'helper',
    command: 'DELETE_USER',
  },
  'a calf that has another number': {
    page: CalfDetailsComponent,
    inputs: (farm) => ({ calf: { CALF_iso: vordaCalf(farm).CALF_iso } }),
    begin: 'app-fold:nth-of-type(3) summary',
    then: ['Archive calf'],
    meanwhile: (other, farm) => {
      const { CALF_iso, feeder } = vordaCalf(farm);
      const data = { CALF_number: 4711 };
      return other.ask({ cmd: 'SET_CALF_values', ...feeder.address, CALF_iso, data });
    },
    yes: 'Archive calf',
    named: /Calf \d+/,
    command: 'SET_ARCHIVE_CALF',
  },
  'an idle box that has calves by now': {
    page: LifeIdToBoxModalComponent,
    inputs: () => ({
      settings: { type: 'life_id_to_box_modal', life_id: { LifeId: '276000999999999' } },
    }),
    begin: 'li:last-child .row',
    meanwhile: (other, farm) => {
      const [taxi] = taxisOf(farm.home);
      const [idle] = taxi?.idle.slice(-1) ?? [];
      const data = [{ taxi_id: taxi?.mac, box_nr: idle?.box_number }];
      return other.ask({ cmd: 'SET_activate_pvn4_boxes', data });
    },
    yes: 'Yes',
    named: 'Box 17 (Taxi 1)',
    command: 'SET_pvn4_life_id',
  },
};

async function open(question: Question) {
  const { before, command, then = [], yes } = question;
  const farm = new Farm();
  const other = await logIn(farm);
  await before?.(other, farm);
  const form = await openForm(question, farm);
  const { dialog, press, settle, text } = form;
  await settle();
  for (const name of then) await press(name);
  await settle(() => dialog()?.textContent.includes(yes) === true);
  const told = () => /Somebody else has changed or deleted “(.+?)” meanwhile/.exec(text())?.[1];
  return {
    ...form,
    meanwhile: async () => question.meanwhile(await logIn(farm), farm),
    /** Gives what its user reads when nothing is sent. */
    agree: async () => {
      const before = farm.heard().length;
      const sent = () =>
        farm
          .heard()
          .slice(before)
          .filter(({ cmd }) => cmd === command);
      await press(yes);
      await settle(() => told() !== undefined || sent().length > 0);
      expect(sent()).toEqual([]);
      return told();
    },
  };
}

test.each(Object.entries(questions))('%s', async (_, question) => {
  const { agree, meanwhile, settle } = await open(question);
  await meanwhile();
  await settle();
  expect(await agree()).toMatch(question.named);
});

test('a calf that has no number yet is found again', async () => {
  const question: Question = {
    ...(questions['a calf that has another number'] as Question),
    before: (_, farm) =>
      Promise.resolve(Object.assign(vordaCalf(farm), { CALF_number: undefined })),
  };
  const { farm, press, settle } = await open(question);
  await press(question.yes);
  await settle(() => farm.heard().some(({ cmd }) => cmd === question.command));
});

test('what others did during an interruption is heard before an answer does anything', async () => {
  const question = questions['an alarm whose number the next one has got'] as Question;
  const { agree, farm, meanwhile, services, settle } = await open(question);
  farm.hangUp();
  await meanwhile();
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_alarm_settings', delay: 1000 }];
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  expect(await agree()).toBe(question.named);
});

test('whoever gives the wait for it up has nothing sent', async () => {
  const question = questions['an alarm whose number the next one has got'] as Question;
  const { farm, press, services, settle } = await open(question);
  const heard = (command: string) => farm.heard().filter(({ cmd }) => cmd === command).length;
  farm.hangUp();
  farm.disturbance.mishaps = [{ cmd: 'GET_pvn4_alarm_settings', delay: 500 }];
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await press(question.yes);
  // The page's own question, that of the answer, and the page's once more.
  await settle(() => heard('GET_pvn4_alarm_settings') === 4);
  services.config.loadingscreen().closeModal?.();
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await settle();
  expect(heard(question.command)).toBe(0);
});
