/*
 * Joins the session, email-code and provider hooks into the one object that the sign-in screens
 * render from. The session is created first and handed to both login hooks, so they write to the
 * same step and phase. The focus hook comes last, because it needs the busy flags and the provider
 * that the others yield. The result holds one group of props per pane, and since each active flag
 * compares the same step, no two panes can be active at once.
 */
import { useEmailCodeLogin } from './use-email-code-login.ts';
import { useLoginFocus } from './use-login-focus.ts';
import { useLoginSession } from './use-login-session.ts';
import { useProviderLogin } from './use-provider-login.ts';

/** The controller behind the sign-in screens. `onSignedIn` is called once for every sign-in that it completes. */
export function useLoginFlow({ onSignedIn }: { onSignedIn: () => void }) {
  const session = useLoginSession({ onSignedIn });
  const { step, view, busy, setStep, clearFailure } = session;
  const emailCode = useEmailCodeLogin(session);
  const provider = useProviderLogin(session);
  const focus = useLoginFocus({ step, busy, providerBusy: view.providerBusy, activeProvider: provider.activeProvider });

  // Builds the click handler for one target screen. The failure is cleared together with the move,
  // so that a message from an earlier attempt doesn't follow the user there.
  const show = (next: 'landing' | 'email') => () => {
    clearFailure();
    setStep(next);
  };

  return {
    step,
    showEmail: show('email'),
    showLanding: show('landing'),
    emailPane: {
      active: step === 'email',
      busy,
      emailBusy: view.emailBusy,
      email: emailCode.email,
      emailError: view.emailError,
      providerError: view.providerError,
      inputRef: focus.emailInputRef,
      googleButtonRef: focus.googleButtonRef,
      appleButtonRef: focus.appleButtonRef,
      emailButtonRef: focus.emailButtonRef,
      onEmailChange: emailCode.changeEmail,
      onSubmit: emailCode.submitEmail,
      onProviderLogin: provider.startLogin,
    },
    codePane: {
      active: step === 'code',
      busy,
      checking: session.phase.status === 'verifying',
      code: emailCode.code,
      email: emailCode.email,
      error: view.emailError,
      cooldown: emailCode.cooldown,
      onBack: emailCode.backToEmail,
      onCodeChange: emailCode.changeCode,
      onCodeComplete: emailCode.verifyCode,
      onSubmit: emailCode.submitCode,
      onResend: emailCode.resendCode,
    },
    providerPane: {
      active: step === 'provider',
      provider: provider.activeProvider,
      restarting: view.providerCancelling,
      statusRef: focus.providerStatusRef,
      onStartOver: provider.startOver,
    },
  };
}

export type LoginFlow = ReturnType<typeof useLoginFlow>;
