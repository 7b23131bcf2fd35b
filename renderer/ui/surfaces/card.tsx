import type { ComponentProps, CSSProperties, ElementType, MouseEvent, ReactNode } from 'react';
import { classNames } from '../class-names.ts';
import styles from './card.module.css';
import { useDragEnd } from './drag-end.ts';

const CARD_RADIUS_TOKENS = {
  xl: 'var(--zelu-radius-xl)',
  '2xl': 'var(--zelu-radius-2xl)',
  '2-25xl': 'var(--zelu-radius-2-25xl)',
  '2-5xl': 'var(--zelu-radius-2-5xl)',
} as const;

export interface CardProps extends Omit<ComponentProps<'div'>, 'onClick'> {
  as?: 'div' | 'article' | 'aside' | 'li' | 'button' | 'section';
  elevation?: 'surface' | 'none';
  border?: 'solid' | 'none' | 'dashed' | 'dark-only';
  background?: string;
  hoverBackground?: string;
  radius?: keyof typeof CARD_RADIUS_TOKENS;
  /** Lifts the card under the pointer. */
  interactive?: boolean;
  /** Opens what the card stands for: by a click anywhere but on its controls, or by the keyboard. */
  onOpen?(): void;
  openLabel?: string;
  type?: 'button' | 'submit' | 'reset';
  disabled?: boolean;
  onClick?(event: MouseEvent<HTMLElement>): void;
  children?: ReactNode;
}

export function Card({
  as = 'div',
  elevation = 'surface',
  border = 'solid',
  background,
  hoverBackground,
  radius,
  interactive = false,
  onOpen,
  openLabel,
  className,
  children,
  style,
  type,
  onClick,
  ...attributes
}: CardProps) {
  const Element = as as ElementType;
  const isButton = as === 'button';
  const { onPointerDown, isDragEnd } = useDragEnd();
  const open = (event: MouseEvent<HTMLElement>) => {
    onClick?.(event);
    if (!isDragEnd(event) && !clickStartedInInteractiveChild(event)) onOpen?.();
  };
  return (
    <Element
      {...attributes}
      type={isButton ? (type ?? 'button') : type}
      className={classNames(styles.card, className)}
      data-surface
      data-elevation={elevation}
      data-border={border}
      data-interactive={interactive || undefined}
      data-openable={onOpen ? true : undefined}
      style={
        {
          ...style,
          '--zelu-card-background': background ?? 'var(--zelu-surface-80)',
          '--zelu-card-hover-background': hoverBackground ?? background ?? 'var(--zelu-surface)',
          ...(radius && { '--zelu-card-radius': CARD_RADIUS_TOKENS[radius] }),
        } as CSSProperties
      }
      {...(onOpen && !isButton && { onPointerDown })}
      onClick={onOpen ? open : onClick}
    >
      {onOpen && !isButton && <CoverButton label={openLabel} onOpen={onOpen} />}
      {children}
    </Element>
  );
}

/** Lets the keyboard open a card. The pointer goes through it, to the card and the controls in it. */
function CoverButton({ label, onOpen }: { label: string | undefined; onOpen(): void }) {
  return (
    <button
      type="button"
      aria-label={label}
      className={styles.cover}
      onClick={(event) => {
        event.stopPropagation();
        onOpen();
      }}
    />
  );
}

const INTERACTIVE_CHILD_SELECTOR = [
  'button',
  'a',
  'input',
  'textarea',
  'select',
  'summary',
  "[contenteditable='true']",
  "[role='button']",
  "[role='link']",
].join(',');

/** Whether a click on a card was meant for a control inside it. */
export function clickStartedInInteractiveChild({ target, currentTarget }: MouseEvent<HTMLElement>): boolean {
  const control = target instanceof Element ? target.closest(INTERACTIVE_CHILD_SELECTOR) : null;
  return control !== null && control !== currentTarget && currentTarget.contains(control);
}
