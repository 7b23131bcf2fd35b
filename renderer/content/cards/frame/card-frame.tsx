import type { ComponentProps, CSSProperties, ReactNode } from 'react';
import { classNames } from '../../../ui/class-names.ts';
import { Spinner } from '../../../ui/controls/spinner.tsx';
import styles from './card-frame.module.css';
import type { CardHeaderStatus } from './card-status.ts';

/** What every card of the assistant is made of. A card is a `Card` that holds a `CardInner`. */

export const CARD_BUTTON_SPINNER_SIZE = 14;

/** Slots inside it draw no surface of their own: the card has one. */
export function CardInner({ layout, children }: { layout?: 'task'; children: ReactNode }) {
  return (
    <div className={styles.inner} data-layout={layout}>
      {children}
    </div>
  );
}

export interface CardHeaderProps {
  status?: CardHeaderStatus | undefined;
  context?: ReactNode;
  headline?: ReactNode;
  subline?: ReactNode;
  timestamp?: ReactNode;
  /** Puts a dot in the status' colour before the context. */
  isDot?: boolean;
}

export function CardHeader({ status, context, headline, subline, timestamp, isDot = false }: CardHeaderProps) {
  if (!context && !headline && !subline && !timestamp) return null;
  return (
    <header className={styles.header} data-status={status}>
      {(context || timestamp) && (
        <div className={styles.headerRow}>
          {context && (
            <span className={styles.context}>
              {isDot && <span className={styles.dot} aria-hidden />}
              <span className={styles.contextText}>{context}</span>
            </span>
          )}
          {timestamp && <span className={styles.timestamp}>{timestamp}</span>}
        </div>
      )}
      {(headline || subline) && (
        <div className={styles.titles}>
          {headline && <div className={styles.headline}>{headline}</div>}
          {subline && <p className={styles.subline}>{subline}</p>}
        </div>
      )}
    </header>
  );
}

export function CardPreview({ variant = 'default', children }: { variant?: 'default' | 'warning'; children: ReactNode }) {
  return (
    <div className={styles.preview} data-card-preview="" data-variant={variant}>
      {children}
    </div>
  );
}

export function CardPreviewRow({ label, value }: { label?: ReactNode; value: ReactNode }) {
  const hasLabel = typeof label === 'string' ? label.trim() !== '' : label !== undefined && label !== null;
  return (
    <div className={styles.previewRow} data-no-label={hasLabel ? undefined : ''}>
      {hasLabel && <div className={styles.previewLabel}>{label}</div>}
      <div className={styles.previewValue}>{value}</div>
    </div>
  );
}

/** `value` in percent. */
export function CardProgress({ value, label }: { value: number; label?: string }) {
  const percent = Math.min(100, Math.max(0, value));
  return (
    <div className={styles.progress}>
      {label && <span className={styles.progressLabel}>{label}</span>}
      <div
        className={styles.track}
        role="progressbar"
        aria-label={label}
        aria-valuenow={Math.round(percent)}
        aria-valuemin={0}
        aria-valuemax={100}
      >
        <div className={styles.fill} style={{ width: `${percent}%` } as CSSProperties} />
      </div>
    </div>
  );
}

export function CardActions({ className, children }: { className?: string | undefined; children: ReactNode }) {
  return <div className={classNames(styles.actions, className)}>{children}</div>;
}

export interface CardButtonProps extends ComponentProps<'button'> {
  variant?: string;
  /** Shows that the button's work is running. It keeps its size and can't be pressed again. */
  pending?: boolean;
}

export function CardButton({
  variant = 'secondary',
  pending = false,
  disabled = false,
  className,
  children,
  ...attributes
}: CardButtonProps) {
  return (
    <button
      type="button"
      {...attributes}
      className={classNames(styles.button, className)}
      disabled={disabled || pending}
      aria-busy={pending || undefined}
      data-variant={variant}
      data-pending={pending || undefined}
    >
      <span className={styles.buttonLabel}>{children}</span>
      {pending && (
        <span className={styles.buttonSpinner}>
          <Spinner size={CARD_BUTTON_SPINNER_SIZE} />
        </span>
      )}
    </button>
  );
}

/** The quiet word above a suggestion. */
export const CardSuggestionTag = ({ children }: { children: ReactNode }) => <span className={styles.suggestionTag}>{children}</span>;
