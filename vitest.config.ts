import { defineConfig } from 'vitest/config';

/** What the build stamps into the code; each project takes its own copy apart. */
const define = () => ({ BUILD_COMMIT: '"unknown"', BUILD_STATUS: '"unknown"', BUILD_TIME: '""' });
const executable = process.env.ZELU_TEST_CHROMIUM ?? '/usr/bin/chromium';
/** Programs that Zelu starts don't see its own variables, so the script in Chromium's place needs one of another name. */
const chromium = { ZELU_TEST_CHROMIUM: executable, JOURNEY_CHROMIUM: executable };

export default defineConfig({
  test: {
    projects: [
      {
        define: define(),
        test: { name: 'unit', include: ['{common,main,bridge,renderer,platform,service}/**/*.test.{ts,tsx}'], testTimeout: 20_000 },
      },
      {
        define: define(),
        test: {
          name: 'journeys',
          include: ['tests/journeys/**/*.test.ts'],
          env: chromium,
          testTimeout: 120_000,
          hookTimeout: 60_000,
        },
      },
      {
        define: define(),
        test: {
          name: 'bench',
          include: ['bench/**/*.test.ts'],
          env: chromium,
          fileParallelism: false,
          testTimeout: 300_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
