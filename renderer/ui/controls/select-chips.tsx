import { classNames } from '../class-names.ts';
import { Button } from './button.tsx';
import styles from './select-chips.module.css';

export interface SelectChipsProps<Id extends string> {
  label: string;
  options: readonly { readonly id: Id; readonly label: string }[];
  value: Id | undefined;
  disabled?: boolean;
  className?: string;
  /** Also called for the chip that is chosen already. */
  onChange(id: Id): void;
}

/** A choice of one among several, drawn as buttons. */
export function SelectChips<Id extends string>({ label, options, value, disabled = false, className, onChange }: SelectChipsProps<Id>) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: A fieldset would bring its own box.
    <div role="group" aria-label={label} className={classNames(styles.chips, className)}>
      {options.map((option) => (
        <Button
          key={option.id}
          size="field"
          selected={option.id === value}
          disabled={disabled}
          className={styles.chip}
          onClick={() => onChange(option.id)}
        >
          {option.label}
        </Button>
      ))}
    </div>
  );
}
