import ArrowRight from 'lucide-react/icons/arrow-right';
import ArrowUp from 'lucide-react/icons/arrow-up';
import { type KeyboardEvent, useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { LiquidGlass } from '../glass/liquid-glass.tsx';
import { Button } from '../ui/controls/button.tsx';
import { BareInput } from '../ui/controls/field.tsx';
import { iconStroke } from '../ui/controls/icon-stroke.ts';
import { Spinner } from '../ui/controls/spinner.tsx';
import { isComposing } from '../ui/input-method.ts';
import { moveFocus } from '../ui/move-focus.ts';
import styles from './answer-controls.module.css';
import { LONGEST_ANSWER } from './onboarding-service.ts';

/** By which the user answers. */

export interface AnswerFieldProps {
  label: string;
  value: string;
  canSend: boolean;
  busy: boolean;
  onChange(text: string): void;
  onSubmit(): void;
}

export function AnswerField({ label, value, canSend, busy, onChange, onSubmit }: AnswerFieldProps) {
  const { t } = useTranslation();
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => input.current?.focus({ preventScroll: true }), []);
  const keepForInputMethod = (event: KeyboardEvent) => {
    if (event.key === 'Enter' && isComposing(event.nativeEvent)) event.preventDefault();
  };
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        if (canSend && !busy) onSubmit();
      }}
    >
      <LiquidGlass className={styles.field} contentClassName={styles.fieldContent} cornerSmoothing={0}>
        <BareInput
          ref={input}
          aria-label={label}
          placeholder={t('onboarding.chat.placeholder')}
          value={value}
          readOnly={busy}
          onKeyDown={keepForInputMethod}
          onChange={(event) => onChange([...event.target.value].slice(0, LONGEST_ANSWER).join(''))}
        />
        <button type="submit" aria-label={t('chat.composer.send')} disabled={!canSend || busy} data-busy={busy || undefined}>
          {busy ? <Spinner size={16} label={t('common.loading')} /> : <ArrowUp {...iconStroke(20)} aria-hidden />}
        </button>
      </LiquidGlass>
    </form>
  );
}

export interface AnswerButtonProps {
  label: string;
  busy: boolean;
  disabled?: boolean;
  onClick(): void;
}

export function AnswerButton({ label, busy, disabled = false, onClick }: AnswerButtonProps) {
  const button = useRef<HTMLButtonElement>(null);
  // The control of the last question has gone, and may have had the focus.
  useEffect(() => {
    if (document.activeElement === document.body) moveFocus(button.current);
  }, []);
  return (
    <Button
      ref={button}
      variant="primary"
      size="lg"
      shape="pill"
      className={styles.button}
      pending={busy}
      disabled={disabled}
      onClick={onClick}
    >
      {label}
      <ArrowRight {...iconStroke(16)} aria-hidden />
    </Button>
  );
}
