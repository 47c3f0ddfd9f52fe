import { afterEach, expect, test, vi } from 'vitest';
import { Farm } from '../../../../../farm/farm';
import type { Mishap } from '../../../../../farm/mishaps';
import { logIn } from '../../../../../farm/test-app';
import type { FeederAddress } from '../../../core/transport/protocol';
import { openScreen } from '../../../testing/open-screen';
import type { ChosenCalf } from './multi-edit';
import { MultiEditCalvesModalComponent } from './multi-edit-calves-modal.component';

afterEach(() => vi.useRealTimers());

type Request = ReturnType<MultiEditCalvesModalComponent['settings']>;

/** Three calves of the first feeder, whose numbers are 1 to 3. */
async function open(request: Omit<Request, 'type' | 'calves'>, known: Partial<ChosenCalf>[] = []) {
  const farm = new Farm();
  const calves = [...farm.home.calves.values()].slice(0, 3).map((calf, at): ChosenCalf => {
    const { CALF_iso, CALF_number } = calf;
    const address = calf.feeder.address as FeederAddress;
    return { CALF_iso, CALF_number, ...address, ...known[at] };
  });
  const settings: Request = { type: 'app-multi-edit-calves-modal', calves, ...request };
  const screen = await openScreen(
    MultiEditCalvesModalComponent,
    { settings },
    { user: 'farmer', farm },
  );
  const { dataHandler } = screen.services;
  await screen.settle(() => !!dataHandler.getFeedingGroups(calves[0]?.feeder ?? '')?.length);
  return {
    ...screen,
    calves,
    befall: (...mishaps: Mishap[]) => (farm.disturbance.mishaps = mishaps),
    sent: (...names: string[]) => farm.heard().filter(({ cmd }) => names.includes(String(cmd))),
    /** Runs to the end, and gives what the opener hears. */
    run: async (button: string) => {
      await screen.tap(button);
      await screen.settle(() => screen.element.querySelector('.summary .note') !== null);
      await screen.tap('OK');
      return [...(screen.told.close?.[0]?.values() ?? [])];
    },
  };
}

test('a refusal in the middle keeps no other calf from its new age', async () => {
  const { run, befall, text, sent, find, button, settle } = await open({
    header: 'edit_age',
    content: 'effect_age',
    mode: 'EDIT_AGE',
  });
  const type = async (text: string) => {
    const age = find<HTMLInputElement>('input');
    age.value = text;
    age.dispatchEvent(new Event('input'));
    await settle();
  };
  await type('');
  expect(button('Save').disabled).toBe(true);
  await type('300');
  expect(button('Save').disabled).toBe(true);
  await type('5');
  befall({ cmd: 'SET_CALF_values', nth: 2, refuse: { answer: 'BUSY' } });
  expect(await run('Save')).toEqual(['SUCCESS', 'FAILED', 'SUCCESS']);
  expect(text()).toContain('Done for 2 of 3 calves. Not done: calf 2.');
  expect(text()).toContain('BUSY');
  expect(sent('SET_CALF_values').map(({ data }) => data)).toEqual(Array(3).fill({ CALF_age: 5 }));
});

test('calves whose birth is picked as today are one day old, as no feeder has younger ones', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 15, 7) });
  const { run, field, settle, sent, tap } = await open({
    header: 'edit_age',
    content: 'effect_age',
    mode: 'EDIT_AGE',
  });
  field('Birth').click();
  await settle();
  await tap('15');
  expect([field('Birth').value, field('Age in days').value]).toEqual(['15.05.2026', '1']);
  await run('Save');
  expect(sent('SET_CALF_values').map(({ data }) => data)).toEqual(Array(3).fill({ CALF_age: 1 }));
});

test('calves whose birth was picked before midnight are a day older after it', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 15, 23, 55) });
  const { run, field, settle, sleepUntil, sent, tap } = await open({
    header: 'edit_age',
    content: 'effect_age',
    mode: 'EDIT_AGE',
  });
  field('Birth').click();
  await settle();
  await tap('10');
  await sleepUntil(new Date(2026, 4, 16, 0, 5));
  expect([field('Birth').value, field('Age in days').value]).toEqual(['10.05.2026', '6']);
  await run('Save');
  expect(sent('SET_CALF_values').map(({ data }) => data)).toEqual(Array(3).fill({ CALF_age: 6 }));
});

test('a run that is stopped leaves the other calves alone', async () => {
  const { tap, befall, text, sent, settle } = await open({
    header: 'edit_right',
    content: 'effect_right',
    mode: 'EDIT_RIGHT',
  });
  // Long enough for a busy machine to press Stop in time.
  befall({ cmd: 'SET_CALF_status', nth: 2, delay: 1500 });
  await tap('Save');
  await settle(() => sent('SET_CALF_status').length === 2);
  await tap('Stop');
  await settle(() => text().includes('Done for 2 of 3 calves. Not done: calf 3.'));
  expect(sent('SET_CALF_status')).toHaveLength(2);
});

test('a calf that goes over to another feeder while the run waits is changed there', async () => {
  const { tap, befall, farm, sent, settle, calves, text } = await open({
    header: 'edit_right',
    content: 'effect_right',
    mode: 'EDIT_RIGHT',
  });
  befall({ cmd: 'SET_CALF_status', nth: 1, delay: 1000 });
  await tap('Save');
  await settle(() => sent('SET_CALF_status').length === 1);
  const last = [...farm.home.calves.values()][2];
  const feeder = farm.home.feeders[1];
  if (!last || !feeder) throw new Error('The farm has no such calf or feeder.');
  farm.home.calves.set(last.CALF_iso, { ...last, feeder });
  const listed = calves.map(({ CALF_iso }) => [
    CALF_iso,
    { active: CALF_iso === last.CALF_iso ? 1 : 0 },
  ]);
  const data = { calves: Object.fromEntries(listed) as object };
  farm.say(JSON.stringify({ event_type: 'EVENT_LIST', ...feeder.address, data }));
  await settle(() => text().includes('Done for 3 of 3'));
});

