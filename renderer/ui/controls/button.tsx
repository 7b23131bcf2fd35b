import type { ComponentProps } from 'react';
import { classNames } from '../class-names.ts';
import styles from './button.module.css';
import { Spinner } from './spinner.tsx';

const VARIANT_TONE = { ghost: 'neutral', primary: 'accent', neutral: 'inverted' } as const;
const PENDING_SPINNER_SIZE = { sm: 13, compact: 13, field: 14, md: 15, lg: 16 } as const;

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANT_TONE;
  /** Takes the place of the variant's own tone. */
  tone?: 'neutral' | 'accent' | 'accent-soft' | 'danger';
  size?: keyof typeof PENDING_SPINNER_SIZE;
  shape?: 'rounded' | 'pill' | 'capsule';
  /** "bare" leaves border, fill and tone to the caller. */
  appearance?: 'default' | 'bare';
  fullWidth?: boolean;
  /** Shows that the button's work is running. It keeps its width and can't be pressed again. */
  pending?: boolean;
  /** Makes a toggle of the button. */
  selected?: boolean;
}

export function Button({
  variant = 'ghost',
  tone,
  size = 'md',
  shape = 'rounded',
  appearance = 'default',
  fullWidth = false,
  pending = false,
  selected,
  disabled = false,
  className,
  children,
  ...attributes
}: ButtonProps) {
  const bare = appearance === 'bare';
  return (
    <button
      type="button"
      className={classNames(styles.button, className)}
      disabled={disabled || pending}
      aria-busy={pending || undefined}
      aria-pressed={selected}
      data-variant={variant}
      data-tone={bare ? undefined : (tone ?? VARIANT_TONE[variant])}
      data-size={size}
      data-shape={shape}
      data-appearance={bare ? 'bare' : undefined}
      data-full-width={fullWidth}
      data-pending={pending || undefined}
      data-selected={selected || undefined}
      {...attributes}
    >
      {pending ? (
        <>
          <span className={styles.label}>{children}</span>
          <span className={styles.pending}>
            <Spinner size={PENDING_SPINNER_SIZE[size]} />
          </span>
        </>
      ) : (
        children
      )}
    </button>
  );
}
