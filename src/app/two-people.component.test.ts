// Two people at one farm, on each page that edits what both can change: one has typed, the other one
// saves the same field and another one, and then the first one saves.
import { expect, test } from 'vitest';
import { CalfFormComponent } from './pages/calves/details/calf-form.component';
import { CalfEditTableComponent } from './pages/calves/edit/calf-edit-table.component';
import { PvnSettingsAlertsComponent } from './pages/taxis/settings/alerts/pvn-settings-alerts.component';
import { PvnSettingsEventsComponent } from './pages/taxis/settings/events/pvn-settings-events.component';
import {
  calfOf,
  edit,
  pages,
  pencil,
  removeCalf,
  rowPencil,
  type Form,
  type Page,
} from './testing/two-people';

/** What a dialog tells of two entries, in words. */
const differences = (dialog: Element | null) =>
  [...(dialog?.querySelector('dl')?.parentElement?.querySelectorAll('strong, dt, dd') ?? [])]
    .map(({ textContent }) => textContent)
    .join(' ')
    .replaceAll('\u00a0', ' ');

test.each(Object.entries<Page>(pages))('%s', async (_, page) => {
  const { farm, dialog, press, saveElsewhere, settle, text } = await edit(page);
  const theirs = page.theirs(farm);
  await saveElsewhere(theirs);
  for (const name of page.save ?? ['Save']) await press(name);
  await settle(() => differences(dialog()) !== '');
  expect(differences(dialog())).toBe(page.asks);
  const heard = () => farm.heard().filter(({ cmd }) => cmd === (page.command ?? theirs['cmd']));
  const before = heard().length;
  expect(before).toBe(page.command ? 0 : 1);

  await press('Replace it with mine');
  await settle(() => heard().length > before);
  expect(heard()[before]?.['data']).toMatchObject(page.sent);
  expect(text()).not.toContain('(n.t.)');
});

/** Of the others the machine takes each value for itself. */
const whole = [
  'the form of a calf',
  'the row of a calf',
  'the row of a box',
  'the curve of a taxi',
  'a dosing level',
  'the timer of a taxi',
  'an alarm rule',
  'an event of the taxis',
  'a weighing',
  'the curves of a feeding group',
  'general settings',
  'the colour of a message',
  'the settings of exports',
  'an account',
  'the rights of a user',
] as const;

test.each(whole)('%s, saved by both at the same moment', async (name) => {
  const page: Page = pages[name];
  const { farm, dialog, press, saveElsewhere, settle } = await edit(page);
  const theirs = page.theirs(farm);
  const cmd = String(theirs['cmd']);
  const heard = () => farm.heard().filter((command) => command['cmd'] === cmd);
  // Both answers follow one another at once.
  farm.disturbance.mishaps = [{ cmd, nth: 1, after: cmd }];
  for (const name of page.save ?? ['Save']) await press(name);
  await settle(() => heard().length === 1);
  await saveElsewhere(theirs);
  // Of what both have changed the later one reads what he has replaced.
  await settle(() => differences(dialog()) !== '');
  expect(differences(dialog())).toBe(page.asks);
  // Where both have changed nothing else, it goes out once.
  const [first, , both = first] = heard();
  expect(both?.['data']).toMatchObject(page.sent);
});

const taxiPages = [
  'the row of a box',
  'the curve of a taxi',
  'a dosing level',
  'the timer of a taxi',
  'an alarm rule',
  'an event of the taxis',
] as const;

test.each(taxiPages)('%s, saved before the farm has told what others did', async (name) => {
  const page: Page = pages[name];
  const { farm, dialog, press, saveElsewhere, services, settle } = await edit(page);
  const theirs = page.theirs(farm);
  // During an interruption. Their renewed answers come late.
  farm.hangUp();
  await saveElsewhere(theirs);
  const late = ['boxes', 'curves', 'dosing_level', 'timer', 'alarm_settings', 'events'];
  farm.disturbance.mishaps = late.map((list) => ({ cmd: `GET_pvn4_${list}`, delay: 1000 }));
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await press('Save');
  await settle(() => Boolean(dialog()?.querySelector('dl')));
  expect(farm.heard().filter(({ cmd }) => cmd === theirs['cmd'])).toHaveLength(1);
});

test('whoever saves after the renewed answer has failed hears first what others did', async () => {
  const page: Page = pages['the timer of a taxi'];
  const { farm, dialog, press, saveElsewhere, services, settle } = await edit(page);
  farm.hangUp();
  await saveElsewhere(page.theirs(farm));
  const cmd = 'GET_pvn4_timer';
  const asked = () => farm.heard().filter((command) => command['cmd'] === cmd);
  const before = asked().length;
  farm.disturbance.mishaps = [{ cmd, nth: 1, refuse: { answer: 'BUSY' } }];
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await settle(() => asked().length > before);
  await press('Save');
  await settle(() => Boolean(dialog()?.querySelector('dl')));
  expect(farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_timer')).toHaveLength(1);
});

test('whoever gives a save up that waits for what others did has saved nothing', async () => {
  const page: Page = pages['the timer of a taxi'];
  const { farm, press, services, settle } = await edit(page);
  farm.hangUp();
  const cmd = 'GET_pvn4_timer';
  const asked = () => farm.heard().filter((command) => command['cmd'] === cmd).length;
  const before = asked();
  farm.disturbance.mishaps = [{ cmd, nth: 1, delay: 700 }];
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await settle(() => asked() > before);
  await press('Save');
  await settle(() => asked() > before + 1);
  services.config.loadingscreen().closeModal?.();
  await new Promise((resolve) => setTimeout(resolve, 1000));
  await settle();
  expect(farm.heard().filter(({ cmd }) => cmd === 'SET_pvn4_timer')).toEqual([]);
});

const deleted: Record<string, Form & { says: string }> = {
  'the form of a calf': {
    page: CalfFormComponent,
    inputs: (farm) => ({ CALF_iso: calfOf(farm).CALF_iso }),
    mine: ['Age', '50'],
    theirs: removeCalf,
    says: 'This calf feeds nowhere on the farm any more.',
  },
  'the row of a calf': {
    page: CalfEditTableComponent,
    begin: rowPencil,
    mine: ['Age in days', '50'],
    theirs: removeCalf,
    says: 'This calf feeds nowhere on the farm any more.',
  },
  'an alarm rule': {
    page: PvnSettingsAlertsComponent,
    begin: pencil,
    mine: ['Name', 'Mine'],
    theirs: () => ({ cmd: 'DELETE_pvn4_alarm_setting', data: { alarm_setting_id: 1 } }),
    says: 'Somebody else has deleted this alarm.',
  },
  'an event of the taxis': {
    page: PvnSettingsEventsComponent,
    begin: pencil,
    mine: ['Designation', 'Mine'],
    theirs: () => ({ cmd: 'DELETE_pvn4_event', data: { event_id: 1 } }),
    says: 'Somebody else has deleted this event.',
  },
};

test.each(Object.entries(deleted))('%s that is deleted meanwhile', async (_, page) => {
  const { element, farm, saveElsewhere, settle, text } = await edit(page);
  await saveElsewhere(page.theirs(farm));
  await settle(() => text().includes(page.says));
  const buttons = [...element.querySelectorAll('button')];
  const save = buttons.filter((button) =>
    [button.textContent.trim(), button.ariaLabel].includes('Save'),
  );
  expect(save.filter(({ disabled, ariaDisabled }) => !disabled && ariaDisabled !== 'true')).toEqual(
    [],
  );
});
