import ArrowRight from 'lucide-react/icons/arrow-right';
import ChevronLeft from 'lucide-react/icons/chevron-left';
import type { ComponentProps, ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { classNames } from '../ui/class-names.ts';
import { Button } from '../ui/controls/button.tsx';
import { IconButton } from '../ui/controls/icon-button.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { usePresence } from '../ui/transitions/presence.ts';
import styles from './step-chrome.module.css';

/** The small controls that all entry screens share. */

export function EntryBackdrop({ variant, className }: { variant: 'onboarding'; className?: string }) {
  return <div aria-hidden="true" className={classNames(styles.backdrop, className)} data-variant={variant} />;
}

export interface OnboardingWindowHeaderProps {
  /** Lies over the screen's content instead of taking its own place at the top. */
  overlay?: boolean;
  onBack?: () => void;
  backDisabled?: boolean;
  onSkip?: () => void;
  skipLabel?: string;
  skipDisabled?: boolean;
}

export function OnboardingWindowHeader({
  overlay = true,
  onBack,
  backDisabled = false,
  onSkip,
  skipLabel,
  skipDisabled = false,
}: OnboardingWindowHeaderProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.windowHeader} data-overlay={overlay} aria-hidden={!onBack && !onSkip ? true : undefined}>
      {onBack ? (
        <IconButton label={t('auth.code.back')} variant="ghost" onClick={onBack} disabled={backDisabled}>
          <ChevronLeft {...iconStroke(18)} aria-hidden />
        </IconButton>
      ) : null}
      {onSkip ? (
        <OnboardingTextButton className={styles.skip} onClick={onSkip} disabled={skipDisabled}>
          {skipLabel ?? t('onboarding.permissions.skip')}
        </OnboardingTextButton>
      ) : null}
    </div>
  );
}

export function OnboardingStepHeader({ title, subtitle }: { title: ReactNode; subtitle?: ReactNode }) {
  return (
    <header className={styles.stepHeader}>
      <h1>{title}</h1>
      {subtitle ? <p>{subtitle}</p> : null}
    </header>
  );
}

export interface OnboardingNextButtonProps {
  visible?: boolean;
  disabled?: boolean;
  onClick: () => void;
}

export function OnboardingNextButton({ visible = true, disabled = false, onClick }: OnboardingNextButtonProps) {
  const { t } = useTranslation();
  const { mounted, state, onTransitionEnd } = usePresence(visible, 'contentSwap');
  if (!mounted) return null;
  return (
    <footer className={styles.nextFooter} data-state={state} inert={!visible} onTransitionEnd={onTransitionEnd}>
      <Button tone="neutral" size="lg" shape="pill" disabled={disabled} onClick={onClick}>
        {t('onboarding.action.next')}
        <ArrowRight {...iconStroke(16)} aria-hidden />
      </Button>
    </footer>
  );
}

export interface OnboardingTextButtonProps extends ComponentProps<'button'> {
  size?: 'md' | 'sm';
  tone?: 'neutral';
  leading?: ReactNode;
  trailing?: ReactNode;
}

export function OnboardingTextButton({
  size = 'md',
  tone = 'neutral',
  leading,
  trailing,
  type = 'button',
  className,
  children,
  ...attributes
}: OnboardingTextButtonProps) {
  return (
    <button {...attributes} type={type} className={classNames(styles.textButton, className)} data-size={size} data-tone={tone}>
      {leading}
      {children}
      {trailing}
    </button>
  );
}
