// Two people at one farm, on each page that edits what both can change: one has typed, the other one
// saves the same field and another one, and then the first one saves.
import { NgComponentOutlet } from '@angular/common';
import { Component, inject, input, type Type } from '@angular/core';
import { expect, test } from 'vitest';
import { boxesOf, taxisOf } from '../../farm/areas/taxis/taxis';
import { Farm } from '../../farm/farm';
import { logIn } from '../../farm/test-app';
import type { Message } from '../../farm/wire';
import { Config } from './core/app/config';
import { BoxEditTableComponent } from './pages/boxes/edit/box-edit-table.component';
import { CalfFormComponent } from './pages/calves/details/calf-form.component';
import { CalfEditTableComponent } from './pages/calves/edit/calf-edit-table.component';
import { PvnSettingsAlertsComponent } from './pages/taxis/settings/alerts/pvn-settings-alerts.component';
import { PvnSettingsCurvesComponent } from './pages/taxis/settings/curves/pvn-settings-curves.component';
import { PvnSettingsDosingsComponent } from './pages/taxis/settings/dosings/pvn-settings-dosings.component';
import { PvnSettingsEventsComponent } from './pages/taxis/settings/events/pvn-settings-events.component';
import { PvnSettingsTimerComponent } from './pages/taxis/settings/timers/pvn-settings-timer.component';
import { UniversalModalComponent } from './shell/dialogs/universal-modal.component';
import { openScreen } from './testing/open-screen';

/** A page with the dialogs over it. */
@Component({
  selector: 'app-desk',
  imports: [NgComponentOutlet, UniversalModalComponent],
  template: `
    <ng-container *ngComponentOutlet="page(); inputs: inputs()" />
    @for (dialog of config.open_modals(); track dialog.modal_token) {
      <app-universal-modal [settings]="dialog" (close)="config.closeModal($event, dialog)" />
    }
  `,
})
class DeskComponent {
  readonly page = input.required<Type<unknown>>();
  readonly inputs = input<Record<string, unknown>>({});
  protected readonly config = inject(Config);
}

interface Page {
  page: Type<unknown>;
  inputs?: (farm: Farm) => Record<string, unknown>;
  /** The button that leads to the fields. */
  begin?: string;
  /** A field by its name, with what the first one types into it. */
  mine: [field: string, text: string];
  /** What the second one saves. */
  theirs: (farm: Farm) => Message;
  /** Names the field that both have changed, with what is in it here and there. */
  asks: string;
  /** What the machine gets after the first one has read it. */
  sent: object;
}

const calfOf = (farm: Farm) => {
  const [calf] = farm.home.calves.values();
  if (!calf) throw new Error('No calf');
  return calf;
};

const editCalf = (farm: Farm): Message => {
  const { CALF_iso, feeder } = calfOf(farm);
  const data = { CALF_number: 4711, CALF_age: 60 };
  return { cmd: 'SET_CALF_values', ...feeder.address, CALF_iso, data };
};

const toTaxi = (farm: Farm, cmd: string, data: object): Message => {
  const [taxi] = taxisOf(farm.home);
  return { cmd, pvn4_taxi_id: taxi?.mac, velmora: taxi?.velmora, data };
};

const pencil = '[aria-label=Edit]';
/** The head of such a table has one, too. */
const rowPencil = `.actions ${pencil}`;

const pages: Record<string, Page> = {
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
    asks: 'Curve Your entry Day 0: 3.5 l, Day 7: 6.0 l, Day 21: 8.0 l, Day 52: 8.0 l, Day 70: 2.0 l Saved meanwhile Day 0: 2.0 l',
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
    sent: { time: '06:15', temp_c: 42 },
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
};

test.each(Object.entries(pages))('%s', async (_, { page, begin, mine, asks, ...others }) => {
  const farm = new Farm();
  const inputs = { page, inputs: others.inputs?.(farm) ?? {} };
  const { element, find, settle, tap, text } = await openScreen(DeskComponent, inputs, {
    user: 'farmer',
    farm,
  });
  if (begin) {
    await settle(() => element.querySelector(begin) !== null);
    find(begin).click();
  }
  const [name, entry] = mine;
  const namesOf = ({ ariaLabel, placeholder, labels }: HTMLInputElement) => [
    ariaLabel,
    placeholder,
    ...[...(labels ?? [])].map((label) => label.textContent.trim()),
  ];
  const field = () =>
    [...element.querySelectorAll('input')].find((input) => namesOf(input).includes(name));
  await settle(() => field() !== undefined);
  const typed = field() as HTMLInputElement;
  typed.focus();
  typed.value = entry;
  for (const event of ['input', 'blur']) typed.dispatchEvent(new Event(event));
  await settle();

  const other = await logIn(farm);
  const theirs = others.theirs(farm);
  const reply = await other.ask(theirs);
  expect([reply?.['message'], reply?.['answer']].join()).toMatch(/OK|SUCCESS/);
  await settle();
  await tap('Save');
  const question = () =>
    element.querySelector('app-universal-modal:last-of-type dl')?.parentElement;
  await settle(() => Boolean(question()));
  const parts = [...(question()?.querySelectorAll('strong, dt, dd') ?? [])];
  expect(
    parts
      .map(({ textContent }) => textContent)
      .join(' ')
      .replaceAll('\u00a0', ' '),
  ).toBe(asks);
  const heard = () => farm.heard().filter(({ cmd }) => cmd === theirs['cmd']);
  expect(heard()).toHaveLength(1);

  await tap('Replace it with mine');
  await settle(() => heard().length === 2);
  expect(heard()[1]?.['data']).toMatchObject(others.sent);
  expect(text()).not.toContain('(n.t.)');
});
