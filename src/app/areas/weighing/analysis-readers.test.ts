import { afterEach, expect, test, vi } from 'vitest';
import { readAnalysedCalf } from './analysis-readers';

afterEach(() => vi.unstubAllEnvs());

test('in Chicago a weighed calf was born on the day that its scale tells', () => {
  vi.stubEnv('TZ', 'America/Chicago');
  const { birth = NaN } = readAnalysedCalf({ birth: Date.UTC(2026, 4, 12) / 1000 });
  expect(new Date(birth * 1000)).toEqual(new Date(2026, 4, 12, 12));
});
