import type { ComponentProps } from 'react';
import styles from './floating-window.module.css';

interface PillButtonProps extends ComponentProps<'button'> {
  /** What it does. Its hint says so too. */
  label: string;
  /** Where something else says it, or lies in the place of the hint. */
  withoutHint?: boolean;
  action: string;
}

/** A button of the pill, which has room for a sign alone. */
export const PillButton = ({ label, action, withoutHint = false, ...button }: PillButtonProps) => (
  <button
    type="button"
    className={styles.control}
    data-action={action}
    aria-label={label}
    data-tooltip={withoutHint ? undefined : label}
    {...button}
  />
);
