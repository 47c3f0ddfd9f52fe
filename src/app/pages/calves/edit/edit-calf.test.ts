import { signal } from '@angular/core';
import { afterEach, expect, test, vi } from 'vitest';
import { draftOf } from '../../../core/editing/draft';
import { ageOf, editCalfOf, withAge } from './edit-calf';

afterEach(() => void vi.useRealTimers());

test.each([
  ['a feeder that tells the birth', true],
  ['one that tells the age alone', false],
])('a calf that grows older over an open form changes no entry: %s', (_, hasBirth) => {
  vi.useFakeTimers({ now: new Date(2026, 4, 15, 23, 50) });
  const CALF_birth = hasBirth ? new Date(2026, 3, 6, 8).getTime() / 1000 : undefined;
  const record = signal({ CALF_iso: '7', CALF_age: 39, CALF_birth });
  const draft = draftOf(
    () => editCalfOf(record()),
    {},
    () => Promise.resolve(true),
  );
  const enter = (age: number) => draft.change(withAge(draft.value(), age));
  enter(40);
  enter(39);
  expect(draft.hasChanges()).toBe(false);
  enter(40);

  vi.setSystemTime(new Date(2026, 4, 16, 0, 10));
  record.update((calf) => ({ ...calf, CALF_age: 40 }));
  expect(draft.hasChanges()).toBe(true);
  expect(ageOf(draft.value())).toBe(41);
  draft.drop();
  expect(ageOf(draft.value())).toBe(40);
});
