import { type FormEvent, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { AUTH_ERROR_TOO_FREQUENT } from '../../common/sign-in.ts';
import {
  CODE_LENGTH,
  clampCooldownSeconds,
  cooldownFromMessage,
  DEFAULT_COOLDOWN_S,
  isValidEmail,
  withAuthRequestTimeout,
} from './email-code.ts';
import { authFailureMessage, sendCodeErrorMessage } from './login-messages.ts';
import { IDLE_PHASE } from './login-phase.ts';
import { useCooldown } from './use-cooldown.ts';
import type { LoginSession } from './use-login-session.ts';

/** Asks for a code by e-mail and checks what the user enters. */
export function useEmailCodeLogin(session: LoginSession) {
  const { t } = useTranslation();
  const { setStep, setPhase, fail, clearFailure, completeSuccessfulLogin } = session;
  const [email, setEmail] = useState('');
  const [code, setCode] = useState('');
  const cooldown = useCooldown();
  const isVerifying = useRef(false);

  const showCodeStep = (seconds: number) => {
    setPhase(IDLE_PHASE);
    setStep('code');
    cooldown.start(clampCooldownSeconds(seconds));
  };

  const requestCode = async () => {
    const sendEmailCode = window.zelu?.auth?.sendEmailCode;
    if (!sendEmailCode) return fail('email', t('auth.error.bridgeMissing'));
    setPhase({ status: 'sending-code' });
    try {
      const answer = await sendEmailCode({ email: email.trim() });
      if (answer.ok) showCodeStep(answer.cooldownSeconds ?? DEFAULT_COOLDOWN_S);
      // The last code was sent a moment ago, so it can be entered now.
      else if (answer.errorCode === AUTH_ERROR_TOO_FREQUENT) showCodeStep(cooldownFromMessage(answer.message) ?? DEFAULT_COOLDOWN_S);
      else fail('email', authFailureMessage(answer, t));
    } catch (error) {
      fail('email', sendCodeErrorMessage(error, t));
    }
  };

  const verifyCode = async (entered: string) => {
    if (isVerifying.current) return;
    const loginEmail = window.zelu?.auth?.loginEmail;
    if (!loginEmail) return fail('email', t('auth.error.bridgeMissing'));
    isVerifying.current = true;
    setPhase({ status: 'verifying' });
    try {
      const answer = await withAuthRequestTimeout(loginEmail({ email: email.trim(), code: entered }));
      if (answer.ok) return completeSuccessfulLogin(answer);
      setStep('code');
      fail('email', authFailureMessage(answer, t));
      setCode('');
    } catch {
      fail('email', t('auth.error.generic'));
      setCode('');
    } finally {
      isVerifying.current = false;
    }
  };

  return {
    email,
    code,
    cooldown: cooldown.remaining,
    changeEmail(text: string) {
      setEmail(text);
      clearFailure();
    },
    changeCode(text: string) {
      setCode(text);
      clearFailure();
    },
    submitEmail(event: FormEvent) {
      event.preventDefault();
      if (isValidEmail(email)) void requestCode();
      else fail('email', t('auth.error.invalidEmail'));
    },
    submitCode(event: FormEvent) {
      event.preventDefault();
      if (code.length === CODE_LENGTH) void verifyCode(code);
      else fail('email', t('auth.error.invalidCode', { length: CODE_LENGTH }));
    },
    verifyCode: (entered: string) => void verifyCode(entered),
    resendCode: () => void requestCode(),
    backToEmail() {
      clearFailure();
      setCode('');
      setStep('email');
    },
  };
}
