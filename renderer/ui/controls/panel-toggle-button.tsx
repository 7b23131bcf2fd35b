import { type MouseEvent, type ReactNode, useRef } from 'react';
import { classNames } from '../class-names.ts';
import { Button, type ButtonProps } from './button.tsx';
import { CountBadge } from './count-badge.tsx';
import styles from './panel-toggle-button.module.css';

export interface PanelToggleButtonProps extends Omit<ButtonProps, 'onToggle' | 'children'> {
  icon: ReactNode;
  label: string;
  open: boolean;
  /** Whether the toggle looks pressed; follows `open` unless given. */
  active?: boolean;
  /** Null shows no badge. */
  count: number | null;
  /** Reacts to the press itself instead of waiting for the release. */
  activateOnMouseDown?: boolean;
  onToggle(): void;
}

export function PanelToggleButton({
  icon,
  label,
  open,
  active = open,
  count,
  activateOnMouseDown = false,
  disabled = false,
  type = 'button',
  className,
  onToggle,
  ...attributes
}: PanelToggleButtonProps) {
  const toggledByPress = useRef(false);

  const press = ({ button }: MouseEvent) => {
    toggledByPress.current = activateOnMouseDown && button === 0 && !disabled;
    if (toggledByPress.current) onToggle();
  };
  const click = ({ detail: clickCount }: MouseEvent) => {
    // The keyboard clicks without a press before.
    const done = toggledByPress.current && clickCount !== 0;
    toggledByPress.current = false;
    if (!done) onToggle();
  };

  return (
    <Button
      size="compact"
      appearance="bare"
      {...attributes}
      type={type}
      disabled={disabled}
      aria-label={label}
      aria-expanded={open}
      data-active={active || undefined}
      className={classNames(styles.toggle, className)}
      onMouseDown={press}
      onClick={click}
    >
      {icon}
      <span data-panel-toggle-label="">{label}</span>
      {count !== null && <CountBadge count={count} size="sm" tone="info" className={styles.count} />}
    </Button>
  );
}
