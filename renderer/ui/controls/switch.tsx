import { classNames } from '../class-names.ts';
import styles from './switch.module.css';

export interface SwitchProps {
  /** Keeps the focus on a switch that moves to another list. */
  id?: string;
  label: string;
  checked: boolean;
  disabled?: boolean;
  /** The last change is still on its way. */
  saving?: boolean;
  className?: string;
  /** Asks for the other state. The switch moves when its owner says so. */
  onChange(checked: boolean): void;
}

export function Switch({ id, label, checked, disabled = false, saving = false, className, onChange }: SwitchProps) {
  return (
    <button
      id={id}
      type="button"
      role="switch"
      aria-label={label}
      aria-checked={checked}
      aria-busy={saving || undefined}
      disabled={disabled || saving}
      className={classNames(styles.switch, className)}
      onClick={() => onChange(!checked)}
    >
      <span className={styles.thumb} />
    </button>
  );
}
