/** Whatever makes something new makes it once, also when its answer comes too late or never. */
import { expect, test, vi } from 'vitest';
import { taxisOf } from '../../farm/areas/taxis/taxis';
import type { Barn } from '../../farm/barn';
import { setPvn4BoxEvent, setPvn4BoxNote } from './areas/boxes/box-list-commands';
import { setCalendarNote } from './areas/calendar/calendar-commands';
import { setNote } from './areas/calves/calf-commands';
import { setAlarmSetting, setTaxiEvent } from './areas/taxis/taxi-rules-commands';
import { setDosingLevel } from './areas/taxis/taxi-settings-commands';
import { registerLifeId } from './core/format/assignable-life-ids';
import { askWith, type Command } from './core/transport/ask';
import { World } from './testing/world';

const world = new World();
const { start, logIn, sent } = world;

function taxiOf(barn: Barn) {
  const taxi = taxisOf(barn)[0];
  const box = taxi?.boxes[0];
  if (!taxi || !box) throw new Error('The farm has no box.');
  const address = { taxi_id: taxi.mac, velmora: taxi.velmora };
  return { address, box: { ...address, box_id: box.box_id, box_number: box.box_number } };
}

function calfOf(barn: Barn) {
  const calf = [...barn.calves.values()].find(({ feeder }) => feeder.address['vorda_api']);
  if (!calf) throw new Error('No calf has notes.');
  return { CALF_iso: calf.CALF_iso, ...calf.feeder.address };
}

const alarm = { name: 'Cold', type: 'Fuettern', subtype: 'Minimum dosing temperature', number: 30 };
const event = { label: 'Coughs', velmora_label: '', active: 0, attention: 0 } as const;

const twice = expect.objectContaining({ content: 'arrived_twice' }) as unknown;

const makers: [string, (barn: Barn) => Command][] = [
  ['a note in the calendar', () => setCalendarNote(1_804_230_000, 'Vet')],
  ['a note about a calf', (barn) => setNote(calfOf(barn), { user_name: 'farmer' }, 'Coughs')],
  ['a note at a box', (barn) => setPvn4BoxNote(taxiOf(barn).box, 'Coughs')],
  [
    'an event at a box',
    (barn) => setPvn4BoxEvent(taxiOf(barn).box, { event_id: 1, label: 'Milk refused' }),
  ],
  ['a dosing level', (barn) => setDosingLevel(taxiOf(barn).address, { level: 1700 })],
  ['an alarm rule', (barn) => setAlarmSetting(taxiOf(barn).address, alarm)],
  ['an ear tag', () => registerLifeId({ LifeId: '276000999999999', AvailableForAssignment: true })],
  ['a kind of event', (barn) => setTaxiEvent(taxiOf(barn).address, event)],
];

test.each(makers)('%s that arrives late is made once', async (_, commandFor) => {
  const app = await start();
  await logIn(app);
  const { farm } = world;
  const { cmd } = commandFor(farm.home).message;
  /** Each time in a dialog that was opened anew. */
  const save = async (seconds: number) => {
    const answer = askWith(app)(commandFor(farm.home));
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return answer;
  };
  farm.disturbance.mishaps = [
    { cmd, nth: 1, drop: true },
    { cmd, nth: 2, delay: 30_000 },
  ];
  const missing = { state: 'timeout', isMissing: true };
  expect(await save(21)).toMatchObject(missing);
  expect(await save(21)).toMatchObject(missing);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await save(1)).toMatchObject({ state: 'done' });
  expect(sent(cmd)).toBe(2);
});

test.each(makers)('%s whose answer is lost counts as saved', async (_, commandFor) => {
  const app = await start();
  await logIn(app);
  const { farm } = world;
  const command = commandFor(farm.home);
  farm.disturbance.silent = true;
  const answer = askWith(app)(command);
  await vi.advanceTimersByTimeAsync(5000);
  farm.disturbance.silent = false;
  await vi.advanceTimersByTimeAsync(16_000);
  expect(await answer).toMatchObject({ state: 'done' });
  expect(sent(command.message.cmd)).toBe(1);
});

test.each(makers)('%s that a slow farm makes twice says so', async (_, commandFor) => {
  const app = await start();
  await logIn(app);
  const { farm } = world;
  const { arrived, message } = commandFor(farm.home);
  const save = async (seconds: number) => {
    const answer = askWith(app)(commandFor(farm.home));
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    return answer;
  };
  const question = String(arrived && arrived.message.cmd);
  farm.disturbance.mishaps = [{ cmd: message.cmd, delay: 60_000 }];
  expect(await save(21)).toMatchObject({ state: 'timeout', isMissing: true });
  // Who does not tell what is there gets nothing more.
  farm.disturbance.mishaps.push({ cmd: question, refuse: { message: 'ERROR', data: undefined } });
  const unknown = await save(1);
  expect(unknown).toMatchObject({ state: 'timeout' });
  expect(unknown).not.toHaveProperty('isMissing');
  expect(sent(message.cmd)).toBe(1);
  farm.disturbance.mishaps.pop();
  await save(21);
  expect(sent(message.cmd)).toBe(2);
  expect(app.config.open_modals()).not.toContainEqual(twice);
  await vi.advanceTimersByTimeAsync(60_000);
  expect(app.config.open_modals()).toContainEqual(twice);
});

test('who has been refused late is heard anew with the next try', async () => {
  const app = await start();
  await logIn(app);
  const { farm } = world;
  const command = setCalendarNote(1_804_230_000, 'Vet');
  const { cmd } = command.message;
  farm.disturbance.mishaps = [{ cmd, nth: 1, delay: 30_000, refuse: { message: 'DENIED' } }];
  const first = askWith(app)(command);
  await vi.advanceTimersByTimeAsync(31_000);
  expect(await first).toMatchObject({ state: 'timeout' });
  const second = askWith(app)(command);
  await vi.advanceTimersByTimeAsync(1000);
  expect(await second).toMatchObject({ state: 'done' });
  expect(sent(cmd)).toBe(2);
});

test('the same event at a later feeding is another one', async () => {
  const app = await start();
  await logIn(app);
  const { farm } = world;
  const command = setPvn4BoxEvent(taxiOf(farm.home).box, { event_id: 1, label: 'Milk refused' });
  const { cmd } = command.message;
  farm.disturbance.mishaps = [{ cmd, nth: 1, delay: 30_000 }];
  for (const seconds of [6 * 3600, 1]) {
    const answer = askWith(app)(command);
    await vi.advanceTimersByTimeAsync(seconds * 1000);
    await answer;
  }
  expect(sent(cmd)).toBe(2);
});
