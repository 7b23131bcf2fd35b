import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { OnboardingNextButton, OnboardingStepHeader, OnboardingWindowHeader } from '../sign-in/step-chrome.tsx';
import styles from './permissions-page.module.css';
import { useNativePermissionCards } from './use-native-permission-cards.ts';
import { ONBOARDING_PERMISSION_ORDER, type PermissionsOnboarding, usePermissionsOnboarding } from './use-permissions-onboarding.ts';

export interface PermissionsOnboardingPageProps {
  onboarding: PermissionsOnboarding;
  disabled?: boolean;
  onFinish?: (outcome: 'completed' | 'skipped') => void;
}

/** Asks for the permissions. The page draws only their places: the rows are the system's own. */
export function PermissionsOnboardingPage({ onboarding, disabled = false, onFinish }: PermissionsOnboardingPageProps) {
  const { t } = useTranslation();
  const { listRef, undocked, leave } = useNativePermissionCards(onboarding, disabled);
  const isAnyGranted = ONBOARDING_PERMISSION_ORDER.some((id) => onboarding.status?.[id]);
  const goOn = () =>
    leave(() => {
      const outcome = onboarding.finish();
      onFinish?.(outcome);
    });
  return (
    <section className={styles.page} aria-label={t('onboarding.permissions.title')} inert={disabled}>
      <OnboardingStepHeader title={t('onboarding.permissions.title')} subtitle={t('onboarding.permissions.subtitle')} />
      <ul ref={listRef} className={styles.slots} aria-hidden>
        {ONBOARDING_PERMISSION_ORDER.map((id) => (
          <li key={id} data-slot={id} data-undocked={undocked.has(id) || undefined} />
        ))}
      </ul>
      <div className={styles.next}>
        <OnboardingNextButton visible={isAnyGranted} disabled={disabled} onClick={goOn} />
      </div>
      <OnboardingWindowHeader onSkip={goOn} skipDisabled={disabled} />
    </section>
  );
}

export interface PermissionsOnboardingRouteProps {
  busy: boolean;
  onComplete: (outcome?: 'completed' | 'skipped') => void;
}

/** The step after the talk: asks everybody on macOS, and nobody elsewhere. */
export function PermissionsOnboardingRoute({ busy, onComplete }: PermissionsOnboardingRouteProps) {
  const onboarding = usePermissionsOnboarding({ enabled: true, force: true });
  const isNotNeeded = onboarding.ready && !onboarding.open;
  useEffect(() => {
    if (isNotNeeded) onComplete();
  }, [isNotNeeded, onComplete]);
  return isNotNeeded ? null : <PermissionsOnboardingPage onboarding={onboarding} disabled={busy} onFinish={onComplete} />;
}
