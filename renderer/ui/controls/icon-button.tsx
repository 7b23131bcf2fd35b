import X from 'lucide-react/icons/x';
import type { ComponentProps } from 'react';
import { classNames } from '../class-names.ts';
import styles from './icon-button.module.css';
import { iconStroke } from './icon-stroke.ts';

export interface IconButtonProps extends ComponentProps<'button'> {
  label: string;
  'data-toolbar'?: boolean | 'true';
  variant?: 'frosted' | 'ghost';
  size?: 'lg' | 'md' | 'sm' | 'xs';
  shape?: 'square' | 'circle';
}

export function IconButton({ label, variant = 'frosted', size = 'lg', shape = 'square', className, ...attributes }: IconButtonProps) {
  return (
    <button
      type="button"
      aria-label={label}
      className={classNames(styles.iconButton, className)}
      data-variant={variant}
      data-size={size}
      data-shape={shape}
      {...attributes}
    />
  );
}

const GLYPH_SIZE = { sm: 12, md: 16 } as const;

export interface CloseButtonProps extends ComponentProps<'button'> {
  label: string;
  size?: keyof typeof GLYPH_SIZE;
}

export function CloseButton({ label, size = 'md', className, ...attributes }: CloseButtonProps) {
  return (
    <button type="button" aria-label={label} className={classNames(styles.closeButton, className)} data-size={size} {...attributes}>
      <X {...iconStroke(GLYPH_SIZE[size])} aria-hidden />
    </button>
  );
}
