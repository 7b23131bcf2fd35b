/*
 * Runs one browser sign-in at a time over the window.zelu bridge. startLogin keeps its attempt in
 * a ref, waits for the answer and turns it into a completed login, an idle landing step or a
 * failure. startOver only asks the bridge to cancel: the attempt ends when the pending login call
 * itself settles.
 */
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { authFailureMessage, type Provider, providerFailureMessage } from './login-messages.ts';
import { IDLE_PHASE, providerPhase } from './login-phase.ts';
import type { LoginSession } from './use-login-session.ts';

const auth = () => window.zelu?.auth;
const loginMethod = (provider: Provider) => (provider === 'google' ? auth()?.loginGoogle : auth()?.loginApple);
const cancelMethod = (provider: Provider) => (provider === 'google' ? auth()?.cancelGoogleLogin : auth()?.cancelAppleLogin);

interface Attempt {
  readonly provider: Provider;
  isCancelling: boolean;
}

/** Signs in through the system's browser, and lets the user start over meanwhile. */
export function useProviderLogin({ setStep, setPhase, fail, completeSuccessfulLogin }: LoginSession) {
  const { t } = useTranslation();
  const [activeProvider, setActiveProvider] = useState<Provider>('google');
  const current = useRef<Attempt>(undefined);

  const startLogin = async (provider: Provider) => {
    // A ref changes at once, unlike state, so a second press is turned away even before the next
    // render.
    if (current.current) return;
    const login = loginMethod(provider);
    if (!login) return fail(provider, t('auth.error.bridgeMissing'));
    const attempt: Attempt = { provider, isCancelling: false };
    current.current = attempt;
    setActiveProvider(provider);
    setPhase(providerPhase(provider, false));
    setStep('provider');
    // A rejected call becomes undefined, which ends below in the provider's general failure
    // message.
    const answer = await login().catch(() => undefined);
    // An answer to an attempt that is no longer the current one has nothing to say.
    if (current.current !== attempt) return;
    current.current = undefined;
    if (answer?.ok) return completeSuccessfulLogin(answer);
    setStep('landing');
    if (answer?.reason === 'cancelled') setPhase(IDLE_PHASE);
    else fail(provider, answer ? authFailureMessage(answer, t, provider) : providerFailureMessage(provider, t));
  };

  const startOver = async () => {
    const attempt = current.current;
    const cancel = attempt && cancelMethod(attempt.provider);
    if (!attempt || attempt.isCancelling || !cancel) return;
    // Set before the await, so that pressing again doesn't send a second cancel.
    attempt.isCancelling = true;
    setPhase(providerPhase(attempt.provider, true));
    try {
      await cancel();
    } catch {
      // The login may have settled while the cancel was under way, and its outcome must not be
      // overwritten by a waiting phase.
      if (current.current !== attempt) return;
      attempt.isCancelling = false;
      setPhase(providerPhase(attempt.provider, false));
    }
  };

  return { activeProvider, startLogin: (provider: Provider) => void startLogin(provider), startOver: () => void startOver() };
}
