import Check from 'lucide-react/icons/check';
import styles from './checkbox.module.css';
import { Spinner } from './spinner.tsx';

export interface CheckboxProps {
  checked: boolean;
  pending?: boolean;
  label: string;
  onToggle(): void;
}

export function Checkbox({ checked, pending = false, label, onToggle }: CheckboxProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: A native checkbox can't hold the spinner.
    <button
      type="button"
      role="checkbox"
      aria-checked={checked}
      aria-busy={pending}
      aria-label={label}
      className={styles.checkbox}
      data-checked={checked}
      data-pending={pending}
      disabled={pending}
      onClick={onToggle}
    >
      {pending ? <Spinner size={12} strokeWidth={3} /> : checked && <Check size={12} strokeWidth={3} aria-hidden />}
    </button>
  );
}