test('whoever confirms reads the numbers that the calves have by now', async () => {
  const { calves, farm, settle, text } = await open({
    header: 'delete',
    content: 'effect_delete',
    mode: 'DELETE',
  });
  const { CALF_iso, api, feeder, velmora } = calves[0] ?? {};
  const message = { cmd: 'SET_CALF_values', CALF_iso, api, feeder, velmora };
  await (await logIn(farm)).ask({ ...message, data: { CALF_number: 4711 } });
  await settle(() => text().includes('4711'));
});

test('a calf whose feeder does something else is sent nothing', async () => {
  const { run, befall, sent, calves } = await open(
    { header: 'delete', content: 'effect_delete', mode: 'DELETE' },
    [{ api_config_delete_on_detach: 0 }],
  );
  // The first answer is missing, and the feeder is asked again.
  befall({ cmd: 'GET_API_config', nth: 1, refuse: { data: undefined } });
  expect(await run('Delete')).toEqual(['WRONG_DELETE_MODE', 'FAILED', 'SUCCESS']);
  expect(sent('GET_API_config')).toHaveLength(2);
  expect(sent('CALF_remove', 'CALF_chancel').map(({ data }) => data)).toEqual([
    { CALF_iso: calves[2]?.CALF_iso },
  ]);
});

test('a calf that its feeder does not let go counts as refused, whatever field says so', async () => {
  const { run, befall } = await open({
    header: 'CALF_chancel',
    content: 'effect_remove',
    mode: 'DELETE',
    detach: true,
  });
  befall(
    { cmd: 'GET_API_config', refuse: { data: { api_config_delete_on_detach: 0 } } },
    { cmd: 'CALF_chancel', nth: 1, refuse: {} },
    { cmd: 'CALF_chancel', nth: 2, refuse: { message: 'ERROR' } },
    { cmd: 'CALF_chancel', nth: 3, refuse: { answer: 'BUSY' } },
  );
  expect(await run('Remove')).toEqual(['SUCCESS', 'FAILED', 'FAILED']);
});

test('the chosen group stays whatever the feeders tell, and nothing is saved while it is missing', async () => {
  const { farm, services, tap, run, find, button, settle, sent, calves } = await open({
    header: 'edit_feeding_group',
    content: 'effect_group',
    mode: 'EDIT_GROUP',
  });
  const groups = () => services.dataHandler.getFeedingGroups(calves[0]?.feeder ?? '');
  const [, , chosen = 0] = groups() ?? [];
  await tap('1');
  services.config.closeModal(
    { key: chosen + 1, value: String(chosen + 1) },
    services.config.open_modals()[0] ?? { type: 'info_dialog' },
  );
  await settle();
  const shown = () => find('.entry').textContent;
  const before = shown();

  /** The feeder tells its list, as it does whenever a calf drinks. */
  const tellList = async (active_grps: number[] | undefined) => {
    const listed = Object.fromEntries(calves.map(({ CALF_iso }) => [CALF_iso, { active: 1 }]));
    const data = { calves: listed, active_grps };
    farm.say(JSON.stringify({ event_type: 'EVENT_LIST', ...calves[0], data }));
    await settle(() => groups()?.length === active_grps?.length);
  };
  await tellList([0, 1]);
  expect(shown()).toBe(before);
  expect(button('Save').disabled).toBe(true);
  await tellList([0, 1, chosen, 9]);
  expect(shown()).toBe(before);
  expect(await run('Save')).toEqual(['SUCCESS', 'SUCCESS', 'SUCCESS']);
  expect(sent('SET_CALF_values')[0]).toMatchObject({ data: { CALF_grp: chosen } });
});

test('a calf that has got the transponder of another one during an interruption stays', async () => {
  const { befall, calves, farm, sent, services, settle, tap, text } = await open(
    { header: 'delete', content: 'effect_delete', mode: 'DELETE' },
    Array<Partial<ChosenCalf>>(3).fill({ api_config_delete_on_detach: 1 }),
  );
  const { CALF_iso, api, feeder, velmora } = calves[0] ?? {};
  // All its calves are much to fetch: once since the login is enough.
  expect(sent('GET_ALL_CALVES').filter((message) => message['feeder'] === feeder)).toHaveLength(1);
  farm.hangUp();
  const message = { cmd: 'SET_CALF_values', CALF_iso, api, feeder, velmora };
  await (await logIn(farm)).ask({ ...message, data: { CALF_number: 4711 } });
  befall({ cmd: 'GET_ALL_CALVES', delay: 1000 });
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await tap('Delete');
  await settle(() => text().includes('4711') || sent('CALF_remove').length > 0);
  await settle();
  expect(sent('CALF_remove')).toEqual([]);
});

test('whoever confirms reads that a feeder does not tell its calves after an interruption', async () => {
  const { befall, farm, services, settle, tap } = await open({
    header: 'edit_right',
    content: 'effect_right',
    mode: 'EDIT_RIGHT',
  });
  farm.hangUp();
  befall({ cmd: 'GET_ALL_CALVES', refuse: { message: 'ERROR' } });
  await settle(() => services.login.getOnlineState() === 'LOGGED_IN_ONLINE');
  await tap('Save');
  await settle(() => services.config.open_modals().length > 0);
  expect(services.config.open_modals()[0]).toMatchObject({ refusal: { word: 'ERROR' } });
});
