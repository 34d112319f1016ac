import { defineConfig } from 'vitest/config';
import { iconComponents } from './scripts/icons.ts';

export default defineConfig({
  plugins: [iconComponents()],
  test: {
    include: ['{src,host,standins,scripts}/**/*.test.{ts,tsx}'],
    setupFiles: ['./vitest.setup.ts'],
    // Only ends what has gone wrong: a machine that is busy with something else takes its time.
    testTimeout: 60_000,
    expect: { poll: { timeout: 30_000 } },
  },
});
