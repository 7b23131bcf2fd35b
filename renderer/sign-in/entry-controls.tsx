import { type ComponentProps, type ReactNode, useId } from 'react';
import { classNames } from '../ui/class-names.ts';
import { Input, type InputProps } from '../ui/controls/field.tsx';
import { Spinner } from '../ui/controls/spinner.tsx';
import styles from './entry-controls.module.css';

export interface EntryTextFieldProps extends InputProps {
  error?: string | null;
  variant?: 'pill';
}

export function EntryTextField({ error, variant = 'pill', 'aria-describedby': describedBy, ...input }: EntryTextFieldProps) {
  const id = useId();
  const description = [describedBy, error ? id : undefined].filter(Boolean).join(' ') || undefined;
  return (
    <div className={styles.field} data-variant={variant}>
      <Input {...input} tone={error ? 'error' : 'default'} aria-invalid={error ? true : undefined} aria-describedby={description} />
      {error ? (
        <p id={id} role="alert" className={styles.error}>
          {error}
        </p>
      ) : null}
    </div>
  );
}

export interface EntryPrimaryButtonProps extends ComponentProps<'button'> {
  tone?: 'primary' | 'secondary';
  layout?: 'block';
  pending?: boolean;
  leading?: ReactNode;
  suffix?: ReactNode;
}

/** A pending button keeps its width: its content stays in place, unseen. */
export function EntryPrimaryButton({
  tone = 'primary',
  layout = 'block',
  pending = false,
  disabled = false,
  leading,
  suffix,
  type = 'button',
  className,
  children,
  ...attributes
}: EntryPrimaryButtonProps) {
  return (
    <button
      {...attributes}
      type={type}
      className={classNames(styles.button, className)}
      data-tone={tone}
      data-layout={layout}
      disabled={disabled || pending}
      aria-busy={pending || undefined}
    >
      <span className={styles.content} data-hidden={pending || undefined}>
        {leading ? (
          <span className={styles.leading} aria-hidden="true">
            {leading}
          </span>
        ) : null}
        {children}
        {suffix}
      </span>
      {pending ? <Spinner className={classNames(styles.spinner, 'zelu-spin')} /> : null}
    </button>
  );
}

export function EntryInlineLink({ className, children, ...attributes }: ComponentProps<'a'>) {
  return (
    <a {...attributes} className={classNames(styles.link, className)}>
      {children}
    </a>
  );
}
