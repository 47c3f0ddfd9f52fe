// Tests of plain logic. Component tests need the Angular compiler and run with `ng test`.
import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,farm,scripts}/**/*.test.ts'],
    exclude: ['**/*.component.test.ts'],
    // Some play hours of the app's life; a busy machine fails none of them.
    testTimeout: 60_000,
  },
});
