import { enumeration } from '../messages.ts';

/** How a method ended whose service names no outcomes of its own. */
export const Outcome = enumeration({
  OUTCOME_UNSPECIFIED: 0,
  OUTCOME_OK: 1,
  OUTCOME_SIGNED_OUT: 2,
  OUTCOME_INVALID_INPUT: 3,
  OUTCOME_REJECTED: 4,
  OUTCOME_UNAVAILABLE: 5,
  OUTCOME_NOT_IMPLEMENTED: 6,
});
