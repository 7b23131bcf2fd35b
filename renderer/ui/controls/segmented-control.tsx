import type { KeyboardEvent, ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import { cyclicTarget, focusButton } from './arrow-keys.ts';
import styles from './segmented-control.module.css';

export interface SegmentedOption<Value extends string> {
  readonly value: Value;
  readonly label: string;
  /** Shown in place of the label, which stays as name and hint. */
  readonly icon?: ReactNode;
}

export interface SegmentedControlProps<Value extends string> {
  value: Value | undefined;
  options: readonly SegmentedOption<Value>[];
  label: string;
  disabled?: boolean;
  /** A choice is being stored: the control waits. */
  saving?: boolean;
  size?: 'md' | 'sm';
  appearance?: 'filled' | 'raised';
  className?: string;
  onChange(value: Value): void;
}

/** A choice of one among few, drawn as a row of segments. Arrow keys move the focus and choose. */
export function SegmentedControl<Value extends string>({
  value,
  options,
  label,
  disabled = false,
  saving = false,
  size = 'md',
  appearance = 'filled',
  className,
  onChange,
}: SegmentedControlProps<Value>) {
  const choose = (option: SegmentedOption<Value> | undefined) => {
    if (option && option.value !== value) onChange(option.value);
  };
  const onKeyDown = (event: KeyboardEvent<HTMLElement>, index: number) => {
    const target = cyclicTarget(event.key, index, options.length);
    if (target === undefined || target === index) return;
    event.preventDefault();
    focusButton(event.currentTarget.parentElement, target);
    choose(options[target]);
  };
  return (
    <div
      role="radiogroup"
      aria-label={label}
      aria-busy={saving}
      className={classNames(styles.control, className)}
      data-saving={saving}
      data-size={size}
      data-appearance={appearance}
    >
      {options.map((option, index) => {
        const chosen = option.value === value;
        return (
          // biome-ignore lint/a11y/useSemanticElements: Native radio buttons can't be drawn as segments.
          <button
            key={option.value}
            type="button"
            role="radio"
            aria-checked={chosen}
            tabIndex={chosen ? 0 : -1}
            disabled={disabled || saving}
            data-active={chosen}
            {...(option.icon && { 'data-icon-only': 'true', 'aria-label': option.label, title: option.label })}
            onClick={() => choose(option)}
            onKeyDown={(event) => onKeyDown(event, index)}
          >
            {option.icon ?? option.label}
          </button>
        );
      })}
    </div>
  );
}
