import type { ComponentProps } from 'react';
import styles from './floating-window.module.css';

interface PillButtonProps extends ComponentProps<'button'> {
  /** What it does. Its hint says so too, unless there is another `title`. */
  label: string;
  action: string;
}

/** A button of the pill, which has room for a sign alone. */
export const PillButton = ({ label, action, ...button }: PillButtonProps) => (
  <button type="button" className={styles.control} data-action={action} aria-label={label} title={label} {...button} />
);
