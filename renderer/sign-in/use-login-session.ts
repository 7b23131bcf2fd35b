/*
 * Holds the step and the phase that the login hooks share, and derives the view and the busy flag
 * from the phase on each render. A sign-in can end through completeSuccessfulLogin or by a change
 * of the auth state from elsewhere; the effect covers both.
 */
import { useCallback, useEffect, useState } from 'react';
import type { SignInAnswer } from '../../common/sign-in.ts';
import { useAuthState } from '../server/auth-state.tsx';
import type { Provider } from './login-messages.ts';
import { failedPhase, IDLE_PHASE, isLoginBusy, type LoginPhase, type LoginStep, loginPhaseView, withoutFailure } from './login-phase.ts';

/** Step and phase of one sign-in view, and how a sign-in ends well. */
export function useLoginSession({ onSignedIn }: { onSignedIn: () => void }) {
  const { authState, setAuthState } = useAuthState();
  const [step, setStep] = useState<LoginStep>('landing');
  const [phase, setPhase] = useState<LoginPhase>(IDLE_PHASE);
  const view = loginPhaseView(phase);
  const isSignedIn = Boolean(authState?.userinfo);

  // Another window, or an answer that came late, may have signed the user in.
  useEffect(() => {
    // Signing out changes the flag too, and must leave the step and the phase alone.
    if (!isSignedIn) return;
    setStep('landing');
    setPhase(IDLE_PHASE);
  }, [isSignedIn]);

  const completeSuccessfulLogin = useCallback(
    ({ state }: Extract<SignInAnswer, { ok: true }>) => {
      onSignedIn();
      // Only the phase is reset here. The step follows in the effect above, once the new auth
      // state carries a userinfo.
      setPhase(IDLE_PHASE);
      setAuthState(state);
    },
    [onSignedIn, setAuthState],
  );

  return {
    step,
    phase,
    view,
    busy: isLoginBusy(view, authState?.isLoading ?? false),
    setStep,
    setPhase,
    fail: useCallback((source: 'email' | Provider, message: string) => setPhase(failedPhase(source, message)), []),
    clearFailure: useCallback(() => setPhase(withoutFailure), []),
    completeSuccessfulLogin,
  };
}

export type LoginSession = ReturnType<typeof useLoginSession>;
