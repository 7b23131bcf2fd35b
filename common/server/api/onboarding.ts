import { area, args, nothing, post } from '../area.ts';

/** The first conversation with a new user, on the agent server. */
export class OnboardingApi extends area({
  precheck: post('/agent/onboarding/precheck', nothing),
  start: post(
    '/agent/onboarding/start',
    args(1, (name = '') => ({ name })),
  ),
  state: post('/agent/onboarding/state', nothing),
  finished: post('/agent/onboarding/finished', nothing),
  /** For test accounts. */
  reset: post('/agent/onboarding/reset', nothing),
}) {}
