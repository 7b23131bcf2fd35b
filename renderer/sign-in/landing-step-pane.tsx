import type { RefObject } from 'react';
import { useTranslation } from 'react-i18next';
import { wordGap } from '../../common/i18n/languages.ts';
import { classNames } from '../ui/class-names.ts';
import { FIRST_PARTY_LINK_PROPS } from '../ui/links/external-links.ts';
import { PRODUCT_NAME, ZeluLogo } from '../ui/zelu-logo.tsx';
import { EntryInlineLink, EntryPrimaryButton } from './entry-controls.tsx';
import { EntryRevealText } from './entry-reveal-text.tsx';
import { PRIVACY_URL, TERMS_URL } from './legal-links.ts';
import type { Provider } from './login-messages.ts';
import styles from './login-view.module.css';
import { ProviderIcon } from './provider-icon.tsx';

const FIRST_PARTY_LINK = { rel: 'noreferrer', ...FIRST_PARTY_LINK_PROPS };

export interface LandingStepPaneProps {
  busy: boolean;
  providerError: string | null;
  googleButtonRef: RefObject<HTMLButtonElement | null>;
  appleButtonRef: RefObject<HTMLButtonElement | null>;
  emailButtonRef: RefObject<HTMLButtonElement | null>;
  onProviderLogin: (provider: Provider) => void;
  onEmail: () => void;
}

export function LandingStepPane(props: LandingStepPaneProps) {
  const { busy, providerError, googleButtonRef, appleButtonRef, emailButtonRef, onProviderLogin, onEmail } = props;
  const { t, i18n } = useTranslation();
  const gap = wordGap(i18n.language);
  return (
    <section className={classNames(styles.pane, styles.landing)}>
      <header>
        <ZeluLogo className={styles.logo} aria-label={PRODUCT_NAME} />
        <h1 className={styles.tagline}>
          {/* The tagline is part of the brand and reads the same in every language. */}
          <EntryRevealText text={t('auth.login.tagline', { lng: 'en' })} />
        </h1>
      </header>
      <div className={styles.actions}>
        <EntryPrimaryButton
          ref={googleButtonRef}
          disabled={busy}
          leading={<ProviderIcon provider="google" />}
          onClick={() => onProviderLogin('google')}
        >
          {t('auth.login.button.google')}
        </EntryPrimaryButton>
        <EntryPrimaryButton
          ref={appleButtonRef}
          tone="secondary"
          disabled={busy}
          leading={<ProviderIcon provider="apple" />}
          onClick={() => onProviderLogin('apple')}
        >
          {t('auth.login.button.apple')}
        </EntryPrimaryButton>
        <EntryPrimaryButton ref={emailButtonRef} tone="secondary" disabled={busy} onClick={onEmail}>
          {t('auth.email.title')}
        </EntryPrimaryButton>
        <ErrorSlot message={providerError} />
      </div>
      <footer className={styles.legal}>
        {t('auth.legal.prefix')}
        {gap}
        <EntryInlineLink href={TERMS_URL} {...FIRST_PARTY_LINK}>
          {t('auth.legal.terms')}
        </EntryInlineLink>
        {gap}
        {t('auth.legal.and')}
        {gap}
        <EntryInlineLink href={PRIVACY_URL} {...FIRST_PARTY_LINK}>
          {t('auth.legal.privacy')}
        </EntryInlineLink>
        {t('auth.legal.suffix')}
      </footer>
    </section>
  );
}

function ErrorSlot({ message }: { message: string | null }) {
  return <div className={styles.errorSlot}>{message ? <p role="alert">{message}</p> : null}</div>;
}
