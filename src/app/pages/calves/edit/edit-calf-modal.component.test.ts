import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { draftOf } from '../../../core/editing/draft';
import { openScreen } from '../../../testing/open-screen';
import { ageOf, editCalfOf, type EditCalf } from './edit-calf';
import { EditCalfModalComponent } from './edit-calf-modal.component';

beforeEach(() => {
  // The test's document knows no dialogs.
  Object.assign(HTMLDialogElement.prototype, {
    showModal: () => undefined,
    close(this: HTMLDialogElement) {
      this.dispatchEvent(new Event('close'));
    },
  });
});
afterEach(() => vi.useRealTimers());

test.each([7, 21])('at %i o’clock a calf born today is one day old', async (hour) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 15, hour) });
  const source = { CALF_iso: '7', CALF_number: 12, CALF_age: 3, CALF_grp: 0 };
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

  await type('Age in days', '10');
  expect(birth.value).toBe('2026-05-05');
  expect(ageOf(draft.value() ?? expect.unreachable())).toBe(10);

  birth.click();
  await settle();
  await tap('15');
  expect(age.value).toBe('1');
  expect(birth.value).toBe('2026-05-15');
});
