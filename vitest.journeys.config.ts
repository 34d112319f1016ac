import { defineConfig } from 'vitest/config';

/** Journeys through the whole app in a real browser: `npx vitest run -c vitest.journeys.config.ts`. */
export default defineConfig({
  test: {
    include: ['journeys/**/*.journey.ts'],
    globalSetup: './journeys/build-app.ts',
    testTimeout: 30_000,
    hookTimeout: 30_000,
  },
});
