import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    include: ['{src,host,standins,scripts}/**/*.test.{ts,tsx}'],
    setupFiles: ['./vitest.setup.ts'],
  },
});
