import { afterEach, expect, test, vi } from 'vitest';
import { draftOf } from '../../../core/editing/draft';
import { openScreen } from '../../../testing/open-screen';
import { ageOf, editCalfOf, type EditCalf } from './edit-calf';
import { EditCalfModalComponent } from './edit-calf-modal.component';

afterEach(() => vi.useRealTimers());

test.each([
  ['at 7 o’clock', 7, undefined],
  ['at 21 o’clock', 21, undefined],
  ['also for a feeder that counts the day of birth', 7, new Date(2026, 4, 13, 8)],
])('the birth that is picked gives the days since, and at least one: %s', async (_, hour, born) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 15, hour) });
  const CALF_birth = born && born.getTime() / 1000;
  const source = { CALF_iso: '7', CALF_number: 12, CALF_age: 3, CALF_grp: 0, CALF_birth };
  const draft = draftOf(
    (): EditCalf | undefined => editCalfOf(source),
    {},
    () => Promise.resolve(true),
  );
  const settings = { type: 'app-edit-calf-modal', draft, save: vi.fn() } as const;
  const screen = await openScreen(EditCalfModalComponent, { settings });
  const { field, services, settle, tap, type } = screen;
  services.config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const age = field('Age in days');
  const birth = field('Birth');

  await type('Age in days', '11');
  if (!born) expect(birth.value).toBe('2026-05-04');
  expect(ageOf(draft.value() ?? expect.unreachable())).toBe(11);

  for (const [day, days] of [
    ['5', '10'],
    ['14', '1'],
    ['15', '1'],
  ] as const) {
    birth.click();
    await settle();
    await tap(day);
    expect([birth.value, age.value]).toEqual([`2026-05-${day.padStart(2, '0')}`, days]);
  }
});
