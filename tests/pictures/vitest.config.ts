import config from '../../vitest.config.ts';

/** As journeys run, but with all that these leave out to be quick. */

const journeys = (config.test?.projects ?? []).find(
  (project) => typeof project === 'object' && 'test' in project && project.test?.name === 'journeys',
);
if (typeof journeys !== 'object' || !('test' in journeys)) throw new Error('There are no journeys.');
const { JOURNEY_SWITCHES, JOURNEY_REFRESH_RATE, JOURNEY_STYLE, ...env } = journeys.test?.env ?? {};

export default {
  ...journeys,
  test: { ...journeys.test, env: { ...env, TZ: 'UTC' }, include: ['tests/pictures/take-pictures.ts'], testTimeout: 600_000 },
};
