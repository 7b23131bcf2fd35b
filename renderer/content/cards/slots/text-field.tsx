/*
 * Builds a labelled multi-line field whose text is held by the owner. One generated id ties the
 * parts together: the title points to the field with it, and the field points to its help text.
 * The title can also be used alone, as a heading or a legend.
 */
import { type ReactNode, useId } from 'react';
import { classNames } from '../../../ui/class-names.ts';
import { Textarea } from '../../../ui/controls/field.tsx';
import { alone } from './choices.tsx';
import styles from './text-field.module.css';

export interface SlotFieldTitleProps {
  required?: boolean;
  as?: 'span' | 'label' | 'legend';
  /**
   * Used only when `as` is "label"; the other elements drop it.
   */
  htmlFor?: string;
  className?: string;
  children: ReactNode;
}

/**
 * As a label it also stops its own click from reaching the card. The default action is left alone,
 * so pressing the label still focuses the field. The star is hidden from assistive technology, so
 * the field itself has to say that it is required.
 */
export function SlotFieldTitle({ required = false, as: Element = 'span', htmlFor, className, children }: SlotFieldTitleProps) {
  return (
    <Element className={classNames(styles.title, className)} {...(Element === 'label' && { htmlFor, onClick: alone(undefined) })}>
      {children}
      {required && (
        <span className={styles.star} aria-hidden>
          {'*'}
        </span>
      )}
    </Element>
  );
}

export interface SlotTextFieldProps {
  label: string;
  /**
   * The label then becomes the field's `aria-label`, so it needs a meaningful text even when
   * hidden. The star goes away with the title.
   */
  hideLabel?: boolean;
  required?: boolean;
  /**
   * An empty string counts as none, so the field doesn't refer to a paragraph that isn't there.
   */
  help?: string | undefined;
  value: string;
  placeholder?: string | undefined;
  disabled?: boolean;
  onChange?: (text: string) => void;
}

export function SlotTextField({
  label,
  hideLabel = false,
  required = false,
  help,
  value,
  placeholder,
  disabled = false,
  onChange,
}: SlotTextFieldProps) {
  const id = useId();
  const helpId = `${id}-help`;
  return (
    <div className={styles.slot}>
      {!hideLabel && (
        <SlotFieldTitle as="label" htmlFor={id} required={required}>
          {label}
        </SlotFieldTitle>
      )}
      <Textarea
        id={id}
        className={styles.field}
        aria-label={hideLabel ? label : undefined}
        aria-required={required || undefined}
        aria-describedby={help ? helpId : undefined}
        value={value}
        placeholder={placeholder}
        disabled={disabled}
        onChange={(event) => onChange?.(event.currentTarget.value)}
      />
      {help && (
        <p id={helpId} className={styles.help}>
          {help}
        </p>
      )}
    </div>
  );
}
