import RotateCcw from 'lucide-react/icons/rotate-ccw';
import type { FormEvent } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { CodeInput } from './code-input.tsx';
import styles from './login-view.module.css';
import { OnboardingTextButton } from './step-chrome.tsx';

export interface CodeStepPaneProps {
  active: boolean;
  busy: boolean;
  /** The entered code is on its way. */
  checking: boolean;
  code: string;
  email: string;
  error: string | null;
  /** Seconds until another code may be asked for. */
  cooldown: number;
  onCodeChange: (code: string) => void;
  onCodeComplete: (code: string) => void;
  onSubmit: (event: FormEvent) => void;
  onResend: () => void;
}

export function CodeStepPane(props: CodeStepPaneProps) {
  const { active, busy, checking, code, email, error, cooldown, onCodeChange, onCodeComplete, onSubmit, onResend } = props;
  const { t } = useTranslation();
  return (
    <section className={styles.pane}>
      <form noValidate className={styles.form} aria-busy={busy} onSubmit={onSubmit}>
        <h1 className={styles.heading}>{t('auth.code.title')}</h1>
        <p className={styles.description}>{t('auth.code.sentTo', { email: email.trim() })}</p>
        <CodeInput
          value={code}
          disabled={busy}
          invalid={error !== null}
          active={active}
          onChange={onCodeChange}
          onComplete={onCodeComplete}
        />
        <div className={styles.codeStatus}>
          <div role="status">
            {checking && (
              <>
                <Spinner size={14} />
                {t('auth.code.checking')}
              </>
            )}
          </div>
          {!checking && <p role={error ? 'alert' : undefined}>{error ?? t('auth.code.notReceived')}</p>}
          <OnboardingTextButton
            size="sm"
            leading={<RotateCcw {...iconStroke(14)} aria-hidden />}
            disabled={busy || cooldown > 0}
            onClick={onResend}
          >
            {cooldown > 0 ? t('auth.action.resendCodeWithCooldown', { seconds: cooldown }) : t('auth.action.resendCode')}
          </OnboardingTextButton>
        </div>
      </form>
    </section>
  );
}
