import type { ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { Button, type ButtonProps } from './button.tsx';
import styles from './page-action-button.module.css';

export interface PageActionButtonProps extends Omit<ButtonProps, 'variant' | 'shape'> {
  icon?: ReactNode;
  iconInset?: 'compact' | 'standard';
  /** A label that the caller may swap in later: the button is always wide enough for both. */
  alternateLabel?: ReactNode;
  emphasis?: 'secondary' | 'primary';
}

/** The pill button of a page header's actions. */
export function PageActionButton({
  icon,
  iconInset = 'compact',
  children,
  alternateLabel,
  emphasis = 'secondary',
  className,
  ...attributes
}: PageActionButtonProps) {
  return (
    <Button
      {...attributes}
      variant={emphasis === 'primary' ? 'primary' : 'ghost'}
      shape="pill"
      className={classNames(styles.pageAction, className)}
      data-page-action="true"
      data-emphasis={emphasis}
      data-icon-inset={icon ? iconInset : undefined}
    >
      {icon}
      <span className={styles.labels}>
        <span>{children}</span>
        {alternateLabel !== undefined && <span aria-hidden>{alternateLabel}</span>}
      </span>
    </Button>
  );
}
