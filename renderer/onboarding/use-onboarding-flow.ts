import { useEffect, useMemo } from 'react';
import { Store, useStore } from '../store.ts';
import { initialOnboardingState, type OnboardingPhase, OnboardingRun, type OnboardingState } from './onboarding-run.ts';
import { type PermissionsOnboarding, usePermissionsOnboarding } from './use-permissions-onboarding.ts';

export interface OnboardingModel extends OnboardingState {
  /** Whether it is known if the user needs onboarding. */
  readonly ready: boolean;
  readonly open: boolean;
  /** What the user can do; null while nobody is signed in. */
  readonly actions: OnboardingRun | null;
  readonly localPermissions: PermissionsOnboarding;
}

export interface OnboardingFlowOptions {
  readonly enabled: boolean;
  readonly userId: number | null;
  /**
   * True right after a sign-in: the window waits until it is known whether the user needs onboarding. Otherwise the
   * workspace opens meanwhile.
   */
  readonly waitForEntry: boolean;
}

const nobody = new Store(initialOnboardingState);

/** Brings a new user through the onboarding. Each user has a run of their own. */
export function useOnboardingFlow({ enabled, userId, waitForEntry }: OnboardingFlowOptions): OnboardingModel {
  const run = useMemo(() => (enabled && userId !== null ? new OnboardingRun() : null), [enabled, userId]);
  useEffect(() => {
    run?.start();
    return () => run?.end();
  }, [run]);
  const state = useStore(run ?? nobody);
  const localPermissions = usePermissionsOnboarding({ enabled: state.phase === 'local-permissions' });
  return { ...state, ...entryOf(state.phase, run !== null, waitForEntry, localPermissions), actions: run, localPermissions };
}

/** What the window is to show at a phase. */
export function entryOf(
  phase: OnboardingPhase,
  enabled: boolean,
  waitForEntry: boolean,
  permissions: Pick<PermissionsOnboarding, 'ready' | 'needsSetup' | 'open'>,
): Pick<OnboardingModel, 'ready' | 'open' | 'phase'> {
  const isHeld = waitForEntry || !permissions.ready || permissions.needsSetup;
  switch (phase) {
    case 'checking':
    case 'starting':
      return { phase, ready: !isHeld, open: enabled && isHeld };
    case 'local-permissions': {
      const isOpen = !permissions.ready || permissions.open;
      return { phase: isOpen ? phase : 'done', ready: !isHeld || permissions.ready, open: enabled && isOpen };
    }
    default:
      return { phase, ready: true, open: enabled && phase !== 'done' };
  }
}
