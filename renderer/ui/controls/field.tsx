import type { ComponentProps } from 'react';
import { classNames } from '../class-names.ts';
import styles from './field.module.css';

/** Text fields. Chromium would write what stands in them into its profile, for a page that it opens again; "off" keeps it from that. */

interface FieldLook {
  fieldSize?: 'md' | 'sm';
  tone?: 'default' | 'error';
}

export type InputProps = FieldLook & ComponentProps<'input'>;

export function Input({ fieldSize = 'md', tone = 'default', className, ...attributes }: InputProps) {
  return (
    <input
      type="text"
      autoComplete="off"
      className={classNames(styles.field, styles.input, className)}
      data-size={fieldSize}
      data-tone={tone}
      {...attributes}
    />
  );
}

/** The text of a field that draws its own frame, with more in it than the text. It takes its type from there. */
export function BareInput({ className, ...attributes }: ComponentProps<'input'>) {
  return <input type="text" autoComplete="off" className={classNames(styles.bare, className)} {...attributes} />;
}

export type TextareaProps = FieldLook & { fixedHeight?: 'medium' | 'long' } & ComponentProps<'textarea'>;

/** A text field of several lines. Without a fixed height the user may make it higher. */
export function Textarea({ fieldSize = 'md', tone = 'default', fixedHeight, className, ...attributes }: TextareaProps) {
  return (
    <textarea
      autoComplete="off"
      className={classNames(styles.field, styles.area, className)}
      data-size={fieldSize}
      data-tone={tone}
      data-height={fixedHeight}
      {...attributes}
    />
  );
}
