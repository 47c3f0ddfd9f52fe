import { afterEach, expect, test, vi } from 'vitest';
import type { Box } from '../../../areas/boxes/box-records';
import { draftOf } from '../../../core/editing/draft';
import { openScreen } from '../../../testing/open-screen';
import { EditBoxModalComponent } from './edit-box-modal.component';

afterEach(() => vi.useRealTimers());

const tag = (life_id: string, active = true) => ({ life_id, active });

async function open(part: Partial<Box>) {
  const box: Box = { taxi_id: 'Nord', box_number: 3, number: 2, buckets: 1, curve: 1, ...part };
  const draft = draftOf(
    (): Box | undefined => box,
    { keys: { life_ids: ({ life_id }) => life_id } },
    () => Promise.resolve(true),
  );
  const save = vi.fn(() => Promise.resolve(true));
  const settings = { type: 'app-edit-box-modal', draft, save } as const;
  const screen = await openScreen(EditBoxModalComponent, { settings }, { user: 'farmer' });
  const { button, tap } = screen;
  return {
    ...screen,
    draft,
    /** The record that a save would send, or nothing while it is locked. */
    saved: async () => {
      if (button('Save').disabled) return undefined;
      await tap('Save');
      return save.mock.calls.length > 0 ? draft.value() : undefined;
    },
  };
}

test.each([0, 300])('a stored age of %i stays while something else is changed', async (age) => {
  const { find, type, saved } = await open({ age, birth: 1_700_000_000 });
  expect(find<HTMLInputElement>('[placeholder="Age"]').value).toBe(String(age));
  await type('Buckets', '2');
  expect(await saved()).toMatchObject({ age, birth: 1_700_000_000, buckets: 2 });
});

test.each([
  ['Curve', ''],
  ['Curve', '7'],
  ['Age', '0'],
])('%s "%s" cannot be saved', async (name, text) => {
  const { type, saved } = await open({ age: 9 });
  await type(name, text);
  expect(await saved()).toBeUndefined();
});

test('a box has no more ear tags than calves, and tells of those that were taken off', async () => {
  const { element, tap, type, saved } = await open({
    age: 9,
    number: 2,
    life_ids: [tag('276000990000001'), tag('276000990000002'), tag('276000990000003', false)],
  });
  const canAdd = () => element.querySelector('[aria-label="Choose an ear tag"]') !== null;
  expect(canAdd()).toBe(false);
  await type('Number', '1');
  expect(await saved()).toBeUndefined();
  await tap('Remove the ear tag: DE 0990000001');
  expect(canAdd()).toBe(false);
  await type('Number', '2');
  expect(canAdd()).toBe(true);
  expect((await saved())?.life_ids).toEqual([
    tag('276000990000001', false),
    tag('276000990000002'),
    tag('276000990000003', false),
  ]);
});

test.each([
  [7, undefined, 3],
  [21, undefined, 3],
  // There the next day has begun.
  [23, 'Pacific/Kiritimati', 4],
])(
  'at %i o’clock the days since a birth are counted by the calendar of a farm in %s',
  async (hour, timezone, days) => {
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 15, hour) });
    const { services, find, settle, tap, saved } = await open({ age: 9, birth: 1_778_000_000 });
    services.config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
    const { dataHandler } = services;
    dataHandler.setSettings({ ...dataHandler.getSettings(), timezone });
    const age = find<HTMLInputElement>('[placeholder="Age"]');
    const birth = find('[placeholder="Birth"]');
    birth.click();
    await settle();
    await tap('12');
    expect(age.value).toBe(String(days));
    expect(await saved()).toMatchObject({ age: days });

    birth.click();
    await settle();
    await tap('15');
    expect(age.value).toBe(String(days - 3));
    expect(find<HTMLButtonElement>('.primary').disabled).toBe(days === 3);
  },
);
