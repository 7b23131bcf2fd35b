import type { RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '../ui/controls/spinner.tsx';
import type { Provider } from './login-messages.ts';
import styles from './login-view.module.css';

export interface ProviderStepPaneProps {
  provider: Provider;
  statusRef: RefObject<HTMLDivElement | null>;
}

/** Waits for the sign-in in the system's browser. */
export function ProviderStepPane({ provider, statusRef }: ProviderStepPaneProps) {
  const { t } = useTranslation();
  return (
    <section className={styles.pane}>
      <div ref={statusRef} role="status" tabIndex={-1} className={styles.waiting} aria-label={t(`auth.login.${provider}.waiting`)}>
        <h1 className={styles.heading}>{t('auth.login.browserTitle')}</h1>
        <p className={styles.description}>{t(`auth.login.${provider}.description`)}</p>
        <Spinner size={20} />
      </div>
    </section>
  );
}
