/** Two people at one farm: each page that edits what both can change, and what one does there. */
import { expect } from 'vitest';
import { boxesOf, taxisOf } from '../../../farm/areas/taxis/taxis';
import { weighingsOf } from '../../../farm/areas/weighing/scales';
import type { Farm } from '../../../farm/farm';
import { logIn } from '../../../farm/test-app';
import type { Message } from '../../../farm/wire';
import { MergeBoxesModalComponent } from '../pages/boxes/dialogs/merge-boxes-modal.component';
import { BoxEditTableComponent } from '../pages/boxes/edit/box-edit-table.component';
import { CalfFormComponent } from '../pages/calves/details/calf-form.component';
import { CalfEditTableComponent } from '../pages/calves/edit/calf-edit-table.component';
import { CalfFeedingcurvesComponent } from '../pages/curves/calf-feedingcurves.component';
import { ExportFormComponent } from '../pages/exports/export-form.component';
import { CalfManagementComponent } from '../pages/feeders/settings/calf-management.component';
import { GeneralSettingsComponent } from '../pages/settings/general-settings.component';
import { NotificationSettingsComponent } from '../pages/settings/notification-settings.component';
import { PvnSettingsAlertsComponent } from '../pages/taxis/settings/alerts/pvn-settings-alerts.component';
import { PvnSettingsCurvesComponent } from '../pages/taxis/settings/curves/pvn-settings-curves.component';
import { PvnSettingsDosingsComponent } from '../pages/taxis/settings/dosings/pvn-settings-dosings.component';
import { PvnSettingsEventsComponent } from '../pages/taxis/settings/events/pvn-settings-events.component';
import { PvnSettingsTimerComponent } from '../pages/taxis/settings/timers/pvn-settings-timer.component';
import { UserSettingsComponent } from '../pages/users/user-settings.component';
import { EditWeightComponent } from '../pages/weighing/edit-weight.component';
import { openForm, type FormPlace } from './open-form';

export interface Form extends FormPlace {
  /** A field by its name, with what the first one types into it; one to tap has no text. */
  mine: [field: string, text?: string];
  /** The button of the dialog in which it is typed. */
  ends?: string;
  /** What the second one saves. */
  theirs: (farm: Farm) => Message;
}

export interface Page extends Form {
  /** The buttons that save it, "Save" where none are named. */
  save?: readonly string[];
  /** Names the field that both have changed, with what is in it here and there. */
  asks: string;
  /** What the first one sends, where that is another command than `theirs`. */
  command?: string;
  /** What the machine gets after the first one has read it. */
  sent: object;
}

export const calfOf = (farm: Farm) => {
  const [calf] = farm.home.calves.values();
  if (!calf) throw new Error('No calf');
  return calf;
};

const editCalf = (farm: Farm): Message => {
  const { CALF_iso, feeder } = calfOf(farm);
  const data = { CALF_number: 4711, CALF_age: 60 };
  return { cmd: 'SET_CALF_values', ...feeder.address, CALF_iso, data };
};

export const removeCalf = (farm: Farm): Message => {
  const { CALF_iso, feeder } = calfOf(farm);
  return { cmd: 'CALF_remove', ...feeder.address, data: { CALF_iso } };
};

const weighingOf = (farm: Farm) => {
  const [pj = ''] = Object.values(farm.home.devices)
    .flatMap(({ devices }) => Object.values(devices ?? {}))
    .flatMap(({ type, device_mac }) => (type === 'PJ' ? device_mac : []));
  return { pj, entry: weighingsOf(farm.home, pj).find(({ container }) => container) };
};

const toTaxi = (farm: Farm, cmd: string, data: object): Message => {
  const [taxi] = taxisOf(farm.home);
  return { cmd, pvn4_taxi_id: taxi?.mac, velmora: taxi?.velmora, data };
};

export const pencil = '[aria-label=Edit]';
/** The head of such a table has one, too. */
export const rowPencil = `.actions ${pencil}`;

