/*
 * Hands out refs for the sign-in controls and moves the focus between them in a single effect,
 * driven by the step and the busy flags. The method last chosen is kept in a ref, so it outlives
 * the steps in between and causes no render of its own.
 */
import { useEffect, useRef } from 'react';
import type { Provider } from './login-messages.ts';
import type { LoginStep } from './login-phase.ts';

interface LoginFocusOptions {
  readonly step: LoginStep;
  readonly busy: boolean;
  readonly providerBusy: boolean;
  readonly activeProvider: Provider;
}

/** Moves the focus to the waiting text while the user signs in in the browser, and afterwards back to the button that they had pressed. */
export function useLoginFocus({ step, busy, providerBusy, activeProvider }: LoginFocusOptions) {
  const emailInputRef = useRef<HTMLInputElement>(null);
  const googleButtonRef = useRef<HTMLButtonElement>(null);
  const appleButtonRef = useRef<HTMLButtonElement>(null);
  const emailButtonRef = useRef<HTMLButtonElement>(null);
  const providerStatusRef = useRef<HTMLDivElement>(null);
  const chosenMethod = useRef<Provider | 'email'>(undefined);

  useEffect(() => {
    if (providerBusy) {
      chosenMethod.current = activeProvider;
      providerStatusRef.current?.focus();
    } else if (step === 'email') {
      chosenMethod.current = 'email';
    } else if (step === 'landing' && !busy && chosenMethod.current) {
      // Waits until busy is false, since a disabled button can't take the focus. After a cancelled
      // Apple sign-in, chosenMethod is 'apple' and the Apple button gets it.
      const buttons = { google: googleButtonRef, apple: appleButtonRef, email: emailButtonRef };
      buttons[chosenMethod.current].current?.focus();
      // Forgotten after one use, or later runs on the landing step would pull the focus back
      // again.
      chosenMethod.current = undefined;
    }
  }, [step, busy, providerBusy, activeProvider]);

  return { emailInputRef, googleButtonRef, appleButtonRef, emailButtonRef, providerStatusRef };
}
