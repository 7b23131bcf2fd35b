import type { RecommendOnboardingRoutinesResponse } from './services/onboarding.ts';

/** The onboarding, as main process and pages speak of it beside the service's own records. */

/** All that an answer holds when the service was never asked, or couldn't be. */
export interface OnboardingRefusal {
  readonly error: number;
  readonly message: string;
}

export type RecommendationPush = { readonly subscriptionId: string } & (
  | { readonly type: 'message'; readonly value: RecommendOnboardingRoutinesResponse }
  | { readonly type: 'failed'; readonly message: string }
  /** The stream has ended without saying how the search did. */
  | { readonly type: 'complete' }
);