export const pages = {
  'the form of a calf': {
    page: CalfFormComponent,
    inputs: (farm) => ({ CALF_iso: calfOf(farm).CALF_iso }),
    mine: ['Age', '50'],
    theirs: editCalf,
    asks: 'Age in days Your entry 50 Saved meanwhile 60',
    sent: { CALF_age: 50, CALF_number: 4711 },
  },
  'the row of a calf': {
    page: CalfEditTableComponent,
    begin: rowPencil,
    mine: ['Age in days', '50'],
    theirs: editCalf,
    asks: 'Age in days Your entry 50 Saved meanwhile 60',
    sent: { CALF_age: 50, CALF_number: 4711 },
  },
  'the row of a box': {
    page: BoxEditTableComponent,
    begin: rowPencil,
    mine: ['Curve', '5'],
    theirs: (farm) => {
      const [{ box } = {}] = boxesOf(farm.home);
      return toTaxi(farm, 'SET_pvn4_box', { ...box, age: 20, curve: 4, buckets: 9 });
    },
    asks: 'Curve Your entry 5 Saved meanwhile 4',
    sent: { curve: 5, buckets: 9 },
  },
  'the curve of a taxi': {
    page: PvnSettingsCurvesComponent,
    begin: '.bar button',
    mine: ['1, Quantity', '3.5'],
    theirs: (farm) =>
      toTaxi(farm, 'SET_pvn4_curves', {
        curve_number: 1,
        point_count: 1,
        points: [{ x: 0, y: 2000 }],
      }),
    asks: 'Curve Your entry Day 0: 3.5 l, Day 7: 6 l, Day 21: 8 l, Day 52: 8 l, Day 70: 2 l Saved meanwhile Day 0: 2 l',
    sent: { curve_number: 1 },
  },
  'a dosing level': {
    page: PvnSettingsDosingsComponent,
    begin: pencil,
    mine: ['Quantity', '1.7'],
    theirs: (farm) => toTaxi(farm, 'SET_pvn4_dosing_level', { dosing_level_id: 100, level: 1200 }),
    asks: 'Quantity Your entry 1.7 l Saved meanwhile 1.2 l',
    sent: { level: 1700 },
  },
  'the timer of a taxi': {
    page: PvnSettingsTimerComponent,
    begin: pencil,
    mine: ['Temperature unit', '42'],
    theirs: (farm) =>
      toTaxi(farm, 'SET_pvn4_timer', { timer_number: 1, time: '06:15', temp_c: 38, temp_f: 100 }),
    asks: 'Temperature unit Your entry 42 °C Saved meanwhile 38 °C',
    sent: { time: '06:15', temp_c: 42, temp_f: 108 },
  },
  'an alarm rule': {
    page: PvnSettingsAlertsComponent,
    begin: pencil,
    mine: ['Name', 'Mine'],
    theirs: () => ({
      cmd: 'SET_pvn4_alarm_setting',
      data: {
        alarm_setting_id: 1,
        name: 'Theirs',
        error: {
          type: 'Fuettern',
          subtype: 'Minimum dosing temperature',
          criteria: { number: 30 },
        },
      },
    }),
    asks: 'Name Your entry Mine Saved meanwhile Theirs',
    sent: { name: 'Mine', error: { criteria: { number: 30 } } },
  },
  'an event of the taxis': {
    page: PvnSettingsEventsComponent,
    begin: pencil,
    mine: ['Designation', 'Mine'],
    theirs: () => ({
      cmd: 'SET_pvn4_event',
      data: { event_id: 1, label: 'Theirs', attention: 1 },
    }),
    asks: 'Designation Your entry Mine Saved meanwhile Theirs',
    sent: { label: 'Mine', attention: 1 },
  },
  'merged boxes': {
    page: MergeBoxesModalComponent,
    inputs: (farm) => {
      const [source, target] = boxesOf(farm.home).map(({ box, taxi }) => ({
        taxi_id: taxi.mac,
        box_number: box.box_number,
      }));
      return { settings: { merge_boxes: [source], merge_box: target } };
    },
    mine: ['Curve', '5'],
    save: ['Merge boxes'],
    theirs: (farm) => {
      const [, { box } = {}] = boxesOf(farm.home);
      return toTaxi(farm, 'SET_pvn4_box', { ...box, age: 20, curve: 4, buckets: 9 });
    },
    asks: 'Curve Your entry 5 Saved meanwhile 4',
    command: 'SET_merge_pvn4_boxes',
    sent: { merge_box: { curve: 5, buckets: 10 } },
  },
  'a weighing': {
    page: EditWeightComponent,
    inputs: (farm) => ({ settings: { content: weighingOf(farm) } }),
    mine: ['Weight (kg)', '41.2'],
    theirs: (farm) => {
      const { pj, entry } = weighingOf(farm);
      const data = { action: 'edit_entry', data: { ...entry, weight: 50, container: 7 } };
      return { cmd: 'pj_api:weighing_edit', pj, data };
    },
    asks: 'Weight Your entry 41.2 kg Saved meanwhile 50 kg',
    sent: { data: { weight: 41.2, container: 7 } },
  },
  'the curves of a feeding group': {
    page: CalfFeedingcurvesComponent,
    mine: ['1, Quantity', '3.5'],
    save: ['Saving feeding curve', 'Saving feeding curve'],
    theirs: (farm) => {
      const [feeder] = farm.home.feeders;
      const data = { GROUP_graph: 0, curve: { 0: 4000 } };
      return { cmd: 'SET_GROUP_graph', ...feeder?.address, GROUP_nr: 0, data };
    },
    asks: 'Daily quantity Your entry Day 0: 3.5 l, Day 10: 8 l, Day 42: 8 l, Day 70: 2 l, Day 71: 0 l Saved meanwhile Day 0: 4 l',
    sent: { GROUP_graph: 0, curve: { 0: 3500 } },
  },
  'the limits of a feeder': {
    page: CalfManagementComponent,
    begin: 'app-fold + app-fold summary',
    mine: ['Limit restrictive', '40'],
    theirs: (farm) => {
      const feeder = farm.home.feeders.find(({ address }) => address['vorda_api']);
      const data = { parameter: 'alarm_amount_restrictiv', value: 55 };
      return { cmd: 'SET_API_config', ...feeder?.address, data };
    },
    asks: 'Limit restrictive Your entry 40 % Saved meanwhile 55 %',
    sent: { parameter: 'alarm_amount_restrictiv', value: 40 },
  },
  'general settings': {
    page: GeneralSettingsComponent,
    mine: ['Month/Day/Year'],
    theirs: () => ({ cmd: 'SET_SETTINGS', data: { dateformat: 'y-m-d', weight: 3 } }),
    asks: 'Date format Your entry Month/Day/Year Saved meanwhile Year-Month-Day',
    sent: { dateformat: 'm/d/y', weight: 3 },
  },
  'the colour of a message': {
    page: NotificationSettingsComponent,
    begin: '.rows button',
    mine: ['Red'],
    ends: 'OK',
    save: ['Save message settings'],
    theirs: (farm) => {
      const [user] = farm.accounts.users;
      const categories = structuredClone(user?.settings['message_categories']) as Message[];
      Object.assign(categories[0] ?? {}, { color: '#FEFEFE', state: false });
      return { cmd: 'SET_SETTINGS', data: { message_categories: categories } };
    },
    asks: 'Critical error Your entry Red Saved meanwhile White',
    sent: { message_categories: [{ color: '#F8D7DA', state: false }, {}, {}, {}, {}] },
  },
  'the settings of exports': {
    page: ExportFormComponent,
    inputs: () => ({ stored: 'drovik_export_settings' }),
    begin: 'summary',
    mine: ['Month/Day/Year'],
    theirs: () => ({
      cmd: 'SET_SETTINGS',
      data: { drovik_export_settings: { dateformat: 'y-m-d', export_type: 'CSV' } },
    }),
    asks: 'Date format Your entry Month/Day/Year Saved meanwhile Year-Month-Day',
    sent: { drovik_export_settings: { dateformat: 'm/d/y', export_type: 'CSV' } },
  },
  'an account': {
    page: UserSettingsComponent,
    begin: '[aria-label="Edit: helper"]',
    mine: ['Username', 'anna'],
    theirs: () => ({
      cmd: 'UPDATE_USER',
      data: { user_id: 2, user_name: 'berta', mail: 'new@farm.example', password_changed: false },
    }),
    asks: 'Username Your entry anna Saved meanwhile berta',
    sent: { user_name: 'anna', mail: 'new@farm.example' },
  },
  'the rights of a user': {
    page: UserSettingsComponent,
    begin: '[aria-label="Access rights: helper"]',
    mine: ['Calendar: Manage'],
    theirs: () => ({
      cmd: 'UPDATE_USER_ACCESS',
      data: { user_id: 2, user_access: { calendar: { access: 'none' }, sop: { access: 'none' } } },
    }),
    asks: 'Calendar Your entry Access, Manage Saved meanwhile –',
    sent: { user_access: { calendar: { manage: 'granted' }, sop: { access: 'none' } } },
  },
} satisfies Record<string, Page>;

/** Opens a page on which the first one has typed something. */
export async function edit({ mine: [name, entry], ends, ...place }: Form) {
  const form = await openForm(place);
  const { farm, enter, press, settle } = form;
  await enter(name, entry);
  if (ends) await press(ends);
  return {
    ...form,
    /** What the second one saves. */
    saveElsewhere: async (message: Message) => {
      const reply = await (await logIn(farm)).ask(message);
      expect([reply?.['message'], reply?.['answer'], reply?.['mqtt_return']].join()).toMatch(
        /OK|SUCCESS|0/,
      );
      await settle();
    },
  };
}
