import { availableParallelism } from 'node:os';
import { defineConfig } from 'vitest/config';
import { LongestFirst } from './tests/support/longest-first.ts';

/** What the build stamps into the code; each project takes its own copy apart. */
const define = () => ({ BUILD_VERSION: '"2.0.0"', BUILD_COMMIT: '"unknown"', BUILD_STATUS: '"unknown"', BUILD_TIME: '""' });

const chromium = process.env.ZELU_TEST_CHROMIUM ?? '/usr/bin/chromium';

/** Where it is eleven in the morning: what is to happen today would else fail before midnight. */
function zoneBeforeNoon(): string {
  const ahead = 11 - new Date().getUTCHours();
  return `Etc/GMT${ahead > 0 ? '-' : '+'}${Math.abs(ahead)}`;
}

/** The journeys and the measurements drive the built application in real windows. */
const withWindows = {
  // Programs that Zelu starts don't see its own variables, so the script in Chromium's place needs one of another name.
  // Without a locale, browsers can't name files that aren't ASCII.
  env: { ZELU_TEST_CHROMIUM: chromium, JOURNEY_CHROMIUM: chromium, LANG: process.env.LANG ?? 'C.UTF-8', TZ: zoneBeforeNoon() },
  globalSetup: 'tests/support/builds.ts',
  hookTimeout: 120_000,
};

/** They take the whole application. */
const journeys = {
  ...withWindows,
  env: {
    ...withWindows.env,
    // Without a graphics card, the processor draws WebGL: the horizon behind the sign-in alone takes two cores.
    // Journeys that look at such a picture take this back.
    JOURNEY_SWITCHES: '--disable-3d-apis',
    // It draws everything else, too, which takes more than half of its time at 60 pictures a second.
    JOURNEY_REFRESH_RATE: '20',
    // The soft edges of home's sky cost more than all else on that page.
    JOURNEY_STYLE: '[class*="_sky_"] div { filter: none !important }',
    // '--force-prefers-reduced-motion' spares what moves, but for journeys "withMotion".
    JOURNEY_CALM: '',
    // Starts hinder each other.
    JOURNEY_STARTS_AT_ONCE: '2',
  },
  globalSetup: [withWindows.globalSetup, 'tests/support/turns.ts'],
  testTimeout: 240_000,
  // As long as a busy machine may take; the second that is usual would often be too short.
  expect: { poll: { timeout: 60_000, interval: 100 } },
  // They share nothing but what they import, which takes longer to read than some of them last.
  isolate: false,
  setupFiles: ['tests/support/environment.ts', 'tests/support/uncompressed.ts'],
};

/** What Zelu gives up after some seconds, however busy the computer is, can't be tried beside all others. */
const IN_PEACE = ['tests/journeys/dictation/dictation.test.ts'];

export default defineConfig({
  test: {
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        define: define(),
        test: {
          name: 'unit',
          isolate: false,
          setupFiles: ['tests/support/environment.ts', 'tests/support/fresh-start.ts'],
          // They have a state of their own.
          server: { deps: { inline: ['i18next', 'react-i18next'] } },
          include: ['{common,main,bridge,renderer,platform,service}/**/*.test.{ts,tsx}'],
          testTimeout: 20_000,
          hookTimeout: 60_000,
        },
      },
      {
        define: define(),
        test: {
          ...journeys,
          name: 'journeys',
          include: ['tests/journeys/**/*.test.ts'],
          exclude: IN_PEACE,
          // Each file brings Chromium, a screen and two or three processes of Node. More of them at once are no sooner done, and fail by chance.
          maxWorkers: Math.max(1, availableParallelism() - 2),
          sequence: { groupOrder: 1 },
        },
      },
      {
        define: define(),
        test: { ...journeys, name: 'journeys in peace', include: IN_PEACE, maxWorkers: 1, sequence: { groupOrder: 2 } },
      },
      {
        define: define(),
        test: {
          ...withWindows,
          name: 'bench',
          include: ['bench/**/*.test.ts'],
          fileParallelism: false,
          testTimeout: 300_000,
          sequence: { groupOrder: 3 },
        },
      },
    ],
  },
});
