import type { CSSProperties, MouseEventHandler, ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import styles from './tag.module.css';

/** Two CSS colors. */
export interface CustomTagTone {
  readonly bg: string;
  readonly fg: string;
}

export type TagTone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger' | CustomTagTone;

export const isCustomTone = (tone: TagTone): tone is CustomTagTone => typeof tone === 'object';

export interface TagProps {
  children: ReactNode;
  tone?: TagTone;
  shape?: 'chip' | 'pill';
  icon?: ReactNode;
  /** Makes a button of the tag. */
  interactive?: boolean;
  selected?: boolean;
  disabled?: boolean;
  onClick?: MouseEventHandler<HTMLButtonElement>;
  className?: string;
}

export function Tag({ children, tone = 'neutral', shape = 'chip', icon, className, interactive = false, ...button }: TagProps) {
  const custom = isCustomTone(tone);
  const look = {
    className: classNames(styles.tag, className),
    'data-tone': custom ? 'custom' : tone,
    'data-shape': shape,
    style: custom ? ({ '--zelu-tag-bg': tone.bg, '--zelu-tag-fg': tone.fg } as CSSProperties) : undefined,
  };
  if (!interactive) {
    return (
      <span {...look}>
        {icon}
        {children}
      </span>
    );
  }
  const { selected, disabled = false, onClick } = button;
  return (
    <button
      type="button"
      {...look}
      data-interactive="true"
      data-selected={selected || undefined}
      data-disabled={disabled || undefined}
      aria-pressed={selected}
      disabled={disabled}
      onClick={onClick}
    >
      {icon}
      {children}
    </button>
  );
}
