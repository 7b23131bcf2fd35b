import Check from 'lucide-react/icons/check';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Spinner } from '../../ui/controls/spinner.tsx';
import styles from './sheets.module.css';

/** A copy that is there sooner needs no explanation. */
const PREPARING_LABEL_DELAY_MS = 400;
/** When each step begins, from the moment that they show. */
const PREPARING_STEP_STARTS_MS = [0, 2000, 6000, 12_000];
const PREPARING_STEP_KEYS = [
  'sidekick.share.preparingStep.read',
  'sidekick.share.preparingStep.redact',
  'sidekick.share.preparingStep.example',
  'sidekick.share.preparingStep.finish',
] as const;

/** Says what takes so long. The steps go by the clock; the last one lasts as long as it takes. Another read needs another one of these. */
export function RoutineSharePreparing() {
  const { t } = useTranslation();
  /** None at first. */
  const [current, setCurrent] = useState(-1);
  useEffect(() => {
    const timers = PREPARING_STEP_STARTS_MS.map((start, step) => setTimeout(setCurrent, PREPARING_LABEL_DELAY_MS + start, step));
    return () => timers.forEach(clearTimeout);
  }, []);
  if (current < 0) return null;
  return (
    <div className={styles.preparing} role="status">
      <h2>{t('sidekick.share.preparingTitle')}</h2>
      <ol>
        {PREPARING_STEP_KEYS.map((key, step) => (
          <li key={key} data-phase={step < current ? 'done' : step === current ? 'now' : 'next'}>
            <span className={styles.mark}>
              {step < current && <Check size={12} strokeWidth={3} aria-hidden />}
              {step === current && <Spinner size={14} />}
            </span>
            {t(key)}
          </li>
        ))}
      </ol>
    </div>
  );
}
