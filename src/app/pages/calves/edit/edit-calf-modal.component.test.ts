import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { openScreen } from '../../../testing/open-screen';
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

const calf = { CALF_iso: '7', CALF_number: 12, CALF_age: 3, CALF_grp: 0, has_right: false };

test.each([7, 21])('at %i o’clock a calf born today is one day old', async (hour) => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 15, hour) });
  const screen = await openScreen(EditCalfModalComponent, {
    settings: { type: 'app-edit-calf-modal', calf },
  });
  const { services, find, settle, tap, told } = screen;
  services.config.automatic_timezone = Intl.DateTimeFormat().resolvedOptions().timeZone;
  const age = find<HTMLInputElement>('[placeholder="Age in days"]');
  const birth = find<HTMLInputElement>('[placeholder="Birth"]');

  age.value = '10';
  age.dispatchEvent(new Event('input'));
  age.dispatchEvent(new Event('blur'));
  await settle();
  expect(birth.value).toBe('2026-05-05');

  birth.click();
  await settle();
  await tap('15');
  expect(age.value).toBe('1');
  expect(birth.value).toBe('2026-05-15');

  await tap('Save');
  expect(told.close).toMatchObject([{ CALF_iso: '7', CALF_number: 12, CALF_age: 1 }]);
});
