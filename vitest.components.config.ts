// Tests of components, which `ng test` runs in Vitest.
import { defineConfig } from 'vitest/config';

export default defineConfig({
  // A busy machine fails none of them.
  test: { testTimeout: 60_000, expect: { poll: { timeout: 20_000 } } },
});
