import { type FormEvent, type RefObject, useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { EntryPrimaryButton, EntryTextField } from './entry-controls.tsx';
import styles from './login-view.module.css';

export interface EmailStepPaneProps {
  active: boolean;
  busy: boolean;
  emailBusy: boolean;
  email: string;
  emailError: string | null;
  inputRef: RefObject<HTMLInputElement | null>;
  onEmailChange: (text: string) => void;
  onSubmit: (event: FormEvent) => void;
}

export function EmailStepPane({ active, busy, emailBusy, email, emailError, inputRef, onEmailChange, onSubmit }: EmailStepPaneProps) {
  const { t } = useTranslation();
  useEffect(() => {
    if (active && !busy) inputRef.current?.focus();
  }, [active, busy, inputRef]);

  return (
    <section className={styles.pane}>
      <form noValidate className={styles.form} onSubmit={onSubmit}>
        <h1 className={styles.heading}>{t('auth.email.title')}</h1>
        <p className={styles.description}>{t('auth.email.description')}</p>
        <EntryTextField
          ref={inputRef}
          type="email"
          inputMode="email"
          autoComplete="email"
          spellCheck={false}
          aria-label={t('auth.email.label')}
          placeholder={t('auth.email.placeholder')}
          value={email}
          disabled={busy}
          error={emailError}
          onChange={(event) => onEmailChange(event.target.value)}
        />
        <EntryPrimaryButton type="submit" disabled={busy || email.trim() === ''} pending={emailBusy}>
          {t('auth.action.sendCode')}
        </EntryPrimaryButton>
      </form>
    </section>
  );
}
