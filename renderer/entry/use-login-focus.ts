import { useEffect, useRef } from 'react';
import type { Provider } from './login-messages.ts';
import type { LoginStep } from './login-phase.ts';

interface LoginFocusOptions {
  readonly step: LoginStep;
  readonly busy: boolean;
  readonly providerBusy: boolean;
  readonly activeProvider: Provider;
}

/** Moves the focus to the waiting text while the browser has its turn, and back to the button that was pressed. */
export function useLoginFocus({ step, busy, providerBusy, activeProvider }: LoginFocusOptions) {
  const emailInputRef = useRef<HTMLInputElement>(null);
  const googleButtonRef = useRef<HTMLButtonElement>(null);
  const appleButtonRef = useRef<HTMLButtonElement>(null);
  const providerStatusRef = useRef<HTMLDivElement>(null);
  const triedProvider = useRef<Provider>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new step has new elements to focus
  useEffect(() => {
    if (providerBusy) {
      triedProvider.current = activeProvider;
      providerStatusRef.current?.focus();
    } else if (!busy && triedProvider.current) {
      const button = triedProvider.current === 'google' ? googleButtonRef : appleButtonRef;
      triedProvider.current = undefined;
      button.current?.focus();
    }
  }, [step, busy, providerBusy, activeProvider]);

  return { emailInputRef, googleButtonRef, appleButtonRef, providerStatusRef };
}
