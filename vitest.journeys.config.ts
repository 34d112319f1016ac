import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';

/**
 * Journeys through the whole app in a real browser: `npx vitest run -c vitest.journeys.config.ts`.
 *
 * Each one has a browser, a host and the stand-ins, which keep two cores busy. They wait for what
 * must happen; the times here only end those that have gone wrong, on the slowest machine.
 */
export default defineConfig({
  test: {
    include: ['journeys/**/*.journey.ts'],
    globalSetup: ['./journeys/install-programs.ts', './journeys/build-app.ts'],
    maxWorkers: Math.max(1, Math.floor(availableParallelism() / 2)),
    testTimeout: 180_000,
    hookTimeout: 60_000,
    expect: { poll: { timeout: 60_000 } },
  },
});
