import Check from 'lucide-react/icons/check';
import type { ReactNode } from 'react';
import { iconStroke } from '../../ui/controls/icon-stroke.ts';
import { Spinner } from '../../ui/controls/spinner.tsx';
import styles from './numbered-steps.module.css';

export interface StepItem {
  /** Stays the same while the step changes. */
  readonly id: string;
  readonly label: ReactNode;
  readonly state: 'todo' | 'current' | 'running' | 'done' | 'failed';
  readonly note?: string;
  readonly warn?: boolean;
  readonly content?: ReactNode;
}

function badgeOf(state: StepItem['state'], position: number): ReactNode {
  switch (state) {
    case 'done':
      return <Check {...iconStroke(12)} aria-hidden />;
    case 'failed':
      return '!';
    case 'running':
      return <Spinner size={12} />;
    default:
      return position;
  }
}

export const Steps = ({ items }: { items: readonly StepItem[] }) => (
  <ol className={styles.steps}>
    {items.map(({ id, label, state, note, warn, content }, index) => (
      <li key={id} className={styles.step} data-state={state} aria-current={state === 'current' ? 'step' : undefined}>
        <span className={styles.badge}>{badgeOf(state, index + 1)}</span>
        <div className={styles.body}>
          <span className={styles.label}>{label}</span>
          {note && (
            <span role="status" className={styles.note} data-warn={warn || undefined}>
              {note}
            </span>
          )}
          {content}
        </div>
      </li>
    ))}
  </ol>
);
