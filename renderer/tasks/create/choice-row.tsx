import Check from 'lucide-react/icons/check';
import type { KeyboardEvent, ReactNode } from 'react';
import { cyclicTarget } from '../../ui/controls/arrow-keys.ts';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import styles from './task-create-dialog.module.css';

export interface ChoiceRowProps {
  isChosen: boolean;
  onChoose(): void;
  children: string;
}

/** One of several choices in a panel. */
export const ChoiceRow = ({ isChosen, onChoose, children }: ChoiceRowProps) => (
  <button type="button" className={styles.choice} aria-pressed={isChosen} onClick={onChoose}>
    {isChosen ? <Check {...iconStroke(16)} aria-hidden /> : <span />}
    {children}
  </button>
);

function moveByArrows(event: KeyboardEvent<HTMLElement>): void {
  const rows = [...event.currentTarget.querySelectorAll('button')];
  const next = cyclicTarget(event.key, rows.indexOf(event.target as HTMLButtonElement), rows.length);
  if (next === undefined) return;
  event.preventDefault();
  rows[next]?.focus();
}

/** The choices of a panel, below each other. */
export const ChoiceRows = ({ children }: { children: ReactNode }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: The rows are what is pressed.
  <div className={styles.choices} onKeyDown={moveByArrows}>
    {children}
  </div>
);
