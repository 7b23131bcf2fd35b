import type { ReactNode } from 'react';
import styles from './feed-divider.module.css';

export interface FeedDividerProps {
  /** What the line means, for those who don't see it; the content says it where nothing is given. */
  label?: string;
  /** "live" while what begins here goes on. */
  state?: 'live' | 'ended';
  /** Makes the content a button. */
  onOpen?: (() => void) | undefined;
  opening?: boolean;
  children: ReactNode;
}

/** A line across the conversation that names what begins there. */
export function FeedDivider({ label, state, onOpen, opening = false, children }: FeedDividerProps) {
  return (
    <div className={styles.divider} data-state={state}>
      <hr aria-label={label} aria-hidden={label === undefined || undefined} />
      {onOpen ? (
        <button type="button" disabled={opening} aria-busy={opening} onClick={onOpen}>
          {children}
        </button>
      ) : (
        <span>{children}</span>
      )}
      <hr aria-hidden />
    </div>
  );
}
