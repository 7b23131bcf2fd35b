export interface OnboardingModel {
  /** Whether it is known if the user needs onboarding. */
  readonly ready: boolean;
  readonly open: boolean;
}

/** Nobody is onboarded yet, so nobody waits for it. */
export function useOnboardingFlow(_options: { enabled: boolean; userId: number | null; waitForEntry: boolean }): OnboardingModel {
  return { ready: true, open: false };
}
