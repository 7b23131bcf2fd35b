/*
 * Shows how far something has come, either as a bar with an optional pause button or as a numbered
 * list of steps. Both draw only what their props say: pressing the button just calls `onToggle`,
 * and the icon changes when the owner passes a new `paused`.
 */
import Check from 'lucide-react/icons/check';
import Pause from 'lucide-react/icons/pause';
import Play from 'lucide-react/icons/play';
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { iconStroke } from '../../../ui/controls/icon-stroke.ts';
import { alone } from './choices.tsx';
import styles from './progress.module.css';

export interface SlotProgressBarProps {
  /** From 0 to 1. */
  value: number;
  /**
   * Only a plain string also becomes the accessible name of the bar; other nodes are just shown.
   */
  label?: ReactNode;
  caption?: ReactNode;
  paused?: boolean;
  /**
   * Without it there is no button at all.
   */
  onToggle?: (() => void) | undefined;
}

export function SlotProgressBar({ value, label, caption, paused = false, onToggle }: SlotProgressBarProps) {
  const { t } = useTranslation();
  // Clamped before scaling, so 1.2 fills the bar and -0.1 leaves it empty. The width keeps the
  // fraction while the announced value is rounded: 0.625 gives a width of 62.5% and announces 63.
  const percent = Math.min(1, Math.max(0, value)) * 100;
  // Shows what a press will do, not the present state, and the button's label follows the same
  // rule.
  const Icon = paused ? Play : Pause;
  return (
    <div className={styles.bar}>
      <div className={styles.body}>
        <div
          className={styles.track}
          role="progressbar"
          aria-label={typeof label === 'string' ? label : undefined}
          aria-valuenow={Math.round(percent)}
          aria-valuemin={0}
          aria-valuemax={100}
        >
          <div className={styles.fill} data-paused={paused} style={{ width: `${percent}%` }} />
        </div>
        {(label || caption) && (
          <div className={styles.meta}>
            {label && <span>{label}</span>}
            {caption && <span className={styles.caption}>{caption}</span>}
          </div>
        )}
      </div>
      {onToggle && (
        <button type="button" className={styles.toggle} aria-label={t(paused ? 'common.resume' : 'common.pause')} onClick={alone(onToggle)}>
          <Icon {...iconStroke(16)} aria-hidden />
        </button>
      )}
    </div>
  );
}

export interface SlotStepProgressProps {
  steps: readonly { readonly label: ReactNode; readonly state: 'done' | 'current' | 'todo' }[];
}

export const SlotStepProgress = ({ steps }: SlotStepProgressProps) => (
  <ol className={styles.steps}>
    {steps.map(({ label, state }, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: a step is known by its place
      <li key={index} className={styles.step} data-state={state} aria-current={state === 'current' ? 'step' : undefined}>
        <span className={styles.dot}>{state === 'done' ? <Check size={11} strokeWidth={3} aria-hidden /> : index + 1}</span>
        <span className={styles.stepLabel}>{label}</span>
      </li>
    ))}
  </ol>
);
