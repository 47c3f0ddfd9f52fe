import { afterEach, expect, onTestFinished, test } from 'vitest';
import { Farm } from '../../farm.ts';
import { credentials, logIn, quiet } from '../../test-app.ts';
import { recordOf } from '../../wire.ts';
import type { Message } from '../../wire.ts';

/** After the first feeding of the day. */
const now = Date.UTC(2026, 5, 10, 9);
const farm = new Farm({ now: () => now, timezone: 'UTC' });
afterEach(() => farm.stop());

const listOf = (reply: Message | undefined) => (reply?.['data'] ?? []) as Message[];

test('merged boxes become one with all their calves, and the others go into the archive', async () => {
  const app = await logIn(farm);
  const [first = {}, second = {}] = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
  const life_ids = [first, second].flatMap((box) => box['life_ids'] as Message[]);
  const merge_box: Message = { ...first, number: life_ids.length, buckets: 2, age: 9, life_ids };
  const merge = (box: Message) =>
    app.ask({
      cmd: 'SET_merge_pvn4_boxes',
      data: { merge_box: box, merge_boxes: [first, second] },
    });
  expect(await merge({ ...merge_box, curve: 9 })).toMatchObject({ answer: 'ERROR' });
  expect(await merge(merge_box)).toMatchObject({ answer: 'SUCCESS' });
  const boxes = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
  expect(boxes.some(({ box_id }) => box_id === second['box_id'])).toBe(false);
  expect(boxes.find(({ box_id }) => box_id === first['box_id'])).toMatchObject({
    age: 9,
    life_ids,
  });

  await app.ask({ cmd: 'GET_archive_boxes' });
  await quiet();
  const rows = app.said
    .filter(({ cmd }) => cmd === 'EVENT_archive_boxes')
    .flatMap(({ data }) => data as Message[]);
  const { box_archiv_filename } =
    rows.find(({ time_deactivate }) => time_deactivate === now / 1000) ?? {};
  const detail = await app.ask({ cmd: 'GET_archive_box', data: { box_archiv_filename } });
  expect(recordOf(detail?.['data'])['box_number']).toBe(second['box_number']);
});

test('what is left of a feeding is entered once, and counts in the box and its dosing', async () => {
  const app = await logIn(farm);
  const cmd = 'GET_pvn4_boxes_without_remaining_amount';
  const open = async () =>
    recordOf((await app.ask({ cmd }))?.['data'])['boxes_without_remaining_amount'] as Message[];
  const [next = {}, ...others] = await open();
  const { box_id, dosing_id } = next;
  const data = { box_id, dosing_id, remaining_amount: 500 };
  await app.ask({ cmd: 'SET_pvn4_remaining_amount', data });
  expect(await open()).toEqual(others);
  const box = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' })).find(
    (one) => one['box_id'] === box_id,
  );
  expect(box).toMatchObject({ amount_consumed: 0, amount_remaining: 500 });
  const detail = recordOf((await app.ask({ cmd: 'GET_pvn4_box', data: { box_id } }))?.['data']);
  const dosing = (detail['dosings'] as Message[]).find((one) => one['dosing_id'] === dosing_id);
  expect(dosing).toMatchObject({ remaining_amount: 500 });
});

test('whoever may only look enters what he finds at the boxes, and changes none of them', async () => {
  const app = await logIn(farm);
  await app.ask({ ...credentials, user_name: 'helper', password: 'helper' });
  const [box = {}] = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
  const { box_id } = box;
  const cmd = 'GET_pvn4_boxes_without_remaining_amount';
  const { data } = (await app.ask({ cmd })) ?? {};
  const [missing] = recordOf(data)['boxes_without_remaining_amount'] as Message[];
  const answers = async (...commands: Message[]) => {
    const replies = await Promise.all(commands.map((command) => app.ask(command)));
    return replies.map((reply) => reply?.['answer'] ?? reply?.['message']);
  };
  expect(
    await answers(
      { cmd: 'SET_pvn4_remaining_amount', data: { ...missing, remaining_amount: 500 } },
      { cmd: 'SET_pvn4_box_note', data: { box_id, note: 'Coughs' } },
      { cmd: 'SET_calendar_note', data: { timestamp: now / 1000, note: 'Vet' } },
    ),
  ).toEqual(['SUCCESS', 'SUCCESS', 'SUCCESS']);
  expect(await answers({ cmd: 'SET_pvn4_box', data: box })).not.toEqual(['SUCCESS']);
});

