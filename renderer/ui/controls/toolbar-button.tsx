import type { LucideIcon } from 'lucide-react';
import { classNames } from '../class-names.ts';
import { Button, type ButtonProps } from './button.tsx';
import { iconStroke } from './icon-stroke.ts';
import styles from './toolbar-button.module.css';

export interface ToolbarButtonProps extends ButtonProps {
  icon: LucideIcon;
  children: string;
}

/** A quiet text button for the toolbars of pages. */
export function ToolbarButton({ icon: Icon, className, children, ...attributes }: ToolbarButtonProps) {
  return (
    <Button size="compact" appearance="bare" aria-label={children} className={classNames(styles.toolbarButton, className)} {...attributes}>
      <Icon {...iconStroke(14)} aria-hidden />
      <span data-toolbar-label="">{children}</span>
    </Button>
  );
}
