/*
 * Lays out the inside of a menu row as sibling spans and leaves the row element, with its role and
 * handlers, to the caller. The indicator's span is there even when empty, while a missing
 * description or trailing part leaves no span.
 */
import ChevronRight from 'lucide-react/icons/chevron-right';
import type { ReactNode } from 'react';
import { iconStroke } from '../controls/icon-stroke.ts';
import styles from './menu.module.css';

export interface DropdownMenuRowProps {
  indicator?: ReactNode;
  label: ReactNode;
  description?: string;
  /**
   * False counts as none, so a caller can pass a condition's result.
   */
  trailing?: ReactNode;
}

/** What stands in one row of any menu. */
export function DropdownMenuRow({ indicator, label, description, trailing }: DropdownMenuRowProps) {
  return (
    <>
      <span className={styles.indicator}>{indicator}</span>
      <span className={styles.text}>
        <span className={styles.label}>{label}</span>
        {description && <span className={styles.description}>{description}</span>}
      </span>
      {trailing && <span className={styles.trailing}>{trailing}</span>}
    </>
  );
}

/** Ends a row that leads further into the menu. */
export const subMenuMark = <ChevronRight {...iconStroke(14)} aria-hidden />;