test('the list of boxes and the detail of each tell the same of its feedings, whatever happens to others', async () => {
  const app = await logIn(farm);
  const dosingsOf = async ({ box_id }: Message) => {
    const { data } = (await app.ask({ cmd: 'GET_pvn4_box', data: { box_id } })) ?? {};
    return (recordOf(data)['dosings'] as Message[]).filter(({ dosing_id }) => dosing_id);
  };
  const [other = {}, ...others] = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
  const box = others.find(({ age }) => Number(age) > 3) ?? {};
  const dosings = await dosingsOf(box);
  expect(box['last_action']).toBe(dosings.at(-1)?.['timestamp']);
  const sum = (field: string) => dosings.reduce((sum, one) => sum + Number(one[field] ?? 0), 0);
  expect(recordOf(box['figures_by_label'])).toMatchObject({
    milk_is_sum: sum('amount'),
    milk_consumed_sum: sum('amount') - sum('remaining_amount'),
  });

  expect(await app.ask({ cmd: 'SET_deactivate_pvn4_box', data: other })).toMatchObject({
    answer: 'SUCCESS',
  });
  expect(await dosingsOf(box)).toEqual(dosings);
});

test('what is entered at a box stands with it and among the newest of all, also when asked for later', async () => {
  const app = await logIn(farm);
  const [box = {}] = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
  const { box_id, box_number, taxi_id } = box;
  const [event = {}] = listOf(await app.ask({ cmd: 'GET_pvn4_events' }));
  const { event_id, label } = event;
  await app.ask({ cmd: 'SET_pvn4_box_event', data: { box_id, event_id } });
  const events = listOf(await app.ask({ cmd: 'GET_pvn4_last_boxes_events' }));
  expect(events[0]).toMatchObject({ box_number, taxi_id, label });
  for (const { box_number, taxi_id, timestamp, label } of events) {
    const boxes = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
    const own = boxes.find((one) => one['box_number'] === box_number && one['taxi_id'] === taxi_id);
    if (!own || Number(own['time_activate']) >= Number(timestamp)) continue;
    const data = { box_id: own['box_id'] };
    const detail = recordOf((await app.ask({ cmd: 'GET_pvn4_box', data }))?.['data']);
    expect(detail['events']).toContainEqual({ timestamp, event: { label } });
  }
});

test('a box begins with a day of the farm, and its taxi keeps to its hours on the day the clocks change', async () => {
  const timezone = 'America/Los_Angeles';
  const now = Date.parse('2026-03-09T04:00Z');
  const west = new Farm({ now: () => now, timezone });
  onTestFinished(() => west.stop());
  const hourOf = (time: unknown) =>
    new Date(Number(time) * 1000).toLocaleTimeString('sv-SE', { timeZone: timezone }).slice(0, 5);
  const app = await logIn(west);
  const boxes = listOf(await app.ask({ cmd: 'GET_pvn4_boxes' }));
  expect(new Set(boxes.map(({ time_activate }) => hourOf(time_activate)))).toEqual(
    new Set(['00:00']),
  );
  const data = { start_timestamp: now / 1000 - 3 * 86_400, end_timestamp: now / 1000 };
  const runs = listOf(await app.ask({ cmd: 'GET_calendar', data }));
  const hours = new Set(runs.map(({ start_timestamp }) => hourOf(start_timestamp)));
  expect([...hours].sort().slice(0, 2)).toEqual(['05:00', '05:10']);
});
